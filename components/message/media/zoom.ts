// Where a picture stands in the viewer. These run on the display thread, once for each frame of a gesture.

export interface Size {
  width: number;
  height: number;
}

const MAX_SCALE = 6;
const MIN_SCALE = 0.6;
export const DOUBLE_TAP_SCALE = 2.5;
const DISMISS_DISTANCE = 120;
const DISMISS_SPEED = 1200;

/** How large a picture is when it just fits. Without its own size it counts as large as its box. */
export function fitted(natural: Size | null, box: Size): Size {
  'worklet';
  if (!natural || natural.width <= 0 || natural.height <= 0) return box;
  const factor = Math.min(box.width / natural.width, box.height / natural.height);
  return { width: natural.width * factor, height: natural.height * factor };
}

export function isZoomed(scale: number): boolean {
  'worklet';
  return scale > 1.01;
}

/** Lets an enlarged side go to its edge and no further; a side that fits stays in the middle. */
export function held(offset: number, imageSide: number, boxSide: number, scale: number): number {
  'worklet';
  const most = Math.max(0, (imageSide * scale - boxSide) / 2);
  return Math.min(most, Math.max(-most, offset));
}

export const boundScale = (scale: number): number => {
  'worklet';
  return Math.min(MAX_SCALE, Math.max(MIN_SCALE, scale));
};

/** The offset that keeps under the fingers what was there when they came down. */
export function underFingers(
  from: { focus: number; offset: number; scale: number },
  focus: number,
  scale: number,
) {
  'worklet';
  return focus - ((from.focus - from.offset) / from.scale) * scale;
}

/** Whether a picture that was drawn down so far closes. */
export function closes(distance: number, speed: number): boolean {
  'worklet';
  return distance > DISMISS_DISTANCE || speed > DISMISS_SPEED;
}

/** A picture fades while it is drawn down. */
export function fade(distance: number, scale: number): number {
  'worklet';
  return isZoomed(scale) ? 1 : Math.min(1, Math.max(0.35, 1 - distance / 400));
}
