import { expect, test } from 'vitest';
import { busyWindows } from './busyWindows.ts';

const NOW = Date.parse('2030-03-25T12:00:00Z');
const calendar = (...events: string[]) =>
  ['BEGIN:VCALENDAR', ...events.map((event) => `BEGIN:VEVENT UID:a ${event} END:VEVENT`), 'END:VCALENDAR']
    .join(' ')
    .replaceAll(' ', '\r\n');
const starts = (...events: string[]) =>
  busyWindows(calendar(...events), 'Africa/Harare', NOW).map((window) => window.starts_at.slice(5, 16));

const weekly = 'DTSTART;TZID=Europe/Berlin:20200107T090000 DURATION:PT1H RRULE:FREQ=WEEKLY';

test.each([
  ['one that is on', ['DTSTART:20300325T113000Z DTEND:20300325T123000Z'], ['03-25T11:30']],
  ['one that is over', ['DTSTART:20300325T100000Z DURATION:PT1H'], []],
  ['one in three weeks', ['DTSTART:20300415T100000Z DURATION:PT1H'], []],
  ['a time without a zone', ['DTSTART:20300326T100000 DURATION:PT1H'], ['03-26T08:00']],
  ['free time', ['DTSTART:20300326T100000Z DURATION:PT1H TRANSP:TRANSPARENT'], []],
  ['a whole day', ['DTSTART;VALUE=DATE:20300326'], []],
  ['a series across the change of the clocks', [weekly], ['03-26T08:00', '04-02T07:00']],
  ['a date left out', [`${weekly} EXDATE;TZID=Europe/Berlin:20300326T090000`], ['04-02T07:00']],
  [
    'a date moved',
    [weekly, 'RECURRENCE-ID:20300326T080000Z DTSTART:20300327T150000Z DURATION:PT1H'],
    ['03-27T15:00', '04-02T07:00'],
  ],
])('%s', (_, events, expected) => expect(starts(...events)).toEqual(expected));

test('a page that is no calendar, and a rule without an end, are refused', () => {
  expect(() => busyWindows('<html>Sign in</html>', 'UTC')).toThrow('not a calendar');
  expect(() => starts('DTSTART:19700101T000000Z DURATION:PT1H RRULE:FREQ=SECONDLY')).toThrow('too large');
});
