import { ImageManipulator, SaveFormat } from 'expo-image-manipulator';
import { deleteFile, readBytes } from './files';

/** A picture's size no longer than `maxDim` on its longer side, never larger than it was. */
export function fitWithin(width: number, height: number, maxDim: number): { width: number; height: number } {
  const scale = Math.min(1, maxDim / Math.max(width, height));
  return { width: Math.max(1, Math.round(width * scale)), height: Math.max(1, Math.round(height * scale)) };
}

interface JpegPlan {
  maxDim: number;
  quality: number;
}

/** Shrinks a picture and encodes it as JPEG, transparent parts in white. `null` when it can't be read. */
export const encodeJpeg = (uri: string, plan: JpegPlan): Promise<Uint8Array | null> =>
  /\.(png|webp)$/i.test(uri) ? encodeOnWhite(uri, plan) : encodeInBackground(uri, plan);

/** The phone's own codecs know every format its camera writes, and leave the app's thread alone. */
async function encodeInBackground(uri: string, { maxDim, quality }: JpegPlan) {
  const source = ImageManipulator.manipulate(uri, { maxWidth: maxDim, maxHeight: maxDim });
  const image = await source.renderAsync();
  try {
    const copy = await image.saveAsync({ format: SaveFormat.JPEG, compress: quality / 100 });
    const bytes = await readBytes(copy.uri);
    await deleteFile(copy.uri);
    return bytes;
  } finally {
    // Photos are large, and the engine doesn't know that it holds one.
    image.release();
    source.release();
  }
}

/** They would make transparent parts black. */
async function encodeOnWhite(uri: string, { maxDim, quality }: JpegPlan) {
  // Only now: it is a large library, and the list of chats can send photos too.
  const { FilterMode, ImageFormat, MipmapMode, Skia } = await import('@shopify/react-native-skia');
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
