/*
 * Pins the wording of a story's remaining life, the time left to a paused photo and a clip's
 * progress, with fixed times so that no test depends on the clock.
 */
import { expect, test } from 'vitest';
import { clipState, photoTimeLeft, remainingLife } from './storyTime';

test.each([
  [5 * 3600 + 59 * 60, 'expires in 5h'],
  [30 * 60, 'expires in 30m'],
  [59, 'expires in 1m'],
  [0, 'expired'],
])('%i seconds before its end a story says %s', (left, words) => {
  expect(remainingLife('2026-01-01T00:00:00Z', Date.parse('2026-01-02T00:00:00Z') - left * 1000)).toBe(words);
});

// At 0.99 the sum gives 50 ms, so the floor of 300 applies.
test('a paused photo gets the rest of its time, but never just a flash', () => {
  expect([0, 0.9, 0.99].map(photoTimeLeft)).toEqual([5000, 500, 300]);
});

// Without a clip end, the video's length serves as the end and `isOver` stays false.
test.each([
  [45, 120, 30, 60, { progress: 0.5, isOver: false }],
  [0, 120, 30, 60, { progress: 0, isOver: false }],
  [60.1, 120, 30, 60, { progress: 1, isOver: true }],
  [10, 10, 0, null, { progress: 1, isOver: false }],
  [0, 0, 0, null, null],
])('at %d s of %d, playing from %d to %s', (position, duration, start, end, state) => {
  expect(clipState({ position, duration }, start, end)).toEqual(state);
});
