/*
 * Paints a drawing, a photo with lines and texts over it, either on the screen or into a JPEG.
 * Both ways go through `paintAll`, which sets the view and clip, then lays down photo, lines and
 * texts, so that later ones cover earlier ones. A photo must come from `openPhoto`: its pixels are
 * looked up by the object's identity, so a copy of the object finds none. The scaled and
 * recoloured photo is kept per context until the photo, its look, the canvas size or the transform
 * changes.
 */
import { useLayoutEffect, useRef } from 'react';
import type { ColorMatrix, Drawing, DrawnText, Photo } from './drawing';

// The browser's own canvas: it needs no download, and has the fonts of the system.

type Context = CanvasRenderingContext2D;

const bitmaps = new WeakMap<Photo, ImageBitmap>();

/** Throws when the file is no picture. */
export async function openPhoto(uri: string): Promise<Photo> {
  const bitmap = await createImageBitmap(await (await fetch(uri)).blob());
  // The caller decides when the pixels go. A closed bitmap can't be drawn again, but a layer
  // already made from it is a canvas of its own and stays.
  const photo = { width: bitmap.width, height: bitmap.height, release: () => bitmap.close() };
  bitmaps.set(photo, bitmap);
  return photo;
}

const newContext = (width: number, height: number, settings?: CanvasRenderingContext2DSettings) =>
  Object.assign(document.createElement('canvas'), { width, height }).getContext('2d', settings)!;

const font = (size: number) => `bold ${size}px sans-serif`;

let ruler: Context | undefined;

export function measureTextWidth(text: string, size: number): number {
  ruler ??= newContext(1, 1);
  ruler.font = font(size);
  return ruler.measureText(text).width;
}

/** By hand, as not every browser's canvas has filters. Alpha stays as it is. */
function recolor(context: Context, matrix: ColorMatrix) {
  const image = context.getImageData(0, 0, context.canvas.width, context.canvas.height);
  const { data } = image;
  for (let at = 0; at < data.length; at += 4) {
    const r = data[at]!;
    const g = data[at + 1]!;
    const b = data[at + 2]!;
    // Each row of the matrix has five numbers; the fourth, for alpha, is skipped, and the fifth is
    // a fraction of full brightness. With the row 1, 0, 0, 0, 0.2, a red of 100 becomes 100 + 51 =
    // 151. The array itself clamps results to 0–255.
    for (let color = 0, row = 0; color < 3; color++, row += 5)
      data[at + color] =
        matrix[row]! * r + matrix[row + 1]! * g + matrix[row + 2]! * b + matrix[row + 4]! * 255;
  }
  context.putImageData(image, 0, 0);
}

/** Scaling and filtering is slow, and a finger that draws changes neither: each canvas keeps its photo ready. */
const layers = new WeakMap<Context, { source: Photo; key: string; layer: HTMLCanvasElement }>();

function photoLayer(target: Context, { source, ...look }: Drawing['photo']): HTMLCanvasElement {
  const { width, height } = target.canvas;
  const transform = target.getTransform();
  // Lines and texts are not in the key, so a new stroke reuses the layer, while panning or zooming
  // makes a new one.
  const key = JSON.stringify([width, height, transform, look]);
  const kept = layers.get(target);
  if (kept?.source === source && kept.key === key) return kept.layer;

  const context = newContext(width, height, { willReadFrequently: true });
  context.setTransform(transform);
  context.translate(look.x, look.y);
  context.rotate((look.degrees * Math.PI) / 180);
  context.imageSmoothingQuality = 'high';
  context.drawImage(bitmaps.get(source)!, 0, 0);
  if (look.matrix) recolor(context, look.matrix);
  layers.set(target, { source, key, layer: context.canvas });
  return context.canvas;
}

function paintText(context: Context, { text, color, size, x, y, shadow }: DrawnText) {
  // Shadows are the one thing that a canvas doesn't scale.
  const scale = context.getTransform().a;
  context.shadowColor = shadow.color;
  context.shadowOffsetY = shadow.down * scale;
  // The canvas takes blur as twice the sigma: a sigma of 3 at scale 2 gives 12.
  context.shadowBlur = 2 * shadow.sigma * scale;
  context.font = font(size);
  context.direction = 'ltr';
  context.textAlign = 'center';
  context.fillStyle = color;
  context.fillText(text, x, y);
}

function paintAll(context: Context, { view, clip, photo, lines, texts }: Drawing, density = 1) {
  context.save();
  context.scale(density, density);
  // The view applies before the density: with density 2, scale 1.5 and x 10, a point at 20 lands
  // on pixel 2 × (1.5 × 20 + 10) = 80.
  context.transform(view.scale, 0, 0, view.scale, view.x, view.y);
  if (clip) {
    const frame = new Path2D();
    frame.rect(clip.x, clip.y, clip.w, clip.h);
    context.clip(frame);
  }
  const layer = photoLayer(context, photo);
  context.save();
  // The layer already has the transform in its pixels, and drawing it under the same one would
  // apply it twice. The clip still holds.
  context.resetTransform();
  context.drawImage(layer, 0, 0);
  context.restore();

  context.lineCap = 'round';
  context.lineJoin = 'round';
  for (const { path, color, width } of lines) {
    context.strokeStyle = color;
    context.lineWidth = width;
    context.stroke(new Path2D(path));
  }
  for (const text of texts) paintText(context, text);
  context.restore();
}

export function DrawingView({ drawing, width, height }: { drawing: Drawing; width: number; height: number }) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const density = window.devicePixelRatio;
  const [across, down] = [Math.ceil(width * density), Math.ceil(height * density)];
  // A new width or height empties the canvas, so both are dependencies. A layout effect repaints
  // before the browser shows the blank.
  useLayoutEffect(() => {
    const context = canvas.current?.getContext('2d');
    if (!context) return;
    context.clearRect(0, 0, across, down);
    paintAll(context, drawing, density);
  }, [drawing, across, down, density]);
  return <canvas ref={canvas} width={across} height={down} style={{ width, height }} />;
}

/** The drawing on white. `quality` goes from 0 to 100. */
export async function drawingAsJpeg(
  drawing: Drawing,
  { width, height, quality }: { width: number; height: number; quality: number },
): Promise<Uint8Array | null> {
  const context = newContext(width, height);
  // JPEG has no transparency, and unpainted parts would turn black.
  context.fillStyle = 'white';
  context.fillRect(0, 0, width, height);
  paintAll(context, drawing);
  const blob = await new Promise<Blob | null>((done) =>
    context.canvas.toBlob(done, 'image/jpeg', quality / 100),
  );
  return blob && new Uint8Array(await blob.arrayBuffer());
}
