/*
 * Checks the time-left wording and the funding percentage at their boundaries, such as one
 * millisecond short of a full day.
 */
import { afterAll, expect, test, vi } from 'vitest';
import { campaignEnded, campaignTimeLeft, DAY_MS, percentFunded } from './campaignFacts';

// Freezes the clock, so the end date built in a test and the later comparison use the same
// instant. With a running clock, the cases exactly on a boundary could tip over.
vi.useFakeTimers();
afterAll(() => vi.useRealTimers());

test.each([
  [0, 'Ended'],
  [1, '1 hour left'],
  [DAY_MS - 1, '23 hours left'],
  [2 * DAY_MS - 1, '1 day left'],
  [2 * DAY_MS, '2 days left'],
])('%i ms before its end: %s', (left, text) => {
  const campaign = { ends_at: new Date(Date.now() + left).toISOString() };
  expect([campaignTimeLeft(campaign), campaignEnded(campaign)]).toEqual([text, left === 0]);
});

test.each([
  [150, 100, 100],
  [1, 3, 33],
  [5, 0, 0],
])('%i of %i is %i percent', (raised_amount, goal_amount, percent) =>
  expect(percentFunded({ raised_amount, goal_amount })).toBe(percent),
);
