import { ownMedia } from '@/lib/media/ownMedia';
import { isWebLink } from '@/lib/navigation/webLinks';
import { downloadFile } from '@/platform/files';
import { saveToGallery } from '@/platform/gallery';
import { shareFile } from '@/platform/share';

/** The address is the sender's word: one that leads into the phone would hand out the person's own files. */
async function bring(uri: string, name: string): Promise<string> {
  const address = ownMedia(uri);
  if (!isWebLink(address)) throw new Error('This file is not one of ours.');
  return downloadFile(address, name);
}

/** Puts a photo or video into the phone's library. False when it isn't there in the end. */
export async function saveRemoteMediaToGallery(
  uri: string,
  kind: 'image' | 'video' = 'image',
): Promise<boolean> {
  try {
    const name = `save-${Date.now()}.${kind === 'video' ? 'mp4' : 'jpg'}`;
    return (await saveToGallery(await bring(uri, name))) === true;
  } catch {
    return false;
  }
}

/** Hands a file to the share sheet. False when that could not open. */
export async function shareRemoteFile(uri: string, ext = 'm4a'): Promise<boolean> {
  try {
    const name = `file-${Date.now()}.${ext}`;
    return await shareFile(await bring(uri, name), { name });
  } catch {
    return false;
  }
}
