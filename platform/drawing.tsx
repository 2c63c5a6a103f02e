import {
  ClipOp,
  createPicture,
  FilterMode,
  FontWeight,
  ImageFormat,
  MipmapMode,
  PaintStyle,
  type SkCanvas,
  type SkImage,
  Skia,
  SkiaPictureView,
  StrokeCap,
  StrokeJoin,
} from '@shopify/react-native-skia';
import { useMemo } from 'react';
import { readBytes } from './files';
import { encodeJpeg } from './imageCodec';

/** Four rows, for red, green, blue and alpha: the factors of these four, and an offset on a scale from 0 to 1. */
export type ColorMatrix = number[];

/** A decoded picture, upright. It is large, and the engine doesn't know: `release` it. */
export interface Photo {
  width: number;
  height: number;
  release(): void;
}

/** A photo with lines and texts on it, from the bottom up. */
export interface Drawing {
  /** All that follows is scaled, and then moved. */
  view: { scale: number; x: number; y: number };
  clip: { x: number; y: number; w: number; h: number } | null;
  /** It is turned clockwise around its top left corner, which then lies at `x`, `y`. */
  photo: { source: Photo; matrix: ColorMatrix | null; degrees: number; x: number; y: number };
  /** SVG paths, with round ends and joins. */
  lines: { path: string; color: string; width: number }[];
  texts: DrawnText[];
}

/** One line in bold; `x` is its middle and `y` its baseline. */
export interface DrawnText {
  text: string;
  color: string;
  size: number;
  x: number;
  y: number;
  shadow: { color: string; down: number; sigma: number };
}

/** What every phone's graphics can hold. */
const LARGEST_SIDE = 4096;

const images = new WeakMap<Photo, SkImage>();
const decode = (bytes: Uint8Array | null) =>
  bytes && Skia.Image.MakeImageFromEncoded(Skia.Data.fromBytes(bytes));

/** Throws when the file is no picture. */
export async function openPhoto(uri: string): Promise<Photo> {
  let image = decode(await readBytes(uri));
  if (!image || Math.max(image.width(), image.height()) > LARGEST_SIDE) {
    image?.dispose();
    // The phone's own codecs know more formats, such as its camera's HEIC.
    image = decode(await encodeJpeg(uri, { maxDim: LARGEST_SIDE, quality: 95 }));
  }
  if (!image) throw new Error('Not a picture');
  const photo = { width: image.width(), height: image.height(), release: () => image.dispose() };
  images.set(photo, image);
  return photo;
}

/** A paragraph, as a single font has no emoji and few scripts. */
function setText(text: string, size: number, look?: Pick<DrawnText, 'color' | 'shadow'>) {
  const paragraph = Skia.ParagraphBuilder.Make({ maxLines: 1 })
    .pushStyle({
      fontFamilies: ['sans-serif'],
      fontSize: size,
      fontStyle: { weight: FontWeight.Bold },
      ...(look && {
        color: Skia.Color(look.color),
        shadows: [
          {
            color: Skia.Color(look.shadow.color),
            offset: { x: 0, y: look.shadow.down },
            blurRadius: look.shadow.sigma,
          },
        ],
      }),
    })
    .addText(text)
    .build();
  paragraph.layout(1_000_000);
  return paragraph;
}

export const measureTextWidth = (text: string, size: number): number => setText(text, size).getLongestLine();

function paintPhoto(canvas: SkCanvas, { source, matrix, degrees, x, y }: Drawing['photo']) {
  const paint = Skia.Paint();
  if (matrix) paint.setColorFilter(Skia.ColorFilter.MakeMatrix(matrix));
  canvas.save();
  canvas.translate(x, y);
  canvas.rotate(degrees, 0, 0);
  canvas.drawImageOptions(images.get(source)!, 0, 0, FilterMode.Linear, MipmapMode.Linear, paint);
  canvas.restore();
}

function paintLine(canvas: SkCanvas, { path, color, width }: Drawing['lines'][number]) {
  const paint = Skia.Paint();
  paint.setAntiAlias(true);
  paint.setColor(Skia.Color(color));
  paint.setStyle(PaintStyle.Stroke);
  paint.setStrokeWidth(width);
  paint.setStrokeCap(StrokeCap.Round);
  paint.setStrokeJoin(StrokeJoin.Round);
  const shape = Skia.Path.MakeFromSVGString(path);
  if (shape) canvas.drawPath(shape, paint);
}

function paintAll(canvas: SkCanvas, { view, clip, photo, lines, texts }: Drawing) {
  canvas.translate(view.x, view.y);
  canvas.scale(view.scale, view.scale);
  if (clip) canvas.clipRect(Skia.XYWHRect(clip.x, clip.y, clip.w, clip.h), ClipOp.Intersect, true);
  paintPhoto(canvas, photo);
  for (const line of lines) paintLine(canvas, line);
  for (const { text, size, x, y, ...look } of texts) {
    const paragraph = setText(text, size, look);
    const baseline = paragraph.getLineMetrics()[0]?.baseline ?? size;
    paragraph.paint(canvas, x - paragraph.getLongestLine() / 2, y - baseline);
  }
}

export function DrawingView({ drawing, width, height }: { drawing: Drawing; width: number; height: number }) {
  const picture = useMemo(
    () => createPicture((canvas) => paintAll(canvas, drawing), { width, height }),
    [drawing, width, height],
  );
  return <SkiaPictureView picture={picture} style={{ width, height, pointerEvents: 'none' }} />;
}

/** The drawing on white. `quality` goes from 0 to 100. */
export async function drawingAsJpeg(
  drawing: Drawing,
  { width, height, quality }: { width: number; height: number; quality: number },
): Promise<Uint8Array | null> {
  const surface = Skia.Surface.MakeOffscreen(width, height) ?? Skia.Surface.Make(width, height);
  if (!surface) return null;
  try {
    surface.getCanvas().clear(Skia.Color('white'));
    paintAll(surface.getCanvas(), drawing);
    surface.flush();
    const snapshot = surface.makeImageSnapshot();
    const bytes = snapshot.encodeToBytes(ImageFormat.JPEG, quality);
    snapshot.dispose();
    return bytes;
  } finally {
    surface.dispose();
  }
}
