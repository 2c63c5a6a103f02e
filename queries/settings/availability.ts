/*
 * Stores a person's ooo messages, activity beacon and calendar subscription, and starts a calendar
 * sync on the backend. Each ooo message is a new row that is later switched off, whereas beacon
 * and subscription are one row per person, overwritten by upsert. The plain writes return the
 * Supabase answer with its error unthrown; the count and the sync throw.
 */
import { BackendError, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';

/**
 * Hours may be a fraction: 1.5 adds 5,400,000 ms, so the message ends 90 minutes after it starts,
 * by the clock of the device.
 */
export const startOoo = async (me: string, hours: number, autoReply: string) =>
  supabase.from('ooo_messages').insert({
    user_id: me,
    starts_at: new Date().toISOString(),
    ends_at: new Date(Date.now() + hours * 3_600_000).toISOString(),
    auto_reply: autoReply,
  });

/**
 * Switches off every enabled row of the person, because startOoo inserts without closing earlier
 * ones.
 */
export const endOoo = async (me: string) =>
  supabase.from('ooo_messages').update({ enabled: false }).eq('user_id', me).eq('enabled', true);

/** Without a kind there is no beacon. */
export const setBeacon = async (me: string, kind: string | null, detail: string | null) =>
  supabase
    .from('activity_beacons')
    .upsert({ user_id: me, kind, detail, updated_at: new Date().toISOString() }, { onConflict: 'user_id' });

export const getCalendarSubscription = (me: string) =>
  unwrap(
    supabase
      .from('calendar_subscriptions')
      .select('ics_url, last_synced_at, last_error')
      .eq('user_id', me)
      .maybeSingle(),
  );

export type CalendarSubscription = NonNullable<Awaited<ReturnType<typeof getCalendarSubscription>>>;

export async function countUpcomingSyncedBusy(me: string): Promise<number> {
  // With head set, only the number comes back and no rows. A window that has begun but not ended
  // still counts.
  const { count, error } = await supabase
    .from('busy_windows')
    .select('id', { count: 'exact', head: true })
    .match({ user_id: me, source: 'ics' })
    .gt('ends_at', new Date().toISOString());
  if (error) throw new BackendError(error);
  return count ?? 0;
}

export const saveCalendarSubscription = async (me: string, link: string) =>
  supabase
    .from('calendar_subscriptions')
    .upsert({ user_id: me, ics_url: link.trim() }, { onConflict: 'user_id' });

export const removeCalendarSubscription = async (me: string) =>
  supabase.from('calendar_subscriptions').delete().eq('user_id', me);

export const setCalendarSyncEnabled = async (me: string, on: boolean) =>
  supabase.from('users').update({ calendar_sync_enabled: on }).eq('id', me);

/** Has my calendar read now. A calendar that could not be read is an answer; a call that failed is thrown. */
export async function syncCalendarNow(): Promise<{ ok: boolean; reason?: string }> {
  const { data, error } = await supabase.functions.invoke<{ ok: boolean; error?: string }>('calendar-sync', {
    body: { action: 'sync' },
  });
  if (error) throw error;
  // Anything but a literal true, an empty answer included, counts as not synced.
  return { ok: data?.ok === true, reason: data?.error };
}
