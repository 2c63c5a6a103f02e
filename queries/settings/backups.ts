/*
 * Keeps the records of backups: one schedule per person, a log of runs, the time and size of the
 * latest backup on the user's row, and the chats to leave out. Both writers of the schedule get
 * the next run from nextRun, counted from the last backup or from now. The writes are independent
 * of each other, so a caller that finishes a backup has to make each of them itself.
 */
import { unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';

// The bookkeeping of backups. The files themselves never leave the phone.

const DAY_MS = 86_400_000;
/**
 * A month is a flat 30 days, not a calendar month: after a run on 31 January the next falls on 1
 * or 2 March.
 */
export const FREQUENCY_MS = { daily: DAY_MS, weekly: 7 * DAY_MS, monthly: 30 * DAY_MS };
export type BackupFrequency = keyof typeof FREQUENCY_MS;

export interface BackupScheduleRow {
  id: string;
  cron: BackupFrequency;
  next_run_at: string | null;
  last_run_at: string | null;
}

export const frequencyOf = (schedule: BackupScheduleRow | null): BackupFrequency =>
  schedule?.cron ?? 'weekly';

export async function getBackupSchedule(me: string): Promise<BackupScheduleRow | null> {
  const row = await unwrap(
    supabase
      .from('backup_schedules')
      .select('id, cron, next_run_at, last_run_at')
      .eq('user_id', me)
      .maybeSingle(),
  );
  // The cast only informs the compiler; the stored cron is not checked. A missing row stays null,
  // which frequencyOf reads as weekly.
  return row && { ...row, cron: row.cron as BackupFrequency };
}

/**
 * Weekly with a last backup on the 1st gives the 8th; with null it counts seven days from now. A
 * last backup older than the interval gives a time already past. The cron must be a key of
 * FREQUENCY_MS, or toISOString throws on the invalid date.
 */
const nextRun = (cron: BackupFrequency, last: string | null) =>
  new Date((last ? Date.parse(last) : Date.now()) + FREQUENCY_MS[cron]).toISOString();

export const setBackupFrequency = async (me: string, cron: BackupFrequency, lastBackupAt: string | null) =>
  supabase
    .from('backup_schedules')
    .upsert(
      { user_id: me, cron, next_run_at: nextRun(cron, lastBackupAt), enabled: true },
      { onConflict: 'user_id' },
    );

/**
 * Leaves enabled out, so an existing row keeps its value.
 */
export const markScheduleRan = async (me: string, cron: BackupFrequency) =>
  supabase
    .from('backup_schedules')
    .upsert(
      { user_id: me, cron, last_run_at: new Date().toISOString(), next_run_at: nextRun(cron, null) },
      { onConflict: 'user_id' },
    );

/**
 * The keys of `last` are column names and are sent as they stand.
 */
export const recordBackup = async (
  me: string,
  last: { last_backup_at: string; last_backup_size_bytes: number },
) => supabase.from('users').update(last).eq('id', me);

type Run = { scheduleId: string | null; startedAt: string } & (
  | { status: 'succeeded'; sizeBytes: number; restorePoint: string }
  | { status: 'failed'; error: string }
);

/**
 * The status decides which columns are filled: a failed run stores its error, cut to 500
 * characters, a succeeded one its size and restore point.
 */
export const recordBackupRun = async (me: string, run: Run) =>
  supabase.from('backup_runs').insert({
    user_id: me,
    schedule_id: run.scheduleId,
    status: run.status,
    started_at: run.startedAt,
    finished_at: new Date().toISOString(),
    ...(run.status === 'failed'
      ? { error: run.error.slice(0, 500) }
      : { size_bytes: run.sizeBytes, restore_point: run.restorePoint }),
  });

export const listRecentBackupRuns = (me: string, limit = 10) =>
  unwrap(
    supabase
      .from('backup_runs')
      .select('id, schedule_id, status, started_at, size_bytes, error')
      .eq('user_id', me)
      .order('started_at', { ascending: false })
      .limit(limit),
  );

export type BackupRunRow = Awaited<ReturnType<typeof listRecentBackupRuns>>[number];

/** The ids of the chats that are left out of backups and exports. */
export async function listExcludedChats(me: string): Promise<string[]> {
  const rules = await unwrap(
    supabase.from('selective_backup_rules').select('conversation_id').eq('user_id', me).eq('include', false),
  );
  return rules.map((rule) => rule.conversation_id);
}

export async function setChatIncluded(me: string, conversationId: string, include: boolean) {
  const rules = supabase.from('selective_backup_rules');
  const rule = { user_id: me, conversation_id: conversationId };
  // A chat without a rule is included, so including it again means deleting its rule. Only
  // exclusions are stored, and listExcludedChats looks for just those.
  return include
    ? rules.delete().match(rule)
    : rules.upsert({ ...rule, include }, { onConflict: 'user_id,conversation_id' });
}
