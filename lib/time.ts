import { getPrefs } from '@/lib/prefs';

const MINUTE = 60_000;
const DAY = 86_400_000;

// Making a formatter takes a hundred times longer than using it, and every bubble and row of a list shows a time.
// One keeps the time zone it was made in, so people who travel get another.
const clocks = new Map<string, Intl.DateTimeFormat>();

/** Hour and minute, by the user's choice of clock. */
export function formatClock(date: Date): string {
  const format = getPrefs().time_format;
  // "h23" and not `hour12: false`, which some engines show as 24:05 after midnight.
  const hourCycle = format === '12h' ? 'h12' : format === '24h' ? 'h23' : undefined;
  const key = `${hourCycle} ${date.getTimezoneOffset()}`;
  let clock = clocks.get(key);
  if (!clock) {
    clock = new Intl.DateTimeFormat(undefined, { hour: '2-digit', minute: '2-digit', hourCycle });
    clocks.set(key, clock);
  }
  return clock.format(date);
}

/** A date by the user's choice of order, or as the phone's locale writes it. */
export function formatCalendarDate(date: Date, withYear = true): string {
  const day = String(date.getDate()).padStart(2, '0');
  const month = String(date.getMonth() + 1).padStart(2, '0');
  const year = String(date.getFullYear());
  switch (getPrefs().date_format) {
    case 'mdy':
      return withYear ? `${month}/${day}/${year}` : `${month}/${day}`;
    case 'dmy':
      return withYear ? `${day}/${month}/${year}` : `${day}/${month}`;
    case 'ymd':
      return withYear ? `${year}-${month}-${day}` : `${month}-${day}`;
    default:
      return date.toLocaleDateString(undefined, {
        day: 'numeric',
        month: 'short',
        year: withYear ? 'numeric' : undefined,
      });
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
  if (days < 7) return date.toLocaleDateString(undefined, { weekday: 'short' });
  return formatCalendarDate(date, false);
}

/** When a chat's newest message came: a clock time today, a weekday in the six days before, else a date. */
export function formatListTime(iso?: string | null, now = new Date()): string {
  const date = new Date(iso ?? '');
  if (Number.isNaN(date.getTime())) return '';
  const midnight = new Date(now.getFullYear(), now.getMonth(), now.getDate());
  if (date >= midnight) return formatClock(date);
  const weekBefore = new Date(now.getFullYear(), now.getMonth(), now.getDate() - 6);
  if (date >= weekBefore) return date.toLocaleDateString(undefined, { weekday: 'short' });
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
  if (days >= 0 && days < 7) return date.toLocaleDateString(undefined, { weekday: 'long' });
  return formatCalendarDate(date, date.getFullYear() !== now.getFullYear());
}

/** Whether a message starts a new day in its chat. */
export function isNewDay(previous: string | null | undefined, iso: string): boolean {
  return !previous || !sameDay(new Date(previous), new Date(iso));
}
