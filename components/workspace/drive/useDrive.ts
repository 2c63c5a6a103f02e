import { useLoad } from '@/components/ui/load/useLoad';
import { getDriveUsage, listAllFolders, listFiles, listSharedWithMe } from '@/queries/workspace/drive';

async function readDrive(me: string) {
  const [folders, files, shared, used] = await Promise.all([
    listAllFolders(),
    listFiles(me),
    listSharedWithMe(me),
    getDriveUsage(),
  ]);
  return { folders, files, shared, used };
}

export type Drive = Awaited<ReturnType<typeof readDrive>>;

/** All of my drive at once, so that folders open without waiting. */
export const useDrive = (me: string) => useLoad(['drive'], () => readDrive(me));
