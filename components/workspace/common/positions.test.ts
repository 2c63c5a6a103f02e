/*
 * Runs moveInOrder against an array that stands for the backend, then compares what is stored
 * afterwards.
 */
import { expect, test } from 'vitest';
import { type Direction, moveInOrder, nextPosition } from './positions';

const rowsAt = (positions: number[]) => positions.map((position, i) => ({ id: 'abc'[i]!, position }));

/**
 * Writes count from 1, so the default failingWrite of 0 refuses none of them.
 */
async function move(positions: number[], index: number, direction: Direction, failingWrite = 0) {
  const stored = [...positions];
  let writes = 0;
  const hasFailed = await moveInOrder(rowsAt(positions), index, direction, async (id, position) => {
    if (++writes === failingWrite) return { data: null, error: { message: 'refused' } };
    stored['abc'.indexOf(id)] = position;
    return { data: null, error: null };
  }).catch(() => true);
  return { stored, hasFailed: !!hasFailed };
}

// In the last case all rows are renumbered by place: b gets 0, a gets 1 and c gets 2, hence [1, 0,
// 2].
test.each<[string, number[], number, Direction, number[]]>([
  ['gaps stay', [0, 3, 7], 1, 1, [0, 7, 3]],
  ['the first goes no higher', [0, 3, 7], 0, -1, [0, 3, 7]],
  ['equal positions are parted', [4, 4, 5], 1, -1, [1, 0, 2]],
])('%s', async (_, before, index, direction, stored) => {
  expect(await move(before, index, direction)).toEqual({ stored, hasFailed: false });
});

// If write 2 fails, b already went from 3 to 0 and has to be put back.
test.each([1, 2])('nothing has moved when write %i fails', async (failing) => {
  expect(await move([0, 3, 7], 0, 1, failing)).toEqual({ stored: [0, 3, 7], hasFailed: true });
});

test('a new row comes after the last', () => {
  expect([nextPosition([]), nextPosition(rowsAt([0, 7, 3]))]).toEqual([0, 8]);
});
