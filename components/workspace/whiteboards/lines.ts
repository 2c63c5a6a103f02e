import { BOARD_SIZE, type WhiteboardStrokeRow } from '@/queries/workspace/whiteboards';

export const BOARD_COLORS = ['#111827', '#EF4444', '#3B82F6', '#10B981', '#F59E0B', '#9333EA'] as const;
export const BOARD_WIDTHS = [3, 6, 12] as const;

const MOST_NUMBERS = 1800;
const LEAST_STEP = 4;
const MOST_IN_A_RUN = 100;

/** The side of the board in a window of this size. */
export const boardSide = (width: number, height: number) =>
  Math.max(200, Math.min(width - 24, height - 260, 720));

/** A distance from the board's corner on the screen, in the board's own units. */
export const toBoard = (distance: number, side: number) =>
  Math.min(BOARD_SIZE, Math.max(0, Math.round((distance * BOARD_SIZE) / side)));

/** The line with one more point, or itself when that is too near or the line is full. */
export function extended(path: number[], x: number, y: number): number[] {
  const step = Math.abs(x - path.at(-2)!) + Math.abs(y - path.at(-1)!);
  return step < LEAST_STEP || path.length >= MOST_NUMBERS ? path : [...path, x, y];
}

/** The line in the language of vector drawings. A single point gets a length, to show as a dot. */
export function outlineOf([x = 0, y = 0, ...rest]: number[]): string {
  return `M${x} ${y}L${rest.length ? rest.join(' ') : `${x + 0.1} ${y + 0.1}`}`;
}

const outlines = new WeakMap<number[], string>();

interface Run {
  key: string;
  color: string;
  width: number;
  outline: string;
  count: number;
}

/** Lines that follow each other with the same pen, joined: a full board is a few shapes, of which one grows. */
export function runsOf(strokes: readonly WhiteboardStrokeRow[]): Run[] {
  const runs: Run[] = [];
  for (const { id, path, width, color: given } of strokes) {
    const color = given ?? BOARD_COLORS[0];
    const outline = outlines.get(path) ?? outlineOf(path);
    outlines.set(path, outline);
    const last = runs.at(-1);
    if (last?.color === color && last.width === width && last.count < MOST_IN_A_RUN) {
      last.outline += outline;
      last.count++;
    } else runs.push({ key: id, color, width, outline, count: 1 });
  }
  return runs;
}
