import { deleteKeptFile, listKeptFiles } from '@/platform/keptFiles';

/** The next person on this phone finds none of them. */
export const folderOf = (me: string) => `backups/${me}`;

/** The oldest first. */
export const listBackups = async (me: string) =>
  (await listKeptFiles(folderOf(me))).filter((name) => /^backup-.*\.json$/.test(name)).sort();

/** Deletes a person's backups from this phone, but for the newest `keep`. */
export async function pruneBackups(me: string, keep: number): Promise<void> {
  const names = await listBackups(me);
  for (const name of names.slice(0, Math.max(0, names.length - keep)))
    await deleteKeptFile(folderOf(me), name);
}
