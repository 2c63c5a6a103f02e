import { type ColorMatrix, type Drawing, drawingAsJpeg, openPhoto, type Photo } from '@/platform/drawing';
import { fitWithin } from '@/platform/imageCodec';
import { cropOf, type PhotoEdits, type Point, rotatedSize, TEXT_BASELINE, type ViewFit } from './edits';

/** Smooth, through the middles between the points. A single point is a line too short to see but for its round ends. */
function pathThrough(points: Point[]): string {
  const at = ({ x, y }: Point) => `${x.toFixed(2)} ${y.toFixed(2)}`;
  const curves = points.slice(1, -1).map((point, index) => {
    const next = points[index + 2]!;
    return `Q${at(point)} ${at({ x: (point.x + next.x) / 2, y: (point.y + next.y) / 2 })}`;
  });
  return `M${at(points[0]!)}${curves.join('')}${points.length > 1 ? `L${at(points.at(-1)!)}` : 'h0.01'}`;
}

/** What the editor shows and what is baked both come from here, so they differ in nothing but their scale. */
export function drawEdits(
  source: Photo,
  { rotation, strokes, texts }: PhotoEdits,
  matrix: ColorMatrix | null,
  { s, ox, oy, rect }: ViewFit,
  clip = true,
): Drawing {
  const { w, h } = rotatedSize(source.width, source.height, rotation);
  const corner = { x: rotation === 90 || rotation === 180 ? w : 0, y: rotation >= 180 ? h : 0 };
  return {
    view: { scale: s, x: ox - rect.x * s, y: oy - rect.y * s },
    clip: clip ? rect : null,
    photo: { source, matrix, degrees: rotation, ...corner },
    lines: strokes.map(({ points, color, width }) => ({ path: pathThrough(points), color, width })),
    texts: texts.map(({ text, color, size, x, y }) => ({
      text,
      color,
      size,
      x,
      y: y + size * TEXT_BASELINE,
      shadow: { color: 'rgba(0,0,0,0.45)', down: size * 0.04, sigma: size * 0.06 },
    })),
  };
}

/** The edited photo, no longer than `maxDim` on its longer side and never enlarged. */
export async function editedJpeg(
  uri: string,
  matrix: ColorMatrix | null,
  edits: PhotoEdits,
  { maxDim, quality }: { maxDim: number; quality: number },
): Promise<Uint8Array | null> {
  const photo = await openPhoto(uri);
  try {
    const { w, h } = rotatedSize(photo.width, photo.height, edits.rotation);
    const rect = cropOf(edits, w, h);
    const size = fitWithin(rect.w, rect.h, maxDim);
    // The file's edges do the clipping. Where its size was rounded up, the photo covers that too: no pale seam.
    const s = Math.max(size.width / rect.w, size.height / rect.h);
    const drawing = drawEdits(photo, edits, matrix, { s, ox: 0, oy: 0, rect }, false);
    return await drawingAsJpeg(drawing, { ...size, quality });
  } finally {
    photo.release();
  }
}
