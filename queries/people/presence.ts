import type { RealtimeChannel } from '@supabase/supabase-js';
import { slices } from '@/lib/backend/pages';
import { unwrap } from '@/lib/backend/result';
import { closeChannel, realtimeReady, supabase } from '@/lib/backend/supabase';
import { getPrefs, prefsRecord } from '@/lib/settings/prefs';
import type { PrivacyAudience } from '@/lib/settings/userPrefs';

// Who is here now, and what people tell about how they are.

/** Tells the backend whether the signed-in person is in a call. */
export const setCallStatus = (active: boolean) => supabase.rpc('set_call_status', { p_active: active });

export const updateLastSeen = (userId: string) =>
  supabase.from('users').update({ last_seen: new Date().toISOString() }).eq('id', userId);

/** Who may see when somebody was last here. The older switch hides it from everybody. */
export async function getLastSeenTo(userId: string): Promise<PrivacyAudience> {
  const row = await unwrap(
    supabase.from('users').select('last_seen_to, show_last_seen').eq('id', userId).maybeSingle(),
  );
  if (row?.show_last_seen === false) return 'nobody';
  const audience = row?.last_seen_to;
  return audience === 'contacts_only' || audience === 'nobody' ? audience : 'everyone';
}

const audienceListeners = new Set<() => void>();

/** Has all who show me online ask `mayShowOnline` again. */
export function recheckVisibility() {
  for (const listener of [...audienceListeners]) listener();
}

/** The older switch is written along, for apps that know only that. */
export async function setLastSeenTo(userId: string, audience: PrivacyAudience) {
  const answer = await supabase
    .from('users')
    .update({ last_seen_to: audience, show_last_seen: audience !== 'nobody' })
    .eq('id', userId);
  recheckVisibility();
  return answer;
}

function isHiding(): boolean {
  const { hide_online_status, show_last_seen, availability_status } = getPrefs();
  return hide_online_status || show_last_seen === false || availability_status === 'invisible';
}

/** Who hides their last visit from anybody is shown online to nobody. Nor is somebody of whom that isn't known. */
export async function mayShowOnline(me: string): Promise<boolean> {
  // Asked twice, since the setting may change while the answer is on its way.
  return !isHiding() && (await getLastSeenTo(me).catch(() => null)) === 'everyone' && !isHiding();
}

/** Calls back whenever `mayShowOnline` may have another answer. */
export function onVisibilityChange(listener: () => void): () => void {
  let known = isHiding();
  const stop = prefsRecord.subscribe(() => {
    if (known === isHiding()) return;
    known = isHiding();
    listener();
  });
  audienceListeners.add(listener);
  return () => {
    stop();
    audienceListeners.delete(listener);
  };
}

/** Keeps the stored time zone equal to the phone's. Nobody waits for it. */
export async function saveDeviceTimezone(me: string, stored: string | null): Promise<void> {
  try {
    const { timeZone } = Intl.DateTimeFormat().resolvedOptions();
    if (!me || !timeZone || timeZone.length > 64) return;
    if (stored !== timeZone) await supabase.from('users').update({ timezone: timeZone }).eq('id', me);
  } catch {
    // The next start tries again.
  }
}

// ---------------------------------------------------------------------------------------------- status

export interface LiveStatus {
  status: 'available' | 'away' | 'busy' | 'dnd' | 'in_meeting' | 'offline' | 'invisible' | (string & {});
  emoji: string | null;
  message: string | null;
  /** "manual" when its owner set it by hand. */
  source: string;
  since?: string;
}

/** The status in force, as the backend gave it to this reader. */
export const liveStatusOf = (row: { live_status?: unknown } | null | undefined) =>
  (row?.live_status ?? null) as LiveStatus | null;

/** Somebody's status, if they show it to me. Of myself: what those see to whom I show it. */
export const getLiveStatus = async (userId: string) =>
  liveStatusOf(await unwrap(supabase.rpc('person_marks', { p_ids: [userId] }).maybeSingle()));

const STATUS_COLORS: Record<string, string> = {
  available: '#22C55E',
  away: '#F59E0B',
  busy: '#EF4444',
  dnd: '#EF4444',
  in_meeting: '#EF4444',
};

/** The colour of a status's dot; statuses that say nothing have none. */
export const liveStatusColor = (status: string | null | undefined): string | null =>
  STATUS_COLORS[status ?? ''] ?? null;

const STATUS_WORDS: Record<string, string> = {
  busy: 'Busy',
  away: 'Away',
  dnd: 'Do not disturb',
  in_meeting: 'In a meeting',
};

/** A status in one line; `null` when it says nothing. `formatSince` adds when somebody who is away was last here. */
export function liveStatusLine(
  live: LiveStatus | null | undefined,
  formatSince?: (iso: string) => string,
): string | null {
  if (!live || live.status === 'offline' || live.status === 'invisible') return null;
  const message = live.message?.trim();
  const words = message || STATUS_WORDS[live.status];
  if (!words) return null;
  const wentAway = !message && live.source === 'inactive' && live.since && formatSince;
  const since = wentAway ? ` · last seen ${formatSince(live.since!).toLowerCase()}` : '';
  return `${live.emoji ? `${live.emoji} ` : ''}${words}${since}`;
}

/** The line that others read in lists and profiles. */
export const setStatusText = async (me: string, text: string) =>
  supabase.from('users').update({ status_text: text }).eq('id', me);

/** Until when somebody is away, and what they answer meanwhile. */
export async function getActiveOoo(userId: string) {
  const now = new Date().toISOString();
  return unwrap(
    supabase
      .from('ooo_messages')
      .select('id, user_id, starts_at, ends_at, auto_reply, enabled, created_at')
      .eq('user_id', userId)
      .eq('enabled', true)
      .lte('starts_at', now)
      .gte('ends_at', now)
      .order('starts_at', { ascending: false })
      .limit(1)
      .maybeSingle(),
  );
}

/** What people are doing, as far as they tell. */
export async function getBeacons(userIds: string[]) {
  if (!userIds.length) return [];
  return unwrap(
    supabase
      .from('activity_beacons')
      .select('user_id, kind, detail, updated_at')
      .in('user_id', userIds)
      .not('kind', 'is', null),
  );
}

export interface PersonMark {
  emoji: string | null;
  status: string | null;
  verified: boolean;
}

/** What lists show beside the names of people; `null` when it could not be read. */
export async function getPersonMarks(ids: string[]): Promise<Map<string, PersonMark> | null> {
  const answers = await Promise.all(
    slices(ids, 1000).map((p_ids) => supabase.rpc('person_marks', { p_ids })),
  );
  const marks = new Map<string, PersonMark>();
  for (const { data } of answers) {
    if (!data) return null;
    for (const row of data) {
      const live = liveStatusOf(row);
      marks.set(row.id, {
        emoji: live?.emoji ?? null,
        status: live?.status ?? null,
        verified: row.verified === true,
      });
    }
  }
  return marks;
}

// ---------------------------------------------------------------------------------------------- who is online

type Watcher = (online: ReadonlySet<string>) => void;

/** The one channel that all who watch share. */
let room: { channel: RealtimeChannel; userId: string; stopAsking: () => void } | null = null;
let online: ReadonlySet<string> = new Set();
let request: { userId: string; announce: () => Promise<boolean> } | null = null;
let joining = false;
const watchers = new Set<Watcher>();

// The service closes a channel at the sixth change of presence within 30 seconds. Showing waits from the fourth on,
// so that there is always room to hide at once.
const CHANGES_WINDOW_MS = 31_000;
const MOST_CHANGES_BEFORE_SHOWING = 3;

function leave() {
  room?.stopAsking();
  if (room) closeChannel(room.channel);
  room = null;
  online = new Set();
}

async function join() {
  joining = true;
  await realtimeReady();
  joining = false;
  if (room || !watchers.size || !request) return;
  const { userId, announce } = request;
  const channel = supabase.channel('tolvek:presence', { config: { private: true } });
  let asked = 0;
  let shown = false;
  let changes: number[] = [];
  let waiting: ReturnType<typeof setTimeout> | undefined;
  const showOrHide = async () => {
    const mine = ++asked;
    clearTimeout(waiting);
    const visible = await announce().catch(() => false);
    if (mine !== asked || room?.channel !== channel || channel.state !== 'joined' || visible === shown)
      return;
    const now = Date.now();
    changes = changes.filter((at) => at > now - CHANGES_WINDOW_MS);
    if (visible && changes.length > MOST_CHANGES_BEFORE_SHOWING) {
      waiting = setTimeout(showOrHide, changes[0]! + CHANGES_WINDOW_MS - now);
      return;
    }
    changes.push(now);
    shown = visible;
    // A line that breaks takes the presence with it, and asks anew when it is back.
    (visible ? channel.track({ user_id: userId }) : channel.untrack()).catch(() => {});
  };
  room = { channel, userId, stopAsking: onVisibilityChange(showOrHide) };
  channel
    .on('presence', { event: 'sync' }, () => {
      if (room?.channel !== channel) return;
      const entries = Object.values(channel.presenceState<{ user_id: string }>()).flat();
      online = new Set(entries.map((entry) => entry.user_id));
      for (const tell of [...watchers]) tell(online);
    })
    .subscribe((status) => {
      if (status !== 'SUBSCRIBED') return;
      shown = false;
      showOrHide();
    });
}

/**
 * Follows who is online. I am seen myself only while `announce` says so; it is asked whenever the connection is
 * made, and when a setting changes that it depends on.
 */
export function watchOnline(
  userId: string,
  onChange: (online: ReadonlySet<string>) => void,
  announce: () => Promise<boolean>,
): () => void {
  if (room && room.userId !== userId) leave();
  const watcher: Watcher = (people) => onChange(people);
  watchers.add(watcher);
  watcher(online);
  request = { userId, announce };
  if (!room && !joining) join();
  return () => {
    watchers.delete(watcher);
    if (!watchers.size) leave();
  };
}
