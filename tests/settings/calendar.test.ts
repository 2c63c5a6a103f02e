/*
 * Serves calendar feeds from a local web server, has the `calendar-sync` function read them, and
 * checks the stored busy times and the status that others see. `sync` puts a feed into `host`,
 * which the server reads on each request, and then calls the function as anna. Dates are counted
 * in days from today's UTC midnight, so the cases don't age.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, expect, test, vi } from 'vitest';
import type * as Fetching from '../../supabase/functions/_shared/publicFetch.ts';
import { startBackend } from '../support/backend.ts';

// From a saved link to the busy times, with feeds shaped as calendar services write them.

vi.mock('../../supabase/functions/_shared/publicFetch.ts', async (original) => {
  const real = await original<typeof Fetching>();
  const publicFetch: typeof real.publicFetch = (address, options) =>
    real.publicFetch(address, { ...options, isAllowed: () => true });
  return { ...real, publicFetch };
});

const host = { feed: '', status: 200 };
const server = createServer((request, reply) => {
  // The saved link only redirects, so each sync has to follow it to reach the feed.
  if (request.url === '/private/basic.ics') reply.writeHead(302, { location: '/feed' }).end();
  else reply.writeHead(host.status, { 'content-type': 'text/calendar; charset=utf-8' }).end(host.feed);
}).listen(0, '127.0.0.1');
await once(server, 'listening');

const backend = await startBackend();
afterAll(() => Promise.all([backend.stop(), server.close()]));
const { anna, ben, sql } = backend;

const ics_url = `http://127.0.0.1:${(server.address() as AddressInfo).port}/private/basic.ics`;
await anna.client.from('calendar_subscriptions').insert({ user_id: anna.id, ics_url }).throwOnError();
await sql(
  `update users set calendar_sync_enabled = true, auto_status_based_on_calendar = true, timezone = 'Africa/Harare'
  where id = $1`,
  [anna.id],
);

const DAY_MS = 86_400_000;
const today = Math.floor(Date.now() / DAY_MS) * DAY_MS;
/**
 * Turns 2024-05-01T09:30:00.000Z into 20240501T093000Z, the form that iCalendar uses for UTC.
 */
const stamp = (moment: number) => new Date(moment).toISOString().replace(/[-:]|\.\d+/g, '');
const day = (ahead: number) => stamp(today + ahead * DAY_MS).slice(0, 8);

/**
 * The title has an escaped comma, letters outside ASCII and a folded line, whose second half must
 * begin with a space. The alarm is a block nested in the event and must not be taken for the
 * event's own end.
 */
const entry = (uid: string, ...lines: string[]) => [
  'BEGIN:VEVENT',
  `UID:${uid}`,
  'DTSTAMP:20240101T000000Z',
  'SUMMARY;LANGUAGE=en-GB:Planning\\, with a title so long that its line has to be folded in',
  ' to two – café',
  ...lines,
  ...['BEGIN:VALARM', 'ACTION:DISPLAY', 'TRIGGER:-PT15M', 'END:VALARM', 'END:VEVENT'],
];
const hour = (start: string) => [`DTSTART${start}`, 'DURATION:PT1H'];
/**
 * This name is not in the usual zone database, so the offset has to come from the block: 10:00
 * less 5:30 is 04:30 UTC.
 */
const INDIA = [
  ...['BEGIN:VTIMEZONE', 'TZID:India Standard Time', 'BEGIN:STANDARD', 'DTSTART:16010101T000000'],
  ...['TZOFFSETFROM:+0530', 'TZOFFSETTO:+0530', 'END:STANDARD', 'END:VTIMEZONE'],
];

async function sync(...parts: string[][]) {
  const lines = [
    '\uFEFFBEGIN:VCALENDAR',
    'VERSION:2.0',
    'METHOD:PUBLISH',
    ...parts.flat(),
    'END:VCALENDAR',
    '',
  ];
  host.feed = lines.join('\r\n');
  // Reads are limited to a few in five minutes, and the cases here need more than that.
  await sql('delete from calendar_reads');
  return (await anna.client.functions.invoke('calendar-sync', { body: { action: 'sync' } })).data;
}

/** Each busy time as "days ahead, clock in UTC". */
const busyTimes = async () =>
  (await anna.client.from('busy_windows').select('starts_at').order('starts_at').throwOnError()).data.map(
    ({ starts_at }) => `${Math.floor((Date.parse(starts_at) - today) / DAY_MS)} ${starts_at.slice(11, 16)}`,
  );

/**
 * 18:00 in Tokyo is 09:00 UTC on the same day, all year round.
 */
const tokyo = (ahead: number) => `;TZID=Asia/Tokyo:${day(ahead)}T180000`;
const daily = (...more: string[]) => entry('d', ...hour(tokyo(2)), 'RRULE:FREQ=DAILY;COUNT=3', ...more);

// Times without a zone are read in anna's own, so 10:00 in Harare becomes 08:00 UTC. The ten-year
// series starts 520 weeks before day 3 and so falls on days 3 and 10, the only dates near enough
// to be stored. In the moved case, the daily series covers days 2, 3 and 4; day 2 is called off
// and day 3 goes to day 6, which leaves 4 and 6.
test.each<[string, string[][], string[]]>([
  [
    'a zone that the feed describes',
    [INDIA, entry('a', ...hour(`;TZID=India Standard Time:${day(2)}T100000`))],
    ['2 04:30'],
  ],
  ['a zone that it only names', [entry('a', ...hour(tokyo(2)))], ['2 09:00']],
  ['no zone', [entry('a', ...hour(`:${day(2)}T100000`))], ['2 08:00']],
  [
    'an end in another zone',
    [entry('a', `DTSTART${tokyo(2)}`, `DTEND;TZID=Africa/Harare:${day(2)}T120000`)],
    ['2 09:00'],
  ],
  [
    'a series of ten years',
    [entry('a', ...hour(tokyo(3 - 7 * 520)), 'RRULE:FREQ=WEEKLY;WKST=SU')],
    ['3 09:00', '10 09:00'],
  ],
  [
    'a series up to its last date',
    [entry('a', ...hour(tokyo(2)), `RRULE:FREQ=DAILY;UNTIL=${day(3)}T090000Z`)],
    ['2 09:00', '3 09:00'],
  ],
  ['a date left out, in UTC', [daily(`EXDATE:${day(3)}T090000Z`)], ['2 09:00', '4 09:00']],
  ['a date left out, by its day', [daily(`EXDATE;VALUE=DATE:${day(3)}`)], ['2 09:00', '4 09:00']],
  ['a date added', [entry('a', ...hour(tokyo(2)), `RDATE${tokyo(5)}`)], ['2 09:00', '5 09:00']],
  [
    'a date called off and one moved',
    [
      daily(),
      entry('d', `RECURRENCE-ID${tokyo(2)}`, ...hour(tokyo(2)), 'STATUS:CANCELLED'),
      entry('d', `RECURRENCE-ID${tokyo(3)}`, ...hour(tokyo(6))),
    ],
    ['4 09:00', '6 09:00'],
  ],
  [
    'whole days, free time and what is cancelled',
    [
      entry('a', `DTSTART;VALUE=DATE:${day(2)}`, `DTEND;VALUE=DATE:${day(3)}`, 'RRULE:FREQ=YEARLY'),
      entry('b', ...hour(tokyo(2)), 'TRANSP:TRANSPARENT'),
      entry('c', ...hour(tokyo(2)), 'STATUS:CANCELLED'),
    ],
    [],
  ],
  [
    'one broken entry among good ones',
    [entry('a', ...hour(':2024')), entry('b', ...hour(tokyo(2)))],
    ['2 09:00'],
  ],
])('%s', async (_, parts, expected) => {
  expect(await sync(...parts)).toMatchObject({ ok: true });
  expect(await busyTimes()).toEqual(expected);
});

test('others see a meeting that is on, also while the calendar’s server fails', async () => {
  const status = async () =>
    (await ben.client.rpc('person_marks', { p_ids: [anna.id] }).single()).data?.live_status;
  await sync(entry('now', ...hour(`:${stamp(Date.now() - 60_000)}`)));
  expect(await status()).toMatchObject({ status: 'in_meeting' });
  // A failed read must leave the stored times in place. Only the later read that succeeds with an
  // empty calendar clears them and ends the meeting.
  host.status = 503;
  expect(await sync()).toMatchObject({ ok: false, error: 'The calendar’s server answered with 503.' });
  expect(await status()).toMatchObject({ status: 'in_meeting' });
  host.status = 200;
  await sync();
  expect(await status()).toMatchObject({ status: 'available' });
});
