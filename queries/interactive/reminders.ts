import { supabase } from '@/lib/backend/supabase';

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
  created_at: string;
  tz: string | null;
  anchor_at: string | null;
  last_fired_at: string | null;
}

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
) =>
  supabase
    .from('user_reminders')
    .insert({
      user_id: me,
      title: reminder.title.trim(),
      due_at: reminder.due_at.toISOString(),
      target_kind: reminder.target_kind ?? null,
      target_id: reminder.target_id ?? null,
    })
    .select('id')
    .single();

/** The next one first; with `upcomingOnly` those that weren't delivered yet, overdue ones among them. */
export async function listMyReminders(
  me: string,
  { upcomingOnly = false }: { upcomingOnly?: boolean } = {},
): Promise<ReminderRow[]> {
  const reminders = supabase
    .from('user_reminders')
    .select('id, user_id, target_kind, target_id, title, due_at, notified_at, created_at')
    .eq('user_id', me)
    .order('due_at');
  const { data } = await (upcomingOnly ? reminders.is('notified_at', null) : reminders);
  return (data ?? []) as ReminderRow[];
}

export const markReminderFired = async (id: string) =>
  supabase.from('user_reminders').update({ notified_at: new Date().toISOString() }).eq('id', id);

export const deleteReminder = async (id: string) => supabase.from('user_reminders').delete().eq('id', id);

// ---------------------------------------------------------------------------------------------- again and again

export async function createRecurringReminder(
  me: string,
  { title, rrule, next_fire_at }: { title: string; rrule: string; next_fire_at?: Date | null },
) {
  const first = next_fire_at?.toISOString() ?? null;
  return supabase
    .from('recurring_reminders')
    .insert({
      user_id: me,
      title: title.trim(),
      rrule,
      tz: deviceTimeZone(),
      anchor_at: first,
      next_fire_at: first,
    })
    .select('id')
    .single();
}

export async function listRecurringReminders(me: string): Promise<RecurringReminderRow[]> {
  const { data } = await supabase
    .from('recurring_reminders')
    .select('id, title, rrule, next_fire_at, enabled, created_at, tz, anchor_at, last_fired_at')
    .eq('user_id', me)
    .order('created_at', { ascending: false });
  return (data ?? []) as RecurringReminderRow[];
}

/** Answers with the next time that the backend has worked out. */
export const setRecurringEnabled = async (id: string, enabled: boolean) =>
  supabase
    .from('recurring_reminders')
    .update({ enabled })
    .eq('id', id)
    .select('id, next_fire_at, enabled')
    .single();

export const deleteRecurringReminder = async (id: string) =>
  supabase.from('recurring_reminders').delete().eq('id', id);

/** The first time of a new recurring reminder, at this time of day here. */
export function firstFireAt(rule: string, hour: number, minute: number, now = new Date()): Date {
  const first = new Date(now);
  first.setHours(hour, minute, 0, 0);
  if (first.getTime() <= now.getTime() + 30_000) first.setDate(first.getDate() + 1);
  while (rule.includes('BYDAY=MO,TU,WE,TH,FR') && first.getDay() % 6 === 0)
    first.setDate(first.getDate() + 1);
  return first;
}

export function deviceTimeZone(): string {
  try {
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
  const snoozes = supabase
    .from('snooze_records')
    .select('id')
    .eq('user_id', me)
    .eq('resource_kind', kind)
    .gt('snoozed_until', new Date().toISOString())
    .limit(1);
  const { data } = await (resourceId ? snoozes.eq('resource_id', resourceId) : snoozes);
  return !!data?.length;
}

/** Lets all notifications through again. */
export const endSnooze = async (me: string) =>
  supabase.from('snooze_records').delete().eq('user_id', me).eq('resource_kind', 'all');
