import { showAlert } from '@/lib/feedback/alerts';
import { pickDocuments } from '@/platform/documentPicker';
import { pickMedia } from '@/platform/mediaPicker';
import { DRIVE_MAX_FILE, type DrivePick } from '@/queries/workspace/drive';

/** A photo may be this many times too large: it can still shrink. */
const PHOTO_ALLOWANCE = 3;

export const pickFile = async (): Promise<DrivePick | undefined> => (await pickDocuments())[0];

export async function pickFromGallery(): Promise<DrivePick | undefined> {
  const picked = await pickMedia({ kind: 'any' }).catch((error) => {
    // The system's picker needs no permission, except on old phones.
    if (!/permission/i.test(String(error))) throw error;
    showAlert('Photos permission needed', 'Allow access to your photos to upload one.');
    return [];
  });
  if (!picked[0]) return;
  const { uri, mimeType, size, fileName, isVideo } = picked[0];
  const today = new Date().toISOString().slice(0, 10);
  return {
    uri,
    mimeType,
    size,
    name: fileName || `${isVideo ? 'Video' : 'Photo'} ${today}.${mimeType.split('/')[1]}`,
  };
}

export const isTooBig = ({ size = 0, mimeType }: DrivePick) =>
  size > DRIVE_MAX_FILE * (mimeType.startsWith('image/') ? PHOTO_ALLOWANCE : 1);
