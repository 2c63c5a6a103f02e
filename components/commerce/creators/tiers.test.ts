/*
 * Checks the first word of a subscription's status around its expiry, and how typed benefits are
 * split, trimmed and limited.
 */
import { afterAll, expect, test, vi } from 'vitest';
import { readBenefits, subStatus } from './tiers';

// The clock stands still, so `expires_at` and the check inside `subStatus` use the same now. The 0
// ms case needs that: an expiry equal to now already counts as ended.
vi.useFakeTimers();
afterAll(() => vi.useRealTimers());

test.each([
  [1000, null, 'Renews'],
  [1000, '2020-01-01', 'Ends'],
  [0, null, 'Ended'],
  [-1, '2020-01-01', 'Ended'],
])('with %i ms left and cancelled %s it reads %s', (left, cancelled_at, word) => {
  const expires_at = new Date(Date.now() + left).toISOString();
  expect(subStatus({ expires_at, cancelled_at }).split(' ')[0]).toBe(word);
});

test('blank lines don’t count towards the ten benefits', () => {
  // The letters a to k make eleven benefits with three blank lines among them. The blanks are
  // dropped before the cut to ten, so only 'k' is lost.
  expect(readBenefits([...' a b ', ...'cdefghijk'].join(' \n'))).toEqual([...'abcdefghij']);
});
