import { getPrefs } from '@/lib/settings/prefs';
import { uses24HourClock } from '@/platform/device';

const MINUTE = 60_000;
const DAY = 86_400_000;

const STYLES = {
  clock: { hour: '2-digit', minute: '2-digit' },
  clock12: { hour: '2-digit', minute: '2-digit', hourCycle: 'h12' },
  weekday: { weekday: 'short' },
  longWeekday: { weekday: 'long' },
  date: { day: 'numeric', month: 'short' },
  narrowWeekday: { weekday: 'narrow' },
  longDate: { weekday: 'long', day: 'numeric', month: 'long' },
  month: { month: 'long', year: 'numeric' },
  dateAndYear: { day: 'numeric', month: 'short', year: 'numeric' },
} satisfies Record<string, Intl.DateTimeFormatOptions>;

const formatters = new Map<string, Intl.DateTimeFormat>();

/**
 * As the phone's locale writes it. Making a formatter takes a hundred times longer than using it, and every bubble and
 * row of a list shows a time. One keeps the time zone it was made in, so people who travel get another.
 */
export function localized(date: Date, style: keyof typeof STYLES): string {
  const key = `${style} ${date.getTimezoneOffset()}`;
  let formatter = formatters.get(key);
  if (!formatter) {
    formatter = new Intl.DateTimeFormat(undefined, STYLES[style]);
    formatters.set(key, formatter);
  }
  return formatter.format(date);
}

export const twoDigits = (value: number) => String(value).padStart(2, '0');

/** Hour and minute, by the user's choice of clock, else by the phone's. */
export function formatClock(date: Date): string {
  const choice = getPrefs().time_format;
  const is24Hours = choice === 'auto' ? uses24HourClock() : choice === '24h';
  // By hand, since some engines show 24:05 after midnight.
  if (is24Hours) return `${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`;
  return localized(date, is24Hours === false ? 'clock12' : 'clock');
}

/** A date by the user's choice of order, or as the phone's locale writes it. */
export function formatCalendarDate(date: Date, withYear = true): string {
  const day = twoDigits(date.getDate());
  const month = twoDigits(date.getMonth() + 1);
  const year = String(date.getFullYear());
  switch (getPrefs().date_format) {
    case 'mdy':
      return withYear ? `${month}/${day}/${year}` : `${month}/${day}`;
    case 'dmy':
      return withYear ? `${day}/${month}/${year}` : `${day}/${month}`;
    case 'ymd':
      return withYear ? `${year}-${month}-${day}` : `${month}-${day}`;
    default:
      return localized(date, withYear ? 'dateAndYear' : 'date');
  }
}

/** How long ago something was, for lists: "Just now", "5 min ago", a clock time, a weekday or a date. */
export function formatInboxTime(iso?: string | null): string {
  if (!iso) return '';
  const date = new Date(iso);
  const minutes = Math.floor((Date.now() - date.getTime()) / MINUTE);
  const hours = Math.floor(minutes / 60);
  const days = Math.floor(hours / 24);
  if (minutes < 1) return 'Just now';
  if (minutes < 60) return `${minutes} min ago`;
  if (hours < 6) return `${hours} hr ago`;
  if (days === 0) return formatClock(date);
  if (days === 1) return 'Yesterday';
  if (days < 7) return localized(date, 'weekday');
  return formatCalendarDate(date, false);
}

/** When a chat's newest message came: a clock time today, a weekday in the six days before, else a date. */
export function formatListTime(iso?: string | null, now = new Date()): string {
  const date = new Date(iso ?? '');
  if (Number.isNaN(date.getTime())) return '';
  const midnight = new Date(now.getFullYear(), now.getMonth(), now.getDate());
  if (date >= midnight) return formatClock(date);
  const weekBefore = new Date(now.getFullYear(), now.getMonth(), now.getDate() - 6);
  if (date >= weekBefore) return localized(date, 'weekday');
  return formatCalendarDate(date, date.getFullYear() !== now.getFullYear());
}

function sameDay(a: Date, b: Date): boolean {
  return a.getFullYear() === b.getFullYear() && a.getMonth() === b.getMonth() && a.getDate() === b.getDate();
}

/** The words on the divider above a day's messages. */
export function formatDateDivider(iso: string): string {
  const date = new Date(iso);
  const now = new Date();
  if (sameDay(date, now)) return 'Today';
  // Not "24 hours ago": days with a change of the clock are shorter or longer.
  if (sameDay(date, new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1))) return 'Yesterday';
  const days = Math.floor((now.getTime() - date.getTime()) / DAY);
  if (days >= 0 && days < 7) return localized(date, 'longWeekday');
  return formatCalendarDate(date, date.getFullYear() !== now.getFullYear());
}

/** Whether a message starts a new day in its chat. */
export function isNewDay(previous: string | null | undefined, iso: string): boolean {
  return !previous || !sameDay(new Date(previous), new Date(iso));
}

/** A moment in full, in the person's own formats. */
export const formatDateAndClock = (when: string | Date): string =>
  `${formatCalendarDate(new Date(when))} ${formatClock(new Date(when))}`;
