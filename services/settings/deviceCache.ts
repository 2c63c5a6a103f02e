import { cacheFolder, deleteFile, type FileEntry, listFolder } from '@/platform/files';
import { chatCacheUsage, trimChatCache } from '@/services/chat/cache';

// Copies of photos, videos and recordings that pickers, players and the app itself leave on the phone. Only
// what is known to be such a copy is ever counted or deleted.

const MB = 1_048_576;
const DAY_MS = 86_400_000;
/** Younger files may still be on their way up, or open in an editor. */
const IN_USE_MS = 900_000;

const OWN_FILES = /^(file|save|filtered|compressed|recording)-/i;
const MEDIA_FOLDERS = [
  'ImagePicker',
  'Camera',
  'DocumentPicker',
  'Audio',
  'image_cache',
  'image_small_cache',
];
const DEEPEST_FOLDER = 4;

/** A browser keeps its copies by itself. */
export const DEVICE_MEDIA_SUPPORTED = cacheFolder() !== null;

export interface DeviceCacheUsage {
  mediaBytes: number;
  mediaFiles: number;
  chatBytes: number;
  chats: number;
}

export interface CleanupResult {
  files: number;
  bytes: number;
}

async function cachedMedia(): Promise<FileEntry[]> {
  const top = cacheFolder();
  return top ? mediaIn(top, 0) : [];
}

async function mediaIn(folder: string, level: number): Promise<FileEntry[]> {
  const entries = await listFolder(folder).catch(() => []);
  const found = await Promise.all(
    entries.map((entry) => {
      if (!entry.isFolder) return level > 0 || OWN_FILES.test(entry.name) ? [entry] : [];
      const isOpen = level < DEEPEST_FOLDER && (level > 0 || MEDIA_FOLDERS.includes(entry.name));
      return isOpen ? mediaIn(entry.uri, level + 1) : [];
    }),
  );
  return found.flat();
}

const bytesOf = (files: FileEntry[]) => files.reduce((sum, file) => sum + file.size, 0);

async function remove(files: FileEntry[]): Promise<CleanupResult> {
  const deleted: FileEntry[] = [];
  for (const file of files) {
    try {
      await deleteFile(file.uri);
      deleted.push(file);
    } catch {
      // It stays, and isn't counted.
    }
  }
  return { files: deleted.length, bytes: bytesOf(deleted) };
}

const removeOlderThan = async (age: number): Promise<CleanupResult> =>
  remove((await cachedMedia()).filter((file) => Date.now() - file.modifiedMs > age));

export async function deviceCacheUsage(): Promise<DeviceCacheUsage> {
  const [media, chats] = await Promise.all([cachedMedia(), chatCacheUsage()]);
  return { mediaBytes: bytesOf(media), mediaFiles: media.length, chatBytes: chats.bytes, chats: chats.chats };
}

export const clearMediaOlderThan = async (days?: number | null): Promise<CleanupResult> =>
  days && days > 0 ? removeOlderThan(days * DAY_MS) : { files: 0, bytes: 0 };

export const clearAllDeviceMedia = (): Promise<CleanupResult> => removeOlderThan(IN_USE_MS);

/** Makes everything fit into so many megabytes: old media goes first, then the stored chats. */
export async function enforceCacheLimit(megabytes?: number | null): Promise<number> {
  if (!megabytes || megabytes <= 0) return 0;
  const limit = megabytes * MB;
  const [media, chats] = await Promise.all([cachedMedia(), chatCacheUsage()]);
  let left = bytesOf(media);
  const taken = media
    .filter((file) => Date.now() - file.modifiedMs > IN_USE_MS)
    .sort((a, b) => a.modifiedMs - b.modifiedMs)
    .filter((file) => {
      if (left + chats.bytes <= limit) return false;
      left -= file.size;
      return true;
    });
  const { bytes } = await remove(taken);
  if (left + chats.bytes <= limit) return bytes;
  return bytes + (await trimChatCache(Math.max(0, limit - left)));
}
