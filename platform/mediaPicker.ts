import * as ImagePicker from 'expo-image-picker';
import { Platform } from 'react-native';

export interface PickedMedia {
  uri: string;
  mimeType: string;
  isVideo: boolean;
  width: number;
  height: number;
  fileName: string | null;
  /** Bytes, when the system tells. */
  size?: number;
  durationMs?: number;
}

export interface MediaChoice {
  kind?: 'image' | 'video' | 'any';
  /** How many at most; one by default. */
  limit?: number;
  /** JPEG quality between 0 and 1. */
  quality?: number;
  /** Offers the system's crop in this shape. A browser has none and gives the whole picture. */
  aspect?: [width: number, height: number];
  longestVideoSeconds?: number;
}

/** The picker tells a video's length in seconds in a browser, in milliseconds on a phone. */
const DURATION_UNIT_MS = Platform.OS === 'web' ? 1000 : 1;

const options = ({ kind = 'image', limit = 1, quality = 1, aspect, longestVideoSeconds }: MediaChoice) => ({
  mediaTypes: { image: ['images'], video: ['videos'], any: ['images', 'videos'] }[
    kind
  ] as ImagePicker.MediaType[],
  quality,
  videoMaxDuration: longestVideoSeconds,
  ...(aspect && { allowsEditing: true, aspect }),
  ...(limit > 1 && { allowsMultipleSelection: true, selectionLimit: limit, orderedSelection: true }),
});

const read = ({ assets }: ImagePicker.ImagePickerResult, limit = 1): PickedMedia[] =>
  (assets ?? []).slice(0, limit).map((asset) => {
    const isVideo = asset.type === 'video' || !!asset.mimeType?.startsWith('video/');
    return {
      uri: asset.uri,
      mimeType: asset.mimeType || (isVideo ? 'video/mp4' : 'image/jpeg'),
      isVideo,
      width: asset.width,
      height: asset.height,
      fileName: asset.fileName ?? null,
      size: asset.fileSize,
      durationMs:
        asset.duration && Number.isFinite(asset.duration) ? asset.duration * DURATION_UNIT_MS : undefined,
    };
  });

/** Photos and videos from the library, in the order chosen; none when the person changed their mind. */
export async function pickMedia(choice: MediaChoice = {}): Promise<PickedMedia[]> {
  return read(await ImagePicker.launchImageLibraryAsync(options(choice)), choice.limit);
}

/** A new photo or video; `null` when none was taken, "denied" when the camera may not be used. */
export async function captureMedia(choice: MediaChoice = {}): Promise<PickedMedia | 'denied' | null> {
  const { granted } = await ImagePicker.requestCameraPermissionsAsync();
  if (!granted) return 'denied';
  return read(await ImagePicker.launchCameraAsync(options({ ...choice, limit: 1 })))[0] ?? null;
}
