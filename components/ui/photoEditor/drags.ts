import { measureTextWidth } from '@/platform/drawing';
import {
  type Corner,
  type CropRect,
  dragCorner,
  type EditStroke,
  moveCrop,
  type Point,
  TEXT_BOX_H,
  type TextLayer,
  toImage,
  toScreen,
  type ViewFit,
} from './edits';

// In points of the screen.
const CORNER_REACH = 34;
const SMALLEST_CROP = 48;
const SHORTEST_STEP = 2;
const TAP_SLACK = 6;

/** What a finger does from when it comes down. `move` is told how far it is from there. */
export interface Drag {
  move(dx: number, dy: number): void;
  /** Not `lifted` when the touch was taken away. */
  end?(lifted: boolean): void;
}

/** A crop where it is on the screen. */
export const frameOf = (fit: ViewFit, { x, y, w, h }: CropRect): CropRect => ({
  ...toScreen(fit, x, y),
  w: w * fit.s,
  h: h * fit.s,
});

export const cornersOf = ({ x, y, w, h }: CropRect): (Point & { corner: Corner })[] => [
  { corner: 'tl', x, y },
  { corner: 'tr', x: x + w, y },
  { corner: 'bl', x, y: y + h },
  { corner: 'br', x: x + w, y: y + h },
];

/** Takes the nearest corner, or from inside the whole frame. `fit` shows the whole photo. */
export function cropDrag(
  touch: Point,
  fit: ViewFit,
  start: CropRect,
  ratio: number | null,
  onCrop: (crop: CropRect) => void,
): Drag | null {
  const { s, rect: whole } = fit;
  const frame = frameOf(fit, start);
  const distance = ({ x, y }: Point) => Math.hypot(x - touch.x, y - touch.y);
  const nearest = cornersOf(frame).reduce((best, one) => (distance(one) < distance(best) ? one : best));
  if (distance(nearest) < CORNER_REACH)
    return {
      move: (dx, dy) =>
        onCrop(dragCorner(start, nearest.corner, dx / s, dy / s, ratio, whole.w, whole.h, SMALLEST_CROP / s)),
    };
  const isInside =
    touch.x > frame.x && touch.x < frame.x + frame.w && touch.y > frame.y && touch.y < frame.y + frame.h;
  return isInside ? { move: (dx, dy) => onCrop(moveCrop(start, dx / s, dy / s, whole.w, whole.h)) } : null;
}

export function strokeDrag(
  touch: Point,
  fit: ViewFit,
  brush: { color: string; px: number },
  on: { grow(stroke: EditStroke): void; done(stroke: EditStroke): void },
): Drag {
  const points = [toImage(fit, touch.x, touch.y)];
  const stroke = () => ({ color: brush.color, width: brush.px / fit.s, points });
  on.grow(stroke());
  return {
    move(dx, dy) {
      const point = toImage(fit, touch.x + dx, touch.y + dy);
      const last = points.at(-1)!;
      if (Math.hypot(point.x - last.x, point.y - last.y) * fit.s < SHORTEST_STEP) return;
      points.push(point);
      on.grow(stroke());
    },
    end: () => on.done(stroke()),
  };
}

/** The box around a text, with `spare` of its size added to the height. */
export function boxOf({ text, size, x, y }: TextLayer, spare: number): CropRect {
  const w = measureTextWidth(text, size) + 0.4 * size;
  const h = (TEXT_BOX_H + spare) * size;
  return { x: x - w / 2, y: y - h / 2, w, h };
}

/** The topmost text under a touch. */
export function textAt(touch: Point, fit: ViewFit, texts: TextLayer[]): TextLayer | undefined {
  const { x, y } = toImage(fit, touch.x, touch.y);
  return [...texts].reverse().find((layer) => {
    const { w, h } = boxOf(layer, 0.3);
    return Math.abs(x - layer.x) <= w / 2 && Math.abs(y - layer.y) <= h / 2;
  });
}

export function textDrag(start: Point, { s }: ViewFit, on: { move(to: Point): void; tap(): void }): Drag {
  let moved = false;
  return {
    move(dx, dy) {
      moved ||= Math.hypot(dx, dy) > TAP_SLACK;
      if (moved) on.move({ x: start.x + dx / s, y: start.y + dy / s });
    },
    end(lifted) {
      if (lifted && !moved) on.tap();
    },
  };
}
