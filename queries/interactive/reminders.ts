/*
 * Keeps a person's one-off reminders, recurring reminders and snoozes in three backend tables.
 * One-off rows are inserted, listed, marked or deleted by id, and a realtime channel hands over
 * the updated rows that carry `fired_at`. For a recurring one, `firstFireAt` can work out the
 * first time, which is stored together with the rule and the device's time zone. Snoozes are rows
 * with an end time: `isSnoozed` looks for one that has not ended yet. Times are computed on the
 * device and sent as ISO text in UTC.
 */
import { readPages } from '@/lib/backend/pages';
import { changed, madeRow, unwrap } from '@/lib/backend/result';
import { closeChannel, freshChannel, supabase } from '@/lib/backend/supabase';

export interface ReminderRow {
  id: string;
  user_id: string;
  target_kind: 'message' | 'voice_chat' | 'recurring' | null;
  target_id: string | null;
  title: string;
  due_at: string;
  /** Empty until it was delivered or marked done. */
  notified_at: string | null;
  created_at: string;
}

export interface RecurringReminderRow {
  id: string;
  title: string;
  rrule: string;
  next_fire_at: string | null;
  enabled: boolean;
}

/**
 * `firstFireAt` looks for the `BYDAY` part of this text inside a rule, so change both together or
 * new weekday reminders may start on a weekend.
 */
export const WEEKDAYS_RRULE = 'FREQ=WEEKLY;BYDAY=MO,TU,WE,TH,FR';

// ---------------------------------------------------------------------------------------------- once

export const createReminder = async (
  me: string,
  reminder: {
    title: string;
    due_at: Date;
    target_kind?: ReminderRow['target_kind'];
    target_id?: string | null;
  },
  id?: string,
) =>
  madeRow(
    id,
    supabase
      .from('user_reminders')
      .insert({
        id,
        user_id: me,
        title: reminder.title.trim(),
        due_at: reminder.due_at.toISOString(),
        target_kind: reminder.target_kind ?? null,
        target_id: reminder.target_id ?? null,
      })
      .select('id')
      .single(),
  );

/** Given or not, by their time. */
export async function listMyReminders(me: string): Promise<ReminderRow[]> {
  // Rows are fetched range by range. Several reminders can share one `due_at`, so `id` settles
  // their order; without it a row could show up on two pages or on none.
  const reminders = await unwrap(
    readPages((from, to) =>
      supabase
        .from('user_reminders')
        .select('id, user_id, target_kind, target_id, title, due_at, notified_at, created_at')
        .eq('user_id', me)
        .order('due_at')
        .order('id')
        .range(from, to),
    ),
  );
  return reminders as ReminderRow[];
}

/** Marks it done by hand: it no longer comes. */
export const markReminderFired = (id: string) =>
  changed(
    supabase
      .from('user_reminders')
      .update({ notified_at: new Date().toISOString() })
      .eq('id', id)
      .select('id'),
  );

/**
 * Asking for `id` makes the delete return the rows it removed, which gives `changed` something to
 * judge by when nothing matched.
 */
export const deleteReminder = (id: string) =>
  changed(supabase.from('user_reminders').delete().eq('id', id).select('id'));

/** The chat of the message that a reminder is about; `null` when that is gone. */
export async function getRemindedChat(messageId: string): Promise<string | null> {
  // `maybeSingle` answers a missing message with `null` instead of an error, and that becomes the
  // `null` returned below.
  const message = await unwrap(
    supabase.from('messages').select('conversation_id').eq('id', messageId).maybeSingle(),
  );
  return message?.conversation_id ?? null;
}

/** My reminders as they fall due. */
export function subscribeToDueReminders(me: string, onDue: (reminder: ReminderRow) => void): () => void {
  // The filter limits events to this person's rows. Marking a reminder by hand sets `notified_at`
  // alone, so a row without `fired_at` is not reported because of it.
  const channel = freshChannel('inapp:reminders')
    .on<ReminderRow & { fired_at: string | null }>(
      'postgres_changes',
      { event: 'UPDATE', schema: 'public', table: 'user_reminders', filter: `user_id=eq.${me}` },
      (change) => change.new.fired_at && onDue(change.new),
    )
    .subscribe();
  // The caller must run this when it stops listening, or the channel stays open.
  return () => closeChannel(channel);
}

// ---------------------------------------------------------------------------------------------- again and again

export async function createRecurringReminder(
  me: string,
  { title, rrule, next_fire_at }: { title: string; rrule: string; next_fire_at?: Date | null },
  id?: string,
) {
  // The same instant becomes both the anchor and the next time; without a given time both are
  // stored as `null`.
  const first = next_fire_at?.toISOString() ?? null;
  return madeRow(
    id,
    supabase
      .from('recurring_reminders')
      .insert({
        id,
        user_id: me,
        title: title.trim(),
        rrule,
        tz: deviceTimeZone(),
        anchor_at: first,
        next_fire_at: first,
      })
      .select('id')
      .single(),
  );
}

export const listRecurringReminders = (me: string): Promise<RecurringReminderRow[]> =>
  unwrap(
    supabase
      .from('recurring_reminders')
      .select('id, title, rrule, next_fire_at, enabled')
      .eq('user_id', me)
      .order('created_at', { ascending: false }),
  );

/** The backend works out the next time of one that is resumed. */
export const setRecurringEnabled = (id: string, enabled: boolean) =>
  changed(supabase.from('recurring_reminders').update({ enabled }).eq('id', id).select('id'));

export const deleteRecurringReminder = (id: string) =>
  changed(supabase.from('recurring_reminders').delete().eq('id', id).select('id'));

/** The first time of a new recurring reminder, at this time of day here. */
export function firstFireAt(rule: string, hour: number, minute: number, now = new Date()): Date {
  // Works on a copy, because the setters below would otherwise change the caller's `now`.
  const first = new Date(now);
  first.setHours(hour, minute, 0, 0);
  // A time that has passed or is at most 30 seconds ahead moves to tomorrow: at 08:59:40, a
  // request for 09:00 gives 09:00 the next day. `setDate` rolls over month ends and keeps the
  // local time of day.
  if (first.getTime() <= now.getTime() + 30_000) first.setDate(first.getDate() + 1);
  // `getDay()` is 0 on Sunday and 6 on Saturday, so the remainder is 0 just on weekends. Asked on
  // Friday at 18:00 for 09:00, the step above gives Saturday, and this loop goes on to Monday.
  while (rule.includes('BYDAY=MO,TU,WE,TH,FR') && first.getDay() % 6 === 0)
    first.setDate(first.getDate() + 1);
  return first;
}

export function deviceTimeZone(): string {
  try {
    // An empty zone name falls back to UTC just as a thrown error does, so callers get a non-empty
    // text to store.
    return Intl.DateTimeFormat().resolvedOptions().timeZone || 'UTC';
  } catch {
    return 'UTC';
  }
}

// ---------------------------------------------------------------------------------------------- quiet for a while

type SnoozeKind = 'conversation' | 'all';

/** Holds notifications of a chat, or all of them, back until then. */
export const snoozeResource = async (me: string, kind: SnoozeKind, resourceId: string | null, until: Date) =>
  supabase.from('snooze_records').insert({
    user_id: me,
    resource_kind: kind,
    resource_id: resourceId,
    snoozed_until: until.toISOString(),
  });

export async function isSnoozed(me: string, kind: SnoozeKind, resourceId?: string | null): Promise<boolean> {
  // One row is enough to answer the question, and comparing with the current time leaves out
  // snoozes that have ended but are still stored.
  const snoozes = supabase
    .from('snooze_records')
    .select('id')
    .eq('user_id', me)
    .eq('resource_kind', kind)
    .gt('snoozed_until', new Date().toISOString())
    .limit(1);
  // Without a `resourceId` the kind alone decides, so asking about `conversation` is then answered
  // by a snooze of any chat.
  return (await unwrap(resourceId ? snoozes.eq('resource_id', resourceId) : snoozes)).length > 0;
}

/** Lets all notifications through again. */
export const endSnooze = async (me: string) =>
  supabase.from('snooze_records').delete().eq('user_id', me).eq('resource_kind', 'all');
