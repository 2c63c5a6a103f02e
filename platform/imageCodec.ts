import { FilterMode, ImageFormat, MipmapMode, Skia } from '@shopify/react-native-skia';
import { readBytes } from './files';

/** A picture's size no longer than `maxDim` on its longer side, never larger than it was. */
export function fitWithin(width: number, height: number, maxDim: number): { width: number; height: number } {
  const scale = Math.min(1, maxDim / Math.max(width, height));
  return { width: Math.max(1, Math.round(width * scale)), height: Math.max(1, Math.round(height * scale)) };
}

/** Shrinks a picture and encodes it as JPEG, transparent parts in white. `null` when it can't be read. */
export async function encodeJpeg(
  uri: string,
  { maxDim, quality }: { maxDim: number; quality: number },
): Promise<Uint8Array | null> {
  const image = Skia.Image.MakeImageFromEncoded(Skia.Data.fromBytes(await readBytes(uri)));
  if (!image) return null;
  const { width, height } = fitWithin(image.width(), image.height(), maxDim);
  const surface = Skia.Surface.MakeOffscreen(width, height) ?? Skia.Surface.Make(width, height);
  if (!surface) return null;
  const canvas = surface.getCanvas();
  canvas.clear(Skia.Color('white'));
  const whole = Skia.XYWHRect(0, 0, image.width(), image.height());
  const target = Skia.XYWHRect(0, 0, width, height);
  canvas.drawImageRectOptions(image, whole, target, FilterMode.Linear, MipmapMode.Linear);
  surface.flush();
  return surface.makeImageSnapshot().encodeToBytes(ImageFormat.JPEG, quality);
}
