/*
 * Checks which typed times are accepted and how the first occurrence of each frequency is worded.
 */
import { expect, test } from 'vitest';
import { WEEKDAYS_RRULE } from '@/queries/interactive/reminders';
import { firstTime, previewOf } from './recurring';

// Minutes need two digits, hours end at 23, and nothing may follow the minutes.
test.each(['24:00', '9:5', '09:60', '9', '09:00 am'])('%s is no time', (time) =>
  expect(firstTime('FREQ=DAILY', time)).toBeNull(),
);

// At 08:59:20 nine o'clock is 40 seconds away and still counts for today; at 08:59:40, with 20
// seconds left, it moves to tomorrow. The weekday case starts on a Friday after nine and so skips
// to Monday.
test.each([
  ['FREQ=DAILY', '2030-01-08T08:59:20', /^First one Today at [^·]*$/],
  ['FREQ=DAILY', '2030-01-08T08:59:40', /^First one Tomorrow at /],
  ['FREQ=WEEKLY', '2030-01-08T08:00', /Today at .* · Every Tuesday$/],
  [WEEKDAYS_RRULE, '2030-01-11T10:00', /^First one Mon/],
  ['FREQ=MONTHLY', '2030-01-31T10:00', / · On day 1 of each month$/],
])('%s at nine, chosen at %s', (rule, moment, preview) => {
  // A moment written without a zone is read as local time, like the nine o'clock it is compared
  // with.
  const now = new Date(moment);
  expect(previewOf(rule, firstTime(rule, ' 9:00', now)!, now)).toMatch(preview);
});
