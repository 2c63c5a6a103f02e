import { unwrap } from '@/lib/backend/result';

interface Placed {
  id: string;
  position: number;
}

type SetPosition = (
  id: string,
  position: number,
) => PromiseLike<{ data: unknown; error: { message: string } | null }>;

/** One place up or left, or one down or right. */
export type Direction = -1 | 1;

/** The highest that the backend takes. Rows may share it. */
const LAST_POSITION = 100_000_000;

/** The place after the last of these. */
export const nextPosition = (rows: readonly Placed[]) =>
  rows.reduce((next, { position }) => Math.max(next, Math.min(position + 1, LAST_POSITION)), 0);

/**
 * Lets a row of an ordered list change places with its neighbour. When a write fails the earlier ones are taken back,
 * and its error is thrown.
 */
export async function moveInOrder(
  rows: readonly Placed[],
  index: number,
  direction: Direction,
  set: SetPosition,
) {
  const [row, neighbour] = [rows[index], rows[index + direction]];
  if (!row || !neighbour) return;
  // Rows that were added at the same moment share a position, and exchanging it would never part them.
  const isDistinct = new Set(rows.map(({ position }) => position)).size === rows.length;
  const written: Placed[] = [];
  try {
    for (const [place, old] of rows.entries()) {
      const moved = old === row ? neighbour : old === neighbour ? row : old;
      const position = isDistinct ? old.position : place;
      if (position === moved.position) continue;
      await unwrap(set(moved.id, position));
      written.push(moved);
    }
  } catch (error) {
    for (const { id, position } of written) await set(id, position);
    throw error;
  }
}
