/*
 * Checks which busy times are read from small calendars at a fixed moment, and that readAside
 * copes with a rule that would keep the parser busy for ages.
 */
import { expect, test } from 'vitest';
import { busyWindows } from './busyWindows.ts';
import { readAside } from './readAside.ts';

/**
 * The two weeks from here end on 8 April at noon, which leaves out the weekly date of 9 April.
 */
const NOW = Date.parse('2030-03-25T12:00:00Z');
/**
 * Every space becomes a line break, so a property in these tests can't contain one.
 */
const calendar = (...events: string[]) =>
  ['BEGIN:VCALENDAR', ...events.map((event) => `BEGIN:VEVENT UID:a ${event} END:VEVENT`), 'END:VCALENDAR']
    .join(' ')
    .replaceAll(' ', '\r\n');
/**
 * Cuts "2030-03-26T08:00:00.000Z" to "03-26T08:00". Harare is two hours ahead of UTC, so 10:00
 * without a zone is expected as 08:00.
 */
const starts = (...events: string[]) =>
  busyWindows(calendar(...events), 'Africa/Harare', NOW)?.map((window) => window.starts_at.slice(5, 16));

/**
 * Tuesdays at nine in Berlin, a zone this calendar doesn't describe. The clocks change on 31 March
 * 2030, so the start moves from 08:00 to 07:00 UTC.
 */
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

test('an entry of ten thousand years is cut to what can be stored', () => {
  // The limits are two weeks before NOW and four weeks after it.
  expect(busyWindows(calendar('DTSTART:19700101T000000Z DURATION:P520000W'), 'UTC', NOW)).toEqual([
    { starts_at: '2030-03-11T12:00:00.000Z', ends_at: '2030-04-22T12:00:00.000Z' },
  ]);
});

test('a rule without an end is refused while the server goes on, and the next calendars are read', async () => {
  // One date a second since 1970 means more than a billion steps before the first that counts.
  const endless = readAside(calendar('DTSTART:19700101T000000Z DURATION:PT1H RRULE:FREQ=SECONDLY'), 'UTC');
  // This timer can only fire while the thread is free, so it wins the race only if the parsing
  // doesn't block it.
  const meanwhile = new Promise((done) => setTimeout(done, 1000, 'served'));
  expect(await Promise.race([endless, meanwhile])).toBe('served');
  await expect(endless).rejects.toThrow('too large');
  await expect(readAside('<html>Sign in</html>', 'UTC')).rejects.toThrow('not a calendar');
  expect((await readAside(calendar(weekly), 'UTC')).length).toBeGreaterThan(1);
});
