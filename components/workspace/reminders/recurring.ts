/*
 * Turns a recurrence rule and a typed time into a first moment and into the texts shown for them.
 * The time is checked here, while the date arithmetic is left to firstFireAt.
 */
import { formatScheduledFor } from '@/lib/time/schedule';
import { firstFireAt, WEEKDAYS_RRULE } from '@/queries/interactive/reminders';

export const FREQUENCIES = [
  { value: 'FREQ=DAILY', label: 'Daily' },
  { value: 'FREQ=WEEKLY', label: 'Weekly' },
  { value: WEEKDAYS_RRULE, label: 'Weekdays' },
  { value: 'FREQ=MONTHLY', label: 'Monthly' },
];

/**
 * Looks for parts of the rule, so rules with further parts get a label too. One that matches
 * nothing is shown as it stands.
 */
export function frequencyLabel(rule: string): string {
  // Comes before the frequencies, because a rule with these days can also contain FREQ=WEEKLY and
  // would then read as Weekly.
  if (rule.includes('BYDAY=MO,TU,WE,TH,FR')) return 'Weekdays';
  return (
    ['Daily', 'Weekly', 'Monthly', 'Yearly'].find((word) =>
      rule.toUpperCase().includes(`FREQ=${word.toUpperCase()}`),
    ) ?? rule
  );
}

/** When a new recurring reminder would come first; `null` unless the time is typed as HH:MM. */
export function firstTime(rule: string, time: string, now = new Date()): Date | null {
  // Spaces around the time are dropped and the hour may have one digit: " 9:00" gives 9 and 0.
  // Without a match `parts` is null, and that null is returned.
  const parts = /^([01]?\d|2[0-3]):([0-5]\d)$/.exec(time.trim());
  return parts && firstFireAt(rule, Number(parts[1]), Number(parts[2]), now);
}

export function previewOf(rule: string, first: Date, now = new Date()): string {
  // Keyed by the exact rule, unlike the labels above. Weekday and day of the month are read from
  // `first`, so they fit the date that the same sentence names. Daily and weekday rules get no
  // addition.
  const repeats: Record<string, string> = {
    'FREQ=WEEKLY': ` · Every ${first.toLocaleDateString(undefined, { weekday: 'long' })}`,
    'FREQ=MONTHLY': ` · On day ${first.getDate()} of each month`,
  };
  return `First one ${formatScheduledFor(first.toISOString(), now)}${repeats[rule] ?? ''}`;
}
