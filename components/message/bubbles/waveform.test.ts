/*
 * Checks the bar heights, the filling and the speed steps.
 */
import { expect, it } from 'vitest';
import { filledBars, nearestSpeed, nextSpeed, waveform } from './waveform';

it('gives each address its own bars, the same each time', () => {
  const bars = waveform('abc');
  expect(bars).toHaveLength(28);
  expect(bars[0]).toBeCloseTo(5.96, 2);
  expect(waveform('abc')).toEqual(bars);
  expect(waveform('abd')).not.toEqual(bars);
  for (const height of [...bars, ...waveform('')]) expect(height).toBeGreaterThanOrEqual(4);
});

// At 1 the sum would be 28 + 1 = 29, so the last row shows the cap.
it.each([
  [0, 1],
  [0.5, 15],
  [1, 28],
])('fills at %d of the way %d bars', (progress, bars) => expect(filledBars(progress)).toBe(bars));

it('begins at the speed on offer that is nearest to the setting', () => {
  // 1.25 lies 0.25 from both 1 and 1.5, and the slower one wins.
  expect([0.75, 1, 1.25, 1.5, 2].map(nearestSpeed)).toEqual([1, 1, 1, 1.5, 2]);
  expect([1, 1.5, 2].map(nextSpeed)).toEqual([1.5, 2, 1]);
});
