import { saveFile } from './share.web';

/** A browser has no library: the photo or video goes to the downloads. */
export async function saveToGallery(uri: string): Promise<boolean | 'denied'> {
  try {
    const blob = await (await fetch(uri)).blob();
    const extension = blob.type.split('/')[1]?.replace('jpeg', 'jpg') || 'jpg';
    saveFile(new File([blob], `vantiro-${Date.now()}.${extension}`, { type: blob.type }));
    return true;
  } catch {
    return false;
  }
}
