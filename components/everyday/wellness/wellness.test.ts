/*
 * Checks the date and number rules of the wellness helpers: local days, streaks, rounding, nights
 * and breathing phases. The cases are tables of input and expected result, run without a screen or
 * stored data. Tests that depend on local time set `TZ` first, and the hook below restores it
 * after each one.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { addDays, dayKey } from '@/lib/time/days';
import { breathAt, PATTERNS } from './breathing';
import { nightOf } from './night';
import { chartCaption, formatGoalValue, streakFor, totalsByDay } from './totals';

afterEach(() => vi.unstubAllEnvs());

const NOTHING = { moods: [], sleep: [], water: [], exercise: [], meditation: [] };

// The times sit around local midnight. 04:59Z is still 23:59 on the 9th in Lima, while 11:01Z is
// already 00:01 on the 11th in Auckland.
test.each([
  ['Pacific/Auckland', { '2027-01-10': [2, 3.5], '2027-01-11': [1, 1] }],
  ['America/Lima', { '2027-01-09': [1, 5], '2027-01-10': [2, 1.5] }],
])('check-ins fall on the days of %s', (zone, days) => {
  vi.stubEnv('TZ', zone);
  const moods = [
    { mood: 'great', logged_at: '2027-01-10T04:59:00Z', note: null },
    { mood: 'low', logged_at: '2027-01-10T10:59:00Z', note: null },
    { mood: 'awful', logged_at: '2027-01-10T11:01:00Z', note: null },
  ];
  const totals = [...totalsByDay({ ...NOTHING, moods })].map(([day, { moodCount, moodAvg }]) => [
    day,
    [moodCount, moodAvg],
  ]);
  expect(Object.fromEntries(totals)).toEqual(days);
});

// The first amount is today's. With 1500 today and 2000 yesterday the streak is 1, because today
// is still open.
test.each([
  [[2000, 2000, 0, 2000], 2],
  [[1500, 2000], 1],
  [[0, 0, 2000], 0],
  [[], 0],
])('water of %j, from today backwards, is a streak of %i', (amounts, streak) => {
  const water = amounts.map((ml, back) => ({ ml, intake_date: addDays(dayKey(), -back) }));
  expect(streakFor({ kind: 'water', target: 2000 }, totalsByDay({ ...NOTHING, water }))).toBe(streak);
});

test.each([
  ['water', 999, '999 ml'],
  ['water', 1000, '1 L'],
  ['water', 1250, '1.3 L'],
  ['sleep', 7.46, '7.5 h'],
  ['mood', 2, '2×'],
] as const)('%s of %d reads %s', (kind, value, text) => expect(formatGoalValue(kind, value)).toBe(text));

test('the chart’s caption counts only days with a value', () => {
  // The mean of 4 and 5 is 4.5, which rounds up to the score of Great; the `null` isn't counted as
  // a day.
  expect(chartCaption('mood', [4, null, 5])).toBe('Mostly great on the 2 days you checked in.');
  expect(chartCaption('water', [null, 1500], 2000)).toBe('Average 1.5 L on 1 day · goal 2 L (dashed line).');
});

// Equal times mean a full day, 1440 minutes. Clocks in Berlin go forward on 2027-03-28, so 23:00
// to 07:00 lasts 420 minutes instead of 480.
test.each([
  ['2027-01-10', '2330', '7', 450],
  ['2027-01-10', '01:00', '07:00', 360],
  ['2027-01-10', '07:00', '07:00', 1440],
  ['2027-03-28', '23:00', '07:00', 420],
  ['2027-01-10', '25:00', '07:00', undefined],
])('the night to %s from %s to %s', (day, bed, wake, minutes) => {
  vi.stubEnv('TZ', 'Europe/Berlin');
  expect(nightOf(day, bed, wake)?.duration_min).toBe(minutes);
});

// One 4-7-8 cycle takes 19 seconds, so second 20 is 1 second into the next: 3 left to breathe in,
// and step 3 after three finished phases.
test.each([
  ['478', 20, 'Breathe in', 3, 3],
  ['box', 12.5, 'Hold', 4, 3],
  ['calm', 4, 'Breathe out', 6, 1],
])('%s after %d seconds', (key, elapsed, label, countdown, step) => {
  expect(breathAt(PATTERNS.find((pattern) => pattern.key === key)!, elapsed)).toMatchObject({
    phase: { label },
    countdown,
    step,
  });
});
