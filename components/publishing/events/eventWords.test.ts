/*
 * Checks the suggested start of a new event and the summary shown after inviting people.
 */
import { expect, test, vi } from 'vitest';
import { inviteSummary, nextFullHour } from './eventWords';

vi.mock('@/lib/settings/prefs', () => ({ getPrefs: () => ({}) }));

// Months count from zero, so 2 is March. The second case crosses into a new year.
test.each([
  [new Date(2026, 2, 9, 14, 1), '2026-03-09', '15:00'],
  [new Date(2026, 11, 31, 23, 30), '2027-01-01', '00:00'],
])('after %s a new event begins on %s at %s', (now, day, time) => {
  expect(nextFullHour(now)).toEqual({ day, time });
});

// "already" is never mentioned, and alone gives an empty text.
test.each([
  [['invited', 'invited', 'not_accepted'], "Invited 2 people. 1 doesn't take event invites from you."],
  [['invited', 'already'], 'Invited 1 person.'],
  [['not_accepted', 'not_accepted'], "2 don't take event invites from you."],
  [['already'], ''],
])('%j is summed up', (results, summary) => {
  expect(inviteSummary(results.map((result) => ({ result })))).toBe(summary);
});
