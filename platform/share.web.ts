import type { SharedFile } from './share';

export type { SharedFile };

const cancelled = (error: unknown) => (error as Error)?.name === 'AbortError';

export const hasShareSheet = (): boolean => !!navigator.share;

/** Opens the browser's share sheet with a text, or copies it where there is none. */
export async function shareText(text: string, title?: string): Promise<boolean> {
  try {
    if (hasShareSheet()) await navigator.share({ text, title });
    else await navigator.clipboard.writeText(text);
    return true;
  } catch {
    return false;
  }
}

/** Shares a file where the browser can, else downloads it. */
export async function shareFile(uri: string, file: Partial<SharedFile> = {}): Promise<boolean> {
  try {
    const blob = await (await fetch(uri)).blob();
    return await shareBlob(
      new File([blob], file.name ?? 'file', { type: file.mimeType ?? blob.type }),
      file.title,
    );
  } catch {
    return false;
  }
}

/** The same with a file made from a text. */
export const shareTextFile = (text: string, { name, mimeType, title }: SharedFile): Promise<boolean> =>
  shareBlob(new File([text], name, { type: mimeType }), title);

async function shareBlob(file: File, title?: string): Promise<boolean> {
  if (navigator.canShare?.({ files: [file] })) {
    try {
      await navigator.share({ files: [file], title });
      return true;
    } catch (error) {
      if (cancelled(error)) return true;
    }
  }
  saveFile(file);
  return true;
}

/** Puts a file into the person's downloads. */
export function saveFile(file: File) {
  const link = document.createElement('a');
  link.href = URL.createObjectURL(file);
  link.download = file.name;
  link.click();
  // The download reads the address after the click.
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000);
}
