/*
 * Checks the wording of due dates, sources and task titles, with a fixed "now" for the dates so
 * that the result does not depend on the day of the run.
 */
import { expect, test } from 'vitest';
import { dueWords, sourceLine, taskTitleOf } from './taskWords';

// `\D*6\D*` accepts any month name and order but no further digits, hence no year. 14 January at
// 00:30 is under seven full days away but seven calendar days on, so it needs a date: a weekday
// would read as today.
test.each([
  ['2030-01-06T23:59', /^Overdue · \D*6\D*$/, 'danger'],
  ['2030-01-07T09:00', /^Due today$/, 'warning'],
  ['2030-01-08T23:59', /^Due tomorrow$/, 'warning'],
  ['2030-01-10T23:59', /^Due Thursday$/, 'muted'],
  ['2030-01-14T00:30', /^Due \D*14\D*$/, 'muted'],
  ['2031-03-01T12:00', /2031/, 'muted'],
])('seen on a Monday afternoon, %s', (due, text, tone) => {
  expect(dueWords(due, new Date('2030-01-07T15:00'))).toEqual({ text: expect.stringMatching(text), tone });
});

test.each([
  ['group', 'Ben', 'Flat', null, 'From Ben in Flat'],
  ['channel', null, null, 'Hi', 'a group: “Hi”'],
  ['dm', 'Ben', null, 'Hi', 'Ben: “Hi”'],
  ['dm', null, null, '', 'From a chat'],
])('the source in a %s (%#)', (conversation_type, sender_name, conversation_name, snippet, line) => {
  expect(
    sourceLine({ conversation_id: 'c', conversation_type, sender_name, conversation_name, snippet }),
  ).toBe(line);
});

// In the last row 299 letters and a two-unit emoji make 301 units; the cut at 300 would keep half
// the emoji, so 299 remain.
test.each([
  [{ content: '{"lat":1}', media_type: 'location' }, 'Check a shared location'],
  [{ content: ' Sign\n this ', media_type: 'file' }, 'Sign this'],
  [{ content: ' ', media_type: 'file', media_name: 'lease.pdf' }, 'Look at lease.pdf'],
  [{ content: `${'x'.repeat(299)}😀` }, 'x'.repeat(299)],
])('the task of a message (%#)', (message, title) => expect(taskTitleOf(message)).toBe(title));
