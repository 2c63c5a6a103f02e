import { Asset, requestPermissionsAsync } from 'expo-media-library';

/** Puts a local photo or video into the phone's library. "denied" when that isn't allowed. */
export async function saveToGallery(uri: string): Promise<boolean | 'denied'> {
  try {
    const { granted } = await requestPermissionsAsync(true);
    if (!granted) return 'denied';
    await Asset.create(uri);
    return true;
  } catch {
    return false;
  }
}
