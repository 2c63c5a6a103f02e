// Every position and length here is in pixels of the photo as it is turned, so a record holds at any size of display.

export interface Point {
  x: number;
  y: number;
}

export interface CropRect extends Point {
  w: number;
  h: number;
}

export interface EditStroke {
  color: string;
  width: number;
  points: Point[];
}

/** Its point is the middle of the text. */
export interface TextLayer extends Point {
  id: string;
  text: string;
  color: string;
  size: number;
}

/** All that was done to a photo, but for its filter. Later strokes and texts lie on top. */
export interface PhotoEdits {
  /** Clockwise: 0, 90, 180 or 270. */
  rotation: number;
  /** `null` is the whole photo. */
  crop: CropRect | null;
  strokes: EditStroke[];
  texts: TextLayer[];
}

/** How `rect` of the photo lies in a view: scaled by `s`, its top left corner at `ox`, `oy`. */
export interface ViewFit {
  s: number;
  ox: number;
  oy: number;
  rect: CropRect;
}

export type Corner = 'tl' | 'tr' | 'bl' | 'br';

export const EMPTY_EDITS: PhotoEdits = { rotation: 0, crop: null, strokes: [], texts: [] };

export const ASPECTS = [
  { key: 'free', label: 'Free', ratio: null },
  { key: 'square', label: 'Square', ratio: 1 },
  { key: '4:3', label: '4:3', ratio: 4 / 3 },
  { key: '16:9', label: '16:9', ratio: 16 / 9 },
] as const;

export const COLOR_NAMES: Record<string, string> = {
  '#FFFFFF': 'white',
  '#111111': 'black',
  '#EF4444': 'red',
  '#F59E0B': 'orange',
  '#FACC15': 'yellow',
  '#22C55E': 'green',
  '#3B82F6': 'blue',
  '#A855F7': 'purple',
  '#EC4899': 'pink',
};
export const DRAW_COLORS = Object.keys(COLOR_NAMES);

/** `px` is the width on the screen while drawing. */
export const BRUSH_SIZES = [
  { key: 's', label: 'Thin', px: 4 },
  { key: 'm', label: 'Medium', px: 9 },
  { key: 'l', label: 'Thick', px: 18 },
] as const;

/** `share` is of the crop's shorter side. */
export const TEXT_SIZES = [
  { key: 's', label: 'Small', share: 0.06 },
  { key: 'm', label: 'Medium', share: 0.09 },
  { key: 'l', label: 'Large', share: 0.13 },
] as const;

/** In units of a text's size: how far its baseline lies below its middle, and how high its box is. */
export const TEXT_BASELINE = 0.35;
export const TEXT_BOX_H = 1.25;

export const hasEdits = (edits?: PhotoEdits | null): boolean =>
  !!edits &&
  (edits.rotation !== 0 ||
    !!edits.crop ||
    edits.strokes.length > 0 ||
    edits.texts.some(({ text }) => text.trim()));

export const rotatedSize = (w: number, h: number, rotation: number) =>
  rotation % 180 ? { w: h, h: w } : { w, h };

export const cropOf = ({ crop }: PhotoEdits, w: number, h: number): CropRect => crop ?? { x: 0, y: 0, w, h };

/** A quarter turn of the photo with all that lies on it. `h` is its height before the turn. */
export function rotateEditsCW({ rotation, crop, strokes, texts }: PhotoEdits, h: number): PhotoEdits {
  const turn = ({ x, y }: Point) => ({ x: h - y, y: x });
  return {
    rotation: (rotation + 90) % 360,
    crop: crop && { x: h - (crop.y + crop.h), y: crop.x, w: crop.h, h: crop.w },
    strokes: strokes.map((stroke) => ({ ...stroke, points: stroke.points.map(turn) })),
    texts: texts.map((layer) => ({ ...layer, ...turn(layer) })),
  };
}

/** Upright and whole again, with strokes and texts where they are on the photo. `w` and `h` are its own size. */
export function resetCrop(edits: PhotoEdits, w: number, h: number): PhotoEdits {
  if (!edits.rotation) return { ...edits, crop: null };
  return resetCrop(rotateEditsCW(edits, rotatedSize(w, h, edits.rotation).h), w, h);
}

/** A crop that leaves the whole photo is none. */
export function withCrop(edits: PhotoEdits, crop: CropRect, W: number, H: number): PhotoEdits {
  const isWhole = [crop.x, crop.y, Math.abs(crop.w - W), Math.abs(crop.h - H)].every((off) => off < 0.5);
  return { ...edits, crop: isWhole ? null : crop };
}

export const withText = (edits: PhotoEdits, id: string, patch: Partial<TextLayer>): PhotoEdits => ({
  ...edits,
  texts: edits.texts.map((layer) => (layer.id === id ? { ...layer, ...patch } : layer)),
});

export const textSizeIn = ({ w, h }: CropRect, share: number) => Math.max(12, Math.min(w, h) * share);

let textsMade = 0;
export const newTextId = () => `t${Date.now().toString(36)}${++textsMade}`;

/** `rect` as large as it gets in the middle of a view, with `pad` to spare on each side. */
export function fitView(viewW: number, viewH: number, rect: CropRect, pad = 0): ViewFit {
  const s = Math.min(Math.max(1, viewW - 2 * pad) / rect.w, Math.max(1, viewH - 2 * pad) / rect.h);
  return { s, ox: (viewW - rect.w * s) / 2, oy: (viewH - rect.h * s) / 2, rect };
}

export const toImage = ({ s, ox, oy, rect }: ViewFit, x: number, y: number): Point => ({
  x: (x - ox) / s + rect.x,
  y: (y - oy) / s + rect.y,
});

export const toScreen = ({ s, ox, oy, rect }: ViewFit, x: number, y: number): Point => ({
  x: (x - rect.x) * s + ox,
  y: (y - rect.y) * s + oy,
});

/** It stops at the photo's edges. */
export const moveCrop = (crop: CropRect, dx: number, dy: number, W: number, H: number): CropRect => ({
  ...crop,
  x: Math.min(W - crop.w, Math.max(0, crop.x + dx)),
  y: Math.min(H - crop.h, Math.max(0, crop.y + dy)),
});

/** The largest box of that shape, around the middle of the crop as far as the photo allows. */
export function cropToAspect(crop: CropRect, ratio: number, W: number, H: number): CropRect {
  const [w, h] = W / ratio > H ? [H * ratio, H] : [W, W / ratio];
  return moveCrop({ ...crop, w, h }, (crop.w - w) / 2, (crop.h - h) / 2, W, H);
}

/** The opposite corner stays. With a `ratio`, the direction that moved further leads. */
export function dragCorner(
  start: CropRect,
  corner: Corner,
  dx: number,
  dy: number,
  ratio: number | null,
  W: number,
  H: number,
  min: number,
): CropRect {
  const left = corner.endsWith('l');
  const top = corner.startsWith('t');
  const fixedX = left ? start.x + start.w : start.x;
  const fixedY = top ? start.y + start.h : start.y;
  const roomW = left ? fixedX : W - fixedX;
  const roomH = top ? fixedY : H - fixedY;
  let w = Math.min(roomW, Math.max(min, start.w + (left ? -dx : dx)));
  let h = Math.min(roomH, Math.max(min, start.h + (top ? -dy : dy)));
  if (ratio) {
    const wanted = Math.abs(dx) >= Math.abs(dy) ? w : h * ratio;
    w = Math.max(Math.min(wanted, roomW, roomH * ratio), min, min * ratio);
    h = w / ratio;
  }
  return { x: left ? fixedX - w : fixedX, y: top ? fixedY - h : fixedY, w, h };
}
