import type { RealtimeChannel } from '@supabase/supabase-js';
import { useEffect, useState } from 'react';
import { latest } from '@/lib/async/latest';
import type { Refusal } from '@/lib/backend/result';
import { closeChannel, freshChannel, supabase } from '@/lib/backend/supabase';
import { encodeSharedLocation, type SharedLocation } from '@/lib/chat/sharedContent';
import { onUserChange, userStore, useUserStore } from '@/lib/user/userStore';
import { isActive, watchAppState } from '@/platform/appState';
import { locationAllowed, type Place, watchPlace } from '@/platform/location';
import { sendMessage } from '@/queries/chat/messages';

// Somebody shows where they are for a while. A share is a row that the sharer's phone keeps current while the
// app is open; the message in the chat points at it, and everybody who sees that message follows the row.

export interface LiveLocationShare {
  id: string;
  sharer_id: string;
  conversation_id: string;
  started_at: string;
  /** Over when this has passed. Stopping sets it to now. */
  expires_at: string;
  current_lat: number | null;
  current_lng: number | null;
  last_update_at: string | null;
}

export const LIVE_DURATIONS = [
  { minutes: 15, label: '15 minutes' },
  { minutes: 60, label: '1 hour' },
  { minutes: 480, label: '8 hours' },
] as const;

const COLUMNS =
  'id, sharer_id, conversation_id, started_at, expires_at, current_lat, current_lng, last_update_at';

export const isShareActive = (share: LiveLocationShare | null | undefined): boolean =>
  !!share && Date.parse(share.expires_at) > Date.now();

/** The share that a place in a message follows. */
export const liveShareIdOf = (place: SharedLocation | null | undefined): string | null => place?.live || null;

// ---------------------------------------------------------------------------------------------- the rows

const now = () => new Date().toISOString();

/** Starts a share and puts its message into the chat. Without the message there is no share either. */
export async function startLiveLocation(
  conversationId: string,
  me: string,
  minutes: number,
  { lat, lng }: Pick<Place, 'lat' | 'lng'>,
  replyToId?: string | null,
): Promise<{ share: LiveLocationShare | null; error: Refusal | null }> {
  const { data: share, error } = await supabase
    .from('live_location_shares')
    .insert({
      sharer_id: me,
      conversation_id: conversationId,
      expires_at: new Date(Date.now() + minutes * 60_000).toISOString(),
      current_lat: lat,
      current_lng: lng,
    })
    .select(COLUMNS)
    .single();
  if (error || !share)
    return { share: null, error: { message: error?.message || 'Could not start sharing' } };
  const content = encodeSharedLocation({
    lat,
    lng,
    label: 'Live location',
    live: share.id,
    until: share.expires_at,
  });
  const sent = await sendMessage(conversationId, me, content, { mediaType: 'location', replyToId });
  if (!sent.error) return { share, error: null };
  await stopLocationShare(share.id);
  return { share: null, error: sent.error };
}

/** Answers with the share as the backend has it. */
const updateLocation = async (shareId: string, lat: number, lng: number) =>
  supabase
    .from('live_location_shares')
    .update({ current_lat: lat, current_lng: lng, last_update_at: now() })
    .eq('id', shareId)
    .select(COLUMNS)
    .maybeSingle();

const stopLocationShare = async (shareId: string) =>
  supabase.from('live_location_shares').update({ expires_at: now() }).eq('id', shareId);

export async function getShare(shareId: string): Promise<LiveLocationShare | null> {
  const { data } = await supabase
    .from('live_location_shares')
    .select(COLUMNS)
    .eq('id', shareId)
    .maybeSingle();
  return data;
}

/** The newest shares of a chat. */
async function listSharesForConv(conversationId: string, limit = 30): Promise<LiveLocationShare[]> {
  const { data } = await supabase
    .from('live_location_shares')
    .select(COLUMNS)
    .eq('conversation_id', conversationId)
    .order('started_at', { ascending: false })
    .limit(limit);
  return data ?? [];
}

/** `null` when they could not be read. */
async function listMyActiveShares(me: string): Promise<LiveLocationShare[] | null> {
  const { data } = await supabase
    .from('live_location_shares')
    .select(COLUMNS)
    .eq('sharer_id', me)
    .gt('expires_at', now());
  return data;
}

// ---------------------------------------------------------------------------------------------- sharing from this phone

const PUSH_MS = 15_000;
const PUSH_METRES = 20;

const mine = userStore<LiveLocationShare[]>({ initial: () => [] });
let stopWatching: (() => void) | null = null;
let startingWatch = false;
let lastPush = 0;
let expiryTimer: ReturnType<typeof setTimeout> | undefined;
let watchingApp = false;
let resumedFor: string | null = null;

onUserChange(() => {
  resumedFor = null;
  setMine([]);
});

/** Takes over a list of my shares; positions are followed only while there is one. */
function setMine(shares: LiveLocationShare[]) {
  mine.set(shares);
  clearTimeout(expiryTimer);
  if (!shares.length) return endWatch();
  const soonest = Math.min(...shares.map((share) => Date.parse(share.expires_at)));
  expiryTimer = setTimeout(dropExpired, Math.max(1000, soonest - Date.now() + 500));
  watchPosition();
}

const dropExpired = () => setMine(mine.get().filter(isShareActive));

function endWatch() {
  stopWatching?.();
  stopWatching = null;
}

async function watchPosition(): Promise<void> {
  watchApp();
  if (stopWatching || startingWatch || !isActive()) return;
  startingWatch = true;
  try {
    if (await locationAllowed())
      stopWatching = await watchPlace(pushPosition, { everyMs: PUSH_MS, everyMetres: PUSH_METRES });
  } catch {
    // The share stays at the place where it began.
  } finally {
    startingWatch = false;
  }
  // The share may have ended while the phone was getting ready.
  if (!mine.get().length || !isActive()) endWatch();
}

function pushPosition({ lat, lng }: Place) {
  if (Date.now() - lastPush < PUSH_MS) return;
  lastPush = Date.now();
  const moved = { current_lat: lat, current_lng: lng, last_update_at: now() };
  mine.set(mine.get().map((share) => (isShareActive(share) ? { ...share, ...moved } : share)));
  for (const { id } of mine.get().filter(isShareActive))
    updateLocation(id, lat, lng).then(({ data, error }) => {
      // It was stopped on another device, or by leaving the chat. A failure waits for the next position.
      if (!error && !isShareActive(data)) forgetMine(id);
    });
}

const forgetMine = (shareId: string) => setMine(mine.get().filter(({ id }) => id !== shareId));

/** Positions go out only while the app is in front. */
function watchApp() {
  if (watchingApp) return;
  watchingApp = true;
  watchAppState((phase) => (phase === 'active' ? dropExpired() : endWatch()));
}

const withShare = (share: LiveLocationShare) => [
  ...mine.get().filter((other) => other.id !== share.id),
  share,
];

export const beginSharing = (share: LiveLocationShare): void => setMine(withShare(share));

export async function stopSharing(shareId: string): Promise<{ error: Refusal | null }> {
  const { error } = await stopLocationShare(shareId);
  if (error) return { error };
  forgetMine(shareId);
  for (const viewers of chats.values()) {
    const share = viewers.shares.get(shareId);
    if (share) keep(viewers, { ...share, expires_at: now() });
  }
  return { error: null };
}

/** Goes on with shares that were running when the app was closed; once for each person. */
export async function resumeMyShares(me: string): Promise<void> {
  if (resumedFor === me) return;
  resumedFor = me;
  const shares = await listMyActiveShares(me);
  if (resumedFor !== me) return;
  // The next screen asks again: else others would see a share that nobody moves, and I no way to stop it.
  if (!shares) resumedFor = null;
  if (!shares?.length) return;
  const known = new Set(mine.get().map((share) => share.id));
  setMine([...mine.get(), ...shares.filter((share) => !known.has(share.id))]);
}

/** My running share in a chat. */
export const useMyLiveShare = (conversationId: string): LiveLocationShare | null =>
  useUserStore(mine).find((share) => share.conversation_id === conversationId && isShareActive(share)) ??
  null;

// ---------------------------------------------------------------------------------------------- following a share

const LINGER_MS = 5000;
const SINGLE_AFTER_MS = 1500;

/** What all cards of one chat follow together. */
interface ChatShares {
  shares: Map<string, LiveLocationShare>;
  readers: Set<() => void>;
  channel: RealtimeChannel;
  reads: ReturnType<typeof latest>;
  closeTimer?: ReturnType<typeof setTimeout>;
}
const chats = new Map<string, ChatShares>();
const fetching = new Set<string>();

function keep(chat: ChatShares, ...shares: LiveLocationShare[]) {
  for (const share of shares) chat.shares.set(share.id, share);
  for (const read of [...chat.readers]) read();
}

function openChat(conversationId: string): ChatShares {
  const known = chats.get(conversationId);
  if (known) return known;
  const chat: ChatShares = {
    shares: new Map(),
    readers: new Set(),
    reads: latest(),
    channel: freshChannel(`live-location:${conversationId}`)
      .on<LiveLocationShare>(
        'postgres_changes',
        {
          event: '*',
          schema: 'public',
          table: 'live_location_shares',
          filter: `conversation_id=eq.${conversationId}`,
        },
        ({ new: share }) => {
          if ('id' in share) keep(chat, share);
        },
      )
      // What happened while the line was down comes by no event.
      .subscribe((status) => status === 'SUBSCRIBED' && readShares(conversationId, chat)),
  };
  chats.set(conversationId, chat);
  readShares(conversationId, chat);
  return chat;
}

/** The answer replaces what is held, but not what came live while it was on its way. */
async function readShares(conversationId: string, chat: ChatShares) {
  const isLatest = chat.reads.start();
  const before = new Map(chat.shares);
  const shares = await listSharesForConv(conversationId);
  if (isLatest()) keep(chat, ...shares.filter(({ id }) => chat.shares.get(id) === before.get(id)));
}

function closeLater(conversationId: string, chat: ChatShares) {
  clearTimeout(chat.closeTimer);
  chat.closeTimer = setTimeout(() => {
    if (chat.readers.size) return;
    closeChannel(chat.channel);
    chats.delete(conversationId);
  }, LINGER_MS);
}

/** One share, kept current while its card is shown. Without a chat it is read once. */
export function useLiveShare(
  conversationId: string | null | undefined,
  shareId: string | null | undefined,
): LiveLocationShare | null {
  const find = () =>
    (shareId &&
      (chats.get(conversationId ?? '')?.shares.get(shareId) ??
        mine.get().find((share) => share.id === shareId))) ||
    null;
  const [share, setShare] = useState(find);

  useEffect(() => {
    if (!shareId) return;
    if (!conversationId) {
      let gone = false;
      getShare(shareId).then((found) => {
        if (!gone) setShare(found);
      });
      return () => {
        gone = true;
      };
    }
    const chat = openChat(conversationId);
    clearTimeout(chat.closeTimer);
    const read = () => setShare(find());
    chat.readers.add(read);
    read();
    // Older than the newest of its chat.
    const timer = setTimeout(async () => {
      if (chat.shares.has(shareId) || fetching.has(shareId)) return;
      fetching.add(shareId);
      const found = await getShare(shareId);
      fetching.delete(shareId);
      if (found) keep(chat, found);
    }, SINGLE_AFTER_MS);
    return () => {
      clearTimeout(timer);
      chat.readers.delete(read);
      if (!chat.readers.size) closeLater(conversationId, chat);
    };
  }, [conversationId, shareId]);

  return share;
}
