import { Directory, File, Paths } from 'expo-file-system';
import { type SharedFile, shareFile } from './share';

// Files that stay until the app deletes them, in folders among its documents.

function folderAt(path: string): Directory {
  const folder = new Directory(Paths.document, path);
  folder.create({ intermediates: true, idempotent: true });
  return folder;
}

export async function keepFile(folder: string, name: string, text: string): Promise<void> {
  const file = new File(folderAt(folder), name);
  file.create({ overwrite: true });
  await file.write(text);
}

export const listKeptFiles = async (folder: string): Promise<string[]> =>
  folderAt(folder)
    .list()
    .map((entry) => entry.name);

/** A file that is already gone counts as deleted. */
export async function deleteKeptFile(folder: string, name: string): Promise<void> {
  const file = new File(folderAt(folder), name);
  if (file.exists) file.delete();
}

/** True once the share sheet was shown. */
export const shareKeptFile = (folder: string, file: SharedFile): Promise<boolean> =>
  shareFile(new File(folderAt(folder), file.name).uri, file);
