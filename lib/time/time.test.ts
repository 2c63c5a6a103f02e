/*
 * Checks how moments are worded in lists, dividers and clocks, with the current time frozen at a
 * Friday morning, 08:00 local. The mocked modules hand out shared objects that tests change to
 * switch the date order, the clock or the phone's own setting. Before each test the preferences go
 * back to the 24-hour clock and day-month order.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { languageName } from '@/lib/settings/languages';
import {
  formatCalendarDate,
  formatClock,
  formatDateDivider,
  formatInboxTime,
  formatListTime,
  isNewDay,
} from '@/lib/time/time';

/**
 * `getPrefs` returns this same object on each call, so a test changes the preference by assigning
 * to a field.
 */
const prefs = vi.hoisted(() => ({ time_format: '24h', date_format: 'dmy' }));
vi.mock('@/lib/settings/prefs', () => ({ getPrefs: () => prefs }));
const phone = vi.hoisted(() => ({ is24Hours: null as boolean | null }));
vi.mock('@/platform/device', () => ({ uses24HourClock: () => phone.is24Hours }));

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
/** A Friday, in the phone's own time zone. */
const NOW = new Date(2026, 2, 13, 8, 0);
const ago = (time: number) => new Date(NOW.getTime() - time).toISOString();
/**
 * Months count from 1 here, and the hour is local, so the expected days hold in whatever zone the
 * tests run.
 */
const at = (month: number, day: number, hour = 12, year = 2026) =>
  new Date(year, month - 1, day, hour).toISOString();

beforeEach(() => {
  // Frozen time lets the exact borders hold: 6 hours less one millisecond must still read "5 hr
  // ago".
  vi.useFakeTimers({ now: NOW });
  Object.assign(prefs, { time_format: '24h', date_format: 'dmy' });
});
afterEach(() => void vi.useRealTimers());

// A negative age lies in the future and reads "Just now". Nine hours ago was 23:00 the evening
// before, yet it shows a clock time, because this list counts full 24 hours before it says
// "Yesterday".
test.each([
  [-5 * MINUTE, 'Just now'],
  [59_000, 'Just now'],
  [MINUTE, '1 min ago'],
  [59 * MINUTE, '59 min ago'],
  [HOUR, '1 hr ago'],
  [6 * HOUR - 1, '5 hr ago'],
  [6 * HOUR, '02:00'],
  [9 * HOUR, '23:00'],
  [24 * HOUR, 'Yesterday'],
  [47 * HOUR, 'Yesterday'],
  [72 * HOUR, 'Tue'],
  [8 * 24 * HOUR, '05/03'],
])('%d ms ago reads "%s" in lists', (time, text) => expect(formatInboxTime(ago(time))).toBe(text));

test('no time gives no text', () => expect(formatInboxTime(null)).toBe(''));

// Here calendar days count: 23:00 last night is already "Thu". Midnight on Saturday the 7th, six
// days back, is the earliest weekday, and an hour before it the date takes over.
test.each([
  [at(3, 13, 0), '00:00'],
  [at(3, 12, 23), 'Thu'],
  [at(3, 7, 0), 'Sat'],
  [at(3, 6, 23), '06/03'],
  [at(12, 30, 12, 2025), '30/12/2025'],
  ['no time', ''],
  [null, ''],
])('a chat of %s says "%s"', (iso, text) => expect(formatListTime(iso)).toBe(text));

test.each([
  [at(3, 13, 1), 'Today'],
  [at(3, 12, 23), 'Yesterday'],
  [at(3, 11, 23), 'Wednesday'],
  [at(3, 5, 7), '05/03'],
  [at(12, 30, 12, 2025), '30/12/2025'],
])('the divider above %s reads "%s"', (iso, text) => expect(formatDateDivider(iso)).toBe(text));

test.each([
  ['mdy', '03/09/2026', '03/09'],
  ['dmy', '09/03/2026', '09/03'],
  ['ymd', '2026-03-09', '03-09'],
  ['auto', 'Mar 9, 2026', 'Mar 9'],
])('dates in the order %s', (order, withYear, without) => {
  prefs.date_format = order;
  expect(formatCalendarDate(new Date(2026, 2, 9))).toBe(withYear);
  expect(formatCalendarDate(new Date(2026, 2, 9), false)).toBe(without);
});

// The hour after midnight is the edge case: it must read 00:05 or 12:05 AM, not 24:05.
test.each([
  ['24h', 21, '21:05'],
  ['12h', 21, '09:05 PM'],
  ['24h', 0, '00:05'],
  ['12h', 0, '12:05 AM'],
])('the %s clock at %d o’clock', (format, hour, text) => {
  prefs.time_format = format;
  // The engine puts a narrow blank before AM and PM.
  expect(formatClock(new Date(2026, 2, 9, hour, 5)).replace(/\s/, ' ')).toBe(text);
});

test.each([
  [null, '09:05 PM'],
  [false, '09:05 PM'],
  [true, '21:05'],
])('without a choice of their own, people see the phone’s clock (24 hours: %s)', (is24Hours, text) => {
  prefs.time_format = 'auto';
  phone.is24Hours = is24Hours;
  expect(formatClock(new Date(2026, 2, 9, 21, 5)).replace(/\s/, ' ')).toBe(text);
});

test('a new day begins at midnight of the phone, not after 24 hours', () => {
  // Only two hours apart, but midnight lies between; the next pair is 22 hours apart within one
  // day.
  expect(isNewDay(at(3, 12, 23), at(3, 13, 1))).toBe(true);
  expect(isNewDay(at(3, 13, 1), at(3, 13, 23))).toBe(false);
  expect(isNewDay(null, at(3, 13))).toBe(true);
});

// Case, region and either separator are ignored, and a code without a name here falls back to
// English.
test.each([
  ['PT-BR', 'Portuguese'],
  ['zh_CN', 'Chinese'],
  ['it', 'English'],
  [undefined, 'English'],
])('the language %s is called %s', (code, name) => expect(languageName(code)).toBe(name));
