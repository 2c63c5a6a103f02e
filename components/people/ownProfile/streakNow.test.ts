/*
 * Pins the edges of the streak half an hour after midnight: yesterday still counts, two days back
 * gives zero, and so does a missing date.
 */
import { expect, test } from 'vitest';
import { streakNow } from './streakNow';

test.each([
  ['2026-03-01', 4, true],
  ['2026-03-02', 4, true],
  ['2026-02-28', 4, false],
  ['2026-02-27', 0, false],
  [null, 0, false],
])('on 1 March, a streak last kept on %s has %i days', (last_active_date, days, doneToday) => {
  const row = { current_days: 4, longest_days: 12, last_active_date };
  expect(streakNow(row, new Date(2026, 2, 1, 0, 30))).toEqual({ days, best: 12, doneToday });
});
