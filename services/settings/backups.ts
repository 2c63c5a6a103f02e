/*
 * Exports a person's data into a JSON file on this phone and records each run. An automatic backup
 * first passes the preferences and the schedule, then goes the same way as one made by hand:
 * export, file, preferences, and last the pruning and the records side by side. Sharing makes
 * nothing new and takes the newest file there is.
 */
import { isOnWifi } from '@/lib/backend/networkType';
import { messageOf } from '@/lib/backend/result';
import { isSuspendedNow } from '@/lib/backend/suspension';
import { applyPrefs, storedPrefs } from '@/lib/settings/prefs';
import { stillSignedIn } from '@/lib/user/userStore';
import { keepFile, shareKeptFile } from '@/platform/keptFiles';
import {
  FREQUENCY_MS,
  frequencyOf,
  getBackupSchedule,
  listExcludedChats,
  markScheduleRan,
  recordBackup,
  recordBackupRun,
} from '@/queries/settings/backups';
import { folderOf, listBackups, pruneBackups } from '@/services/settings/backupFiles';
import { buildUserDataExport } from '@/services/settings/exports';

/**
 * Counts the new file too, as pruning comes after writing: with three here, a fourth is written
 * and then the oldest goes.
 */
const KEPT = 3;

async function writeBackup(me: string): Promise<{ name: string; bytes: number }> {
  // Taken before the slow export, so that a change of person meanwhile stops the run before a file
  // is written.
  const samePerson = stillSignedIn();
  const text = JSON.stringify(await buildUserDataExport(me, await listExcludedChats(me)), null, 2);
  if (!samePerson()) throw new Error('You were signed out.');
  // The milliseconds keep the same number of digits for centuries, so names sort by age, which
  // pruning and sharing rely on.
  const name = `backup-${Date.now()}.json`;
  await keepFile(folderOf(me), name, text);
  return { name, bytes: text.length };
}

/** Saves a copy of the chats and the profile on this phone. A failure is recorded, and thrown. */
export async function runBackup(me: string, { auto = false } = {}): Promise<{ bytes: number }> {
  const startedAt = new Date().toISOString();
  const schedule = await getBackupSchedule(me);
  const run = { startedAt, scheduleId: auto && schedule ? schedule.id : null };
  const { name, bytes } = await writeBackup(me).catch(async (error) => {
    await recordBackupRun(me, { ...run, status: 'failed', error: messageOf(error) || 'Backup failed' });
    throw error;
  });
  const last = { last_backup_at: new Date().toISOString(), last_backup_size_bytes: bytes };
  applyPrefs(last);
  // The backup is made, whatever becomes of its bookkeeping.
  await Promise.allSettled([
    pruneBackups(me, KEPT),
    recordBackup(me, last),
    recordBackupRun(me, { ...run, status: 'succeeded', sizeBytes: bytes, restorePoint: name }),
    markScheduleRan(me, frequencyOf(schedule)),
  ]);
  return { bytes };
}

/** Makes a backup when the person wants them and one is due. */
export async function maybeAutoBackup(me: string): Promise<void> {
  const { backups_enabled, sync_paused, wifi_only_backups, last_backup_at } = await storedPrefs();
  if (isSuspendedNow() || !backups_enabled || sync_paused || (wifi_only_backups && !isOnWifi())) return;
  const schedule = await getBackupSchedule(me);
  // The later time counts and a missing one is 0, so with neither a backup is due at once.
  const last = Math.max(
    ...[last_backup_at, schedule?.last_run_at].map((time) => (time ? Date.parse(time) : 0)),
  );
  if (Date.now() - last >= FREQUENCY_MS[frequencyOf(schedule)]) await runBackup(me, { auto: true });
}

/** False when this phone holds none, or can't share. */
export async function shareLatestBackup(me: string): Promise<boolean> {
  // The list runs from oldest to newest. An empty one gives `undefined`, and sharing isn't tried.
  const name = (await listBackups(me)).at(-1);
  return (
    !!name && shareKeptFile(folderOf(me), { name, mimeType: 'application/json', title: 'Vantiro backup' })
  );
}
