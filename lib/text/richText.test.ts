/*
 * Runs the parser on short messages and compares the resulting runs, written as strings by one
 * helper. The tables go from marks, links and names to hashtags and timestamps, which need their
 * option, and then to dates read against a fixed moment. The last test measures how processor time
 * grows with length.
 */
import { describe, expect, test } from 'vitest';
import { parseRichText, type RichTextOptions } from './richText';

/**
 * Months count from 0, so 4 is May. Local time is used here and in the helper, so the results do
 * not hang on the machine's zone.
 */
const base = new Date(2024, 4, 15, 14, 0);

/** Tokens in short: "bold:hi"; a date as "date:tomorrow at 5pm=16 17:00". */
function short(text: string, options?: RichTextOptions): string[] {
  return parseRichText(text, options).map((token) => {
    if (token.type === 'timestamp') return `timestamp:${token.value}=${token.seconds}`;
    if (token.type !== 'date') return `${token.type}:${token.value}`;
    const at = new Date(token.at);
    const day = `${at.getFullYear()}-${at.getMonth() + 1}-${at.getDate()}`;
    // Minutes are not padded, so five o'clock in the afternoon shows as "17:0".
    return `date:${token.value}=${day}${token.allDay ? '' : ` ${at.getHours()}:${at.getMinutes()}`}`;
  });
}

describe('marks, links and names', () => {
  test.each([
    ['', []],
    ['hello', ['text:hello']],
    ['(see https://a.bc/d).', ['text:(see ', 'link:https://a.bc/d', 'text:).']],
    ['HTTPS://a.bc', ['text:HTTPS://a.bc']],
    ['seehttp://a.bc', ['text:see', 'link:http://a.bc']],
    ['**hi**', ['bold:hi']],
    ['****', ['bold:']],
    ['a**b', ['text:a**b']],
    ['``', ['code:']],
    ['__a__ and _hi_,', ['underline:a', 'text: and ', 'italic:hi', 'text:,']],
    ['_hi_there snake_case_name x _y_z', ['text:_hi_there snake_case_name x _y_z']],
    ['oh ~no~', ['text:oh ', 'strike:no']],
    ['~~', ['text:~~']],
    ['x@y', ['text:x@y']],
    ['hi @bob.', ['text:hi ', 'mention:@bob.']],
    [`@${'a'.repeat(35)}`, [`mention:@${'a'.repeat(30)}`, 'text:aaaaa']],
    ['#tag', ['text:#tag']],
  ])('%s', (text, tokens) => expect(short(text)).toEqual(tokens));
});

test.each([
  ['#123', ['text:#123']],
  ['#1a (#tag)', ['hashtag:#1a', 'text: (', 'hashtag:#tag', 'text:)']],
  ['a#tag x/#tag', ['text:a#tag x/#tag']],
  [`#${'b'.repeat(70)}`, [`hashtag:#${'b'.repeat(64)}`, 'text:bbbbbb']],
])('hashtags: %s', (text, tokens) => expect(short(text, { hashtags: true })).toEqual(tokens));

// With timestamps on, "at 17:00" is no date: 17:00 is read as 17 minutes, 1020 seconds. "10:30am"
// is no timestamp because a letter follows, so it falls to the dates, and as 10:30 has passed it
// lands on 16 May.
test.each([
  ['1:05:30', ['timestamp:1:05:30=3930']],
  ['90:00', ['timestamp:90:00=5400']],
  ['1:60:00', ['text:1:60:00']],
  ['at 17:00', ['text:at ', 'timestamp:17:00=1020']],
  ['10:30am', ['date:10:30am=2024-5-16 10:30']],
])('timestamps: %s', (text, tokens) =>
  expect(short(text, { timestamps: true, dateBase: base })).toEqual(tokens),
);

describe('dates on a Wednesday, 15 May 2024, 14:00', () => {
  test.each([
    ['tomorrow at 5pm', '2024-5-16 17:0'],
    ['Friday 10am', '2024-5-17 10:0'],
    ['Wednesday 9am', '2024-5-15 9:0'],
    ['next Wednesday 9am', '2024-5-22 9:0'],
    ['tonight 8:30', '2024-5-15 20:30'],
    ['15 May', '2024-5-15'],
    ['3 Jan', '2025-1-3'],
    ['May 5', '2025-5-5'],
    ['5 MAY', '2025-5-5'],
    ['3 mar', '2025-3-3'],
    ['2024-06-01 09:15', '2024-6-1 9:15'],
    ['5pm', '2024-5-15 17:0'],
    ['1pm', '2024-5-16 13:0'],
    ['2pm', '2024-5-16 14:0'],
    ['at 17:00', '2024-5-15 17:0'],
    ['Jan 5, 2025, 5pm', '2025-1-5 17:0'],
    ['5pm on Monday', '2024-5-20 17:0'],
  ])('%s', (text, at) => expect(short(text, { dateBase: base })).toEqual([`date:${text}=${at}`]));

  // The whole text must come back as one run, so no later start may match either: "3pm" inside
  // "13pm" is skipped because a digit stands before it.
  test.each([
    'tonight at 8',
    'tomorrow',
    '5 may',
    '5 sepember',
    'may 5',
    '31 Apr',
    '29 Feb',
    '2024-02-30',
    'noon',
    '17:00',
    '13pm',
    '0am',
    '24:00',
    '5:3pm',
  ])('%s is no date', (text) => expect(short(text, { dateBase: base })).toEqual([`text:${text}`]));

  // Noon has passed at 14:00, so "at noon" lands on the next day. The comma stays outside the
  // date.
  test('a phrase inside a sentence', () => {
    expect(short('lunch at noon, ok?', { dateBase: base })).toEqual([
      'text:lunch ',
      'date:at noon=2024-5-16 12:0',
      'text:, ok?',
    ]);
    // A month in small letters is no day here, so the date ends after "5pm".
    expect(short('5pm on jan 5', { dateBase: base })[0]).toBe('date:5pm=2024-5-15 17:0');
  });
});

test('hostile texts take time that grows with their length only', () => {
  const options = { hashtags: true, timestamps: true, dateBase: base };
  /** In processor time, the quickest of some runs: others may be using the machine. */
  const time = (text: string) =>
    Math.min(
      ...[1, 2, 3].map(() => {
        // Usage comes in microseconds; dividing by 1000 gives milliseconds.
        const before = process.threadCpuUsage();
        parseRichText(text, options);
        return process.threadCpuUsage(before).user / 1000;
      }),
    );
  for (const piece of ['**a ', ' ~a', ' _a', '`', 'http://).', ' 1 ', 'at  ', ' @', '#', ' Jan ', '. , ']) {
    // The factor 30 lies between the 8 of linear growth and the 64 of quadratic growth, and the 50
    // ms absorb noise when the short run takes almost no time.
    const short = time(piece.repeat(5_000));
    // Eight times the text takes some eight times as long; with a look back from each mark it would be 64 times.
    expect(time(piece.repeat(40_000)), JSON.stringify(piece)).toBeLessThan(short * 30 + 50);
  }
});
