import { Directory, File, Paths, UploadType } from 'expo-file-system';

// Files are named by their addresses ("file://…" on the phone, "blob:…" in a browser).

export interface FileEntry {
  uri: string;
  name: string;
  isFolder: boolean;
  /** Bytes; 0 when the system doesn't tell. */
  size: number;
  modifiedMs: number;
}

/** Where the app keeps copies that may go at any time; `null` where there is no such place. */
export const cacheFolder = (): string | null => Paths.cache.uri;

export async function readBytes(uri: string): Promise<Uint8Array<ArrayBuffer>> {
  try {
    return await new File(uri).bytes();
  } catch {
    // Some pickers hand out addresses that only the system's own request can open.
    return new Uint8Array(await (await fetch(uri)).arrayBuffer());
  }
}

export async function fileSize(uri: string): Promise<number> {
  try {
    const { size } = new File(uri).info();
    if (size) return size;
  } catch {
    // Not every address tells its size: then the bytes are counted.
  }
  return (await readBytes(uri)).length;
}

/** Names come from titles that people gave: a slash in one would lead to another folder. */
const inCache = (name: string) => new File(Paths.cache, name.replace(/[\\/:*?"<>|#%]/g, '-'));

/** Writes a file beside the app's other copies and gives its address. */
export async function writeCacheFile(
  name: string,
  content: string | Uint8Array,
  _mimeType?: string,
): Promise<string> {
  const file = inCache(name);
  file.create({ overwrite: true });
  await file.write(content);
  return file.uri;
}

/** A file that is already gone counts as deleted. */
export async function deleteFile(uri: string): Promise<void> {
  const file = new File(uri);
  if (file.exists) file.delete();
}

/** What lies directly in a folder; entries that can't be read are left out. */
export async function listFolder(uri: string): Promise<FileEntry[]> {
  return new Directory(uri).list().flatMap((entry) => {
    try {
      const { exists, size = 0, modificationTime = 0 } = entry.info();
      if (!exists) return [];
      const isFolder = entry instanceof Directory;
      return [
        { uri: entry.uri, name: entry.name, isFolder, size: size ?? 0, modifiedMs: modificationTime ?? 0 },
      ];
    } catch {
      return [];
    }
  });
}

/** Brings a remote file into the cache folder and gives its address there. */
export async function downloadFile(address: string, name: string): Promise<string> {
  const file = await File.downloadFileAsync(address, inCache(name), { idempotent: true });
  return file.uri;
}

/** Posts a file as it is and gives the reply's status. Throws when there is no reply. */
export async function uploadFile(
  address: string,
  uri: string,
  headers: Record<string, string>,
  onProgress?: (fraction: number) => void,
  signal?: AbortSignal,
): Promise<number> {
  const { status } = await new File(uri).upload(address, {
    httpMethod: 'POST',
    uploadType: UploadType.BINARY_CONTENT,
    headers,
    signal,
    onProgress: ({ bytesSent, totalBytes }) => {
      if (totalBytes > 0) onProgress?.(bytesSent / totalBytes);
    },
  });
  return status;
}
