/*
 * Checks the text of built events line by line: the end date of all-day and timed events, the
 * escaping of titles, and the folding of long lines at its exact limit.
 */
import { expect, test } from 'vitest';
import { buildIcs } from './buildIcs';

const lines = (text: string) => text.split('\r\n');

test('an all-day event ends on the following day, also over the new year', () => {
  // Month 11 is December, so adding one day has to roll over both the month and the year.
  const text = lines(buildIcs({ title: 'a;b,c\nd\\e', start: new Date(2024, 11, 31), allDay: true }));
  expect(text).toContain('DTSTART;VALUE=DATE:20241231');
  expect(text).toContain('DTEND;VALUE=DATE:20250101');
  expect(text).toContain('SUMMARY:a\\;b\\,c\\nd\\\\e');
  expect(text.at(-1)).toBe('');
});

test('a timed event is written in UTC and lasts an hour', () => {
  const text = lines(buildIcs({ title: 'Tea', start: new Date('2024-05-16T15:00:00Z'), allDay: false }));
  expect(text).toContain('DTSTART:20240516T150000Z');
  expect(text).toContain('DTEND:20240516T160000Z');
});

test('long lines are folded without cutting a character in half', () => {
  const summary = (length: number) =>
    buildIcs({ title: 'x'.repeat(length - 'SUMMARY:'.length), start: new Date(), allDay: true });
  expect(summary(74)).toContain(`${'x'.repeat(66)}\r\nEND`);
  expect(summary(75)).toContain(`${'x'.repeat(65)}\r\n xx\r\nEND`);
  // "SUMMARY:" and 64 letters fill 72 units, so a plain cut at 73 would fall between the two
  // halves of the first emoji.
  const emoji = buildIcs({ title: `${'x'.repeat(64)}😀😀`, start: new Date(), allDay: true });
  expect(emoji.replaceAll('\r\n ', '')).toContain('😀😀');
  for (const line of lines(emoji)) expect(line.isWellFormed()).toBe(true);
});
