import type { FileEntry } from './files';

export type { FileEntry };

// A page has no folders. What it writes lives in memory under a "blob:" address until that is given back.

/** Where the app keeps copies that may go at any time; `null` where there is no such place. */
export const cacheFolder = (): string | null => null;

async function open(uri: string): Promise<Response> {
  const file = await fetch(uri);
  if (!file.ok) throw new Error('Could not read local file');
  return file;
}

export const readBytes = async (uri: string): Promise<Uint8Array<ArrayBuffer>> =>
  new Uint8Array(await (await open(uri)).arrayBuffer());

export const fileSize = async (uri: string): Promise<number> => (await (await open(uri)).blob()).size;

/** Makes a file and gives its address. */
export async function writeCacheFile(
  _name: string,
  content: string | Uint8Array,
  mimeType?: string,
): Promise<string> {
  return URL.createObjectURL(new Blob([content as BlobPart], { type: mimeType }));
}

/** A file that is already gone counts as deleted. */
export async function deleteFile(uri: string): Promise<void> {
  URL.revokeObjectURL(uri);
}

/** What lies directly in a folder; entries that can't be read are left out. */
export const listFolder = async (_uri: string): Promise<FileEntry[]> => [];

/** Brings a remote file into memory and gives its address there. */
export async function downloadFile(address: string, _name: string): Promise<string> {
  return URL.createObjectURL(await (await open(address)).blob());
}

/** Posts a file as it is and gives the reply's status. Throws when there is no reply. */
export async function uploadFile(
  address: string,
  uri: string,
  headers: Record<string, string>,
  onProgress?: (fraction: number) => void,
  signal?: AbortSignal,
): Promise<number> {
  const body = await (await open(uri)).blob();
  return new Promise((resolve, reject) => {
    // The browser's newer request function tells nothing about how far an upload is.
    const request = new XMLHttpRequest();
    request.open('POST', address);
    for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value);
    request.upload.onprogress = ({ lengthComputable, loaded, total }) => {
      if (lengthComputable && total > 0) onProgress?.(loaded / total);
    };
    request.onload = () => resolve(request.status);
    request.onerror = () => reject(new Error('Upload network error'));
    request.onabort = () => reject(new Error('Upload cancelled'));
    signal?.addEventListener('abort', () => request.abort(), { once: true });
    request.send(body);
  });
}
