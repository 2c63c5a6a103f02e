/*
 * Suggests moments to schedule something for, and words a repeat or a chosen moment for display.
 * All of it works in the phone's local time and counts from a `now` that callers may pass in.
 * Labels are fixed English, while formatted times and dates follow the locale.
 */
import { getPrefs } from '@/lib/settings/prefs';

export type Repeat = 'daily' | 'weekly' | 'monthly';

export const REPEAT_OPTIONS: readonly { value: Repeat | null; label: string }[] = [
  { value: null, label: 'Never' },
  { value: 'daily', label: 'Every day' },
  { value: 'weekly', label: 'Every week' },
  { value: 'monthly', label: 'Every month' },
];

const REPEAT_LABELS: Record<string, string> = {
  daily: 'Repeats every day',
  weekly: 'Repeats every week',
  monthly: 'Repeats every month',
};

export const repeatLabel = (repeat: string | null | undefined): string | null =>
  REPEAT_LABELS[repeat ?? ''] ?? null;

interface SchedulePreset {
  label: string;
  date: Date;
}

const HOUR_MS = 3_600_000;
const WEEKDAYS = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'];

export function getSchedulePresets(now = new Date()): SchedulePreset[] {
  // Moves by calendar days, so the hour holds across a change of the clock, and a day past the
  // month's end rolls into the next month.
  const at = (days: number, hour: number) => {
    const date = new Date(now);
    date.setDate(date.getDate() + days);
    date.setHours(hour, 0, 0, 0);
    return date;
  };
  const first = Number(getPrefs().first_day_of_week);
  // The preference counts Sunday as 7 where `getDay` has 0; anything but 6 or 7, even NaN, means
  // Monday.
  const weekStart = first === 7 ? 0 : first === 6 ? 6 : 1;
  // From a Wednesday to Monday this is (1 - 3 + 7) % 7 = 5. On the start day itself it is 0, which
  // becomes 7, so "Next" is never today.
  const daysAhead = (weekStart - now.getDay() + 7) % 7 || 7;
  return [
    { label: 'In 1 hour', date: new Date(now.getTime() + HOUR_MS) },
    { label: 'In 3 hours', date: new Date(now.getTime() + 3 * HOUR_MS) },
    ...(now.getHours() < 21 ? [{ label: 'Tonight at 9pm', date: at(0, 21) }] : []),
    { label: 'Tomorrow at 9am', date: at(1, 9) },
    { label: 'Tomorrow at 6pm', date: at(1, 18) },
    { label: `Next ${WEEKDAYS[weekStart]} at 9am`, date: at(daysAhead, 9) },
  ];
}

/** "Today at 9:30", "Tomorrow at 9:30", else the day in short. */
export function formatScheduledFor(iso: string, now = new Date()): string {
  const date = new Date(iso);
  const time = date.toLocaleTimeString(undefined, { hour: 'numeric', minute: '2-digit' });
  const tomorrow = new Date(now);
  tomorrow.setDate(tomorrow.getDate() + 1);
  if (date.toDateString() === now.toDateString()) return `Today at ${time}`;
  if (date.toDateString() === tomorrow.toDateString()) return `Tomorrow at ${time}`;
  const day = date.toLocaleDateString(undefined, { weekday: 'short', month: 'short', day: 'numeric' });
  return `${day} · ${time}`;
}
