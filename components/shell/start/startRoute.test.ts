/*
 * Checks the start redirects as a table: each row gives two flags, a path and the route expected,
 * or null for staying.
 */
import { expect, test } from 'vitest';
import { startRoute } from './startRoute';

test.each([
  // signed in, onboarded, where, goes to
  [true, true, '(auth)/login', '/(app)/'],
  [true, false, '(auth)/onboarding', '/(app)/'],
  [true, false, '(app)/chat/[id]', null],
  [true, true, '', null],
  [false, false, '', '/(auth)/onboarding'],
  [false, false, '(app)/settings', '/(auth)/onboarding'],
  [false, false, '(auth)/login', null],
  [false, true, '', '/(auth)/login'],
  [false, true, '+not-found', '/(auth)/login'],
  [false, true, '(auth)/onboarding', '/(auth)/login'],
  [false, true, '(auth)/signup', null],
  [false, false, 'legal', null],
] as const)('signed in %s, onboarded %s, at "%s": %s', (signedIn, onboarded, path, expected) => {
  // ''.split('/') would give [''], a list with one empty segment, so an empty path is turned into
  // [] by hand.
  expect(startRoute({ signedIn, onboarded, segments: path ? path.split('/') : [] })).toBe(expected);
});
