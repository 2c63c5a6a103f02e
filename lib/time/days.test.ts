/*
 * Checks the day helpers at one frozen moment in one fixed time zone, so that "today" and the
 * offset from UTC are known. The mocked preferences settle the day-month order and the 24-hour
 * clock for the expected texts. The tables hold only texts and numbers, since they are built
 * before `beforeAll` sets the zone; local dates are made inside the tests.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import {
  addDays,
  clockOf,
  combineDayAndClock,
  dayKey,
  dueIn,
  dueLabel,
  formatDateTime,
  formatDay,
  formatDayRange,
  lastNDays,
  monthGrid,
  parseClock,
  parseDayKey,
  shiftDays,
} from './days';

vi.mock('@/lib/settings/prefs', () => ({ getPrefs: () => ({ date_format: 'dmy', time_format: '24h' }) }));
vi.mock('@/platform/device', () => ({ uses24HourClock: () => true }));

// Ahead of UTC, on the evening before a day of 23 hours.
beforeAll(() => {
  vi.stubEnv('TZ', 'Europe/Berlin');
  // This is 23:30 in Berlin. Adding 24 hours would give 00:30 on 1 April and skip 31 March, so
  // code that counts in hours fails here.
  vi.useFakeTimers({ now: new Date('2024-03-30T22:30:00Z') });
});
afterAll(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

test('a moment belongs to its local day, a text to the date written in it', () => {
  // Half past eleven in UTC is already 00:30 on 1 January in Berlin. The next line goes the other
  // way: only the written date counts, so its 23:30Z does not move it to 5 March.
  expect(dayKey(new Date('2023-12-31T23:30:00Z'))).toBe('2024-01-01');
  expect(parseDayKey('2024-03-04T23:30:00Z')).toEqual(new Date(2024, 2, 4));
  // A day past the month's end rolls over and is not refused: 30 February becomes 1 March in a
  // leap year.
  expect(parseDayKey('2024-02-30')).toEqual(new Date(2024, 2, 1));
  for (const text of [null, '', '2024-3-4', 'soon']) expect(parseDayKey(text)).toBeNull();
});

test.each([
  ['2024-02-28', 1, '2024-02-29'],
  ['2024-01-01', -1, '2023-12-31'],
  ['2024-10-27', 1, '2024-10-28'],
  ['2024-04-01', -1, '2024-03-31'],
  [null, 1, '2024-03-31'],
])('%s and %i days is %s', (key, days, result) => expect(addDays(key, days)).toBe(result));

test('the last days end with today', () => {
  expect(lastNDays(3)).toEqual(['2024-03-28', '2024-03-29', '2024-03-30']);
  expect(lastNDays(0)).toEqual([]);
});

test.each([
  ['2024-05-01', '2024-05-01', '01/05'],
  ['2024-12-30', '2025-01-02', '30/12 – 02/01/2025'],
  ['2024-05-01', null, 'From 01/05'],
  [null, '2024-05-01', 'Until 01/05'],
  [null, null, 'No dates yet'],
])('%s to %s reads "%s"', (start, end, text) => expect(formatDayRange(start, end)).toBe(text));

test('what is no date shows as nothing', () => {
  for (const format of [formatDay, formatDateTime, clockOf])
    expect([format('soon'), format(null)]).toEqual(['', '']);
});

// In "123" the hour first takes two digits, but the single 3 left over can't be minutes, so it
// gives one back and reads 1:23.
test.each([
  ['9', 9, 0],
  ['14', 14, 0],
  [' 09:30 ', 9, 30],
  ['9.30', 9, 30],
  ['9h30', 9, 30],
  ['123', 1, 23],
  ['1415', 14, 15],
])('"%s" is a time', (text, h, m) => expect(parseClock(text)).toEqual({ h, m }));

test.each(['', '24:00', '9:60', '9:5', '9 30', '9:', '12345'])('"%s" is no time', (text) =>
  expect(parseClock(text)).toBeNull(),
);

test('a day and a typed time make a moment that reads back the same', () => {
  // Berlin is two hours ahead of UTC once the clocks have changed that night, so 09:30 is stored
  // as 07:30.
  const moment = combineDayAndClock('2024-03-31', '930');
  expect(moment).toBe('2024-03-31T07:30:00.000Z');
  expect([clockOf(moment), formatDateTime(moment)]).toEqual(['09:30', '31/03, 09:30']);
  expect(clockOf(combineDayAndClock('2024-03-31', 'late'))).toBe('12:00');
  expect(combineDayAndClock('soon', '9')).toBeNull();
});

test('due dates keep their time of day when the clocks change', () => {
  expect(dueIn(1)).toEqual(new Date(2024, 2, 31, 17));
  expect(shiftDays(new Date(2024, 2, 30, 9, 30), 1)).toEqual(new Date(2024, 2, 31, 9, 30));
  expect([-1, 0, 1].map((days) => dueLabel(dueIn(days)))).toEqual(['Yesterday', 'Today', 'Tomorrow']);
  // The patterns leave the weekday's wording open and pin only the date, which gets its year when
  // that is not the frozen one.
  expect(dueLabel(dueIn(2))).toMatch(/^\S+ 01\/04$/);
  expect(dueLabel(new Date(2025, 0, 6))).toMatch(/ 06\/01\/2025$/);
});

// February 2021 starts on a Monday and fills four weeks exactly. December 2024 starts on a Sunday:
// 6 blanks and 31 days make 37 cells, so six weeks.
test.each([
  ['2021-02-10', { weeks: 4, before: 0, days: 28 }],
  ['2024-12-31', { weeks: 6, before: 6, days: 31 }],
])('the page of %s', (key, page) => {
  const grid = monthGrid(parseDayKey(key)!);
  const cells = grid.flat();
  expect({
    weeks: grid.length,
    before: cells.findIndex(Boolean),
    days: cells.filter(Boolean).length,
  }).toEqual(page);
});
