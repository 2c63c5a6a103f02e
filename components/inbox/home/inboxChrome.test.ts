/*
 * Checks the scroll arithmetic with plain numbers, without rendering anything: a bar 45 high and
 * stories 108 high.
 */
import { expect, test } from 'vitest';
import { barOffset, settleAt, slideBar } from '@/components/inbox/home/inboxChrome';

test('the bar leaves with the way down and comes back with any way up', () => {
  // From 30 to 200 the bar would be pushed out by 200 and stops at its height, 45. Back up to 190
  // leaves 35, and the next 40 upwards bring it to 0, not to -5.
  const way = [0, 20, 30, 200, 190, 150, 0];
  let hidden = 0;
  // `slice(1)` shifts the list by one, so `way[index]` is the depth before `depth`.
  const seen = way.slice(1).map((depth, index) => (hidden = slideBar(hidden, way[index]!, depth, 45)));
  expect(seen).toEqual([20, 30, 45, 35, 0, 0]);
});

test('the bar stands below the stories until they are gone', () => {
  expect([-10, 0, 60, 108, 300].map((y) => barOffset(y, 108, y > 108 ? 45 : 0))).toEqual([
    118, 108, 48, 0, -45,
  ]);
});

// Worked goals: 500 + 45 - 30 = 515 finishes hiding the bar, 500 - 10 = 490 brings it back, and
// 115 - 20 = 95 is raised to 108.
test.each([
  ['stories mostly in view', { y: 40, hidden: 0 }, 0],
  ['stories mostly gone', { y: 70, hidden: 0 }, 108],
  ['at the top of the chats', { y: 108, hidden: 0 }, null],
  ['the bar mostly gone', { y: 500, hidden: 30 }, 515],
  ['the bar mostly in view', { y: 500, hidden: 10 }, 490],
  ['near the top, not into the stories', { y: 115, hidden: 20 }, 108],
  ['the bar all gone', { y: 500, hidden: 45 }, null],
])('%s', (_, at, goal) => {
  expect(settleAt({ rail: 108, barHeight: 45, ...at })).toBe(goal);
});
