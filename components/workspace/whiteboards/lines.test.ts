/*
 * Checks the drawing helpers at their limits: how big the board gets, where points are clamped or
 * dropped, and which neighbouring lines share an outline.
 */
import { expect, test } from 'vitest';
import { boardSide, extended, runsOf, toBoard } from './lines';

// The first case is held by the width (360 - 24), the second by the floor of 200 as 360 - 260
// leaves only 100, and the third by the cap of 720.
test.each([
  [360, 800, 336],
  [800, 360, 200],
  [2000, 1200, 720],
])('a window of %i × %i has a board of %i', (width, height, side) =>
  expect(boardSide(width, height)).toBe(side),
);

test('a finger beyond the edge draws on the edge', () => {
  expect([-20, 168, 400].map((distance) => toBoard(distance, 336))).toEqual([0, 500, 1000]);
});

test('a line takes no point that is too near, and none after 900', () => {
  expect(extended([10, 10], 12, 11)).toEqual([10, 10]);
  expect(extended([10, 10], 12, 8)).toEqual([10, 10, 12, 8]);
  expect(extended(Array(1800).fill(0), 500, 500)).toHaveLength(1800);
});

test('lines are joined only where their order is kept', () => {
  const line = (color: string | null, path: number[]) => ({
    id: `${path}`,
    drawer_id: 'a',
    width: 6,
    color,
    path,
  });
  const strokes = [
    line(null, [1, 2]),
    line('#111827', [3, 4, 5, 6]),
    line('#EF4444', [7, 8, 9, 9]),
    line(null, [0, 0, 5, 5]),
  ];
  expect(runsOf(strokes).map(({ outline }) => outline)).toEqual([
    'M1 2L1.1 2.1M3 4L5 6',
    'M7 8L9 9',
    'M0 0L5 5',
  ]);
});
