import { pickMedia } from '@/platform/mediaPicker';
import { uploadChatMedia } from '@/queries/upload';

/** A photo on the phone, or the address of one that is stored already. */
export interface PickedPhoto {
  uri: string;
  mimeType: string;
}

/** Up to `limit` photos from the library. A single one can be cut to a shape. */
export async function pickPhotos(limit: number, aspect?: [number, number]): Promise<PickedPhoto[]> {
  if (limit <= 0) return [];
  const picked = await pickMedia({ limit, quality: 0.8, aspect: limit === 1 ? aspect : undefined });
  return picked.map(({ uri, mimeType }) => ({ uri, mimeType }));
}

/** The photos' public addresses, in their order, as far as the first one that could not be stored. */
export async function uploadPhotos(
  userId: string,
  photos: readonly PickedPhoto[],
): Promise<{ urls: string[]; error: string | null }> {
  const urls: string[] = [];
  for (const { uri, mimeType } of photos) {
    const { url, error } = /^https?:\/\//i.test(uri)
      ? { url: uri, error: null }
      : await uploadChatMedia(userId, uri, mimeType);
    if (error || !url) return { urls, error: error?.message || 'Could not upload a photo' };
    urls.push(url);
  }
  return { urls, error: null };
}
