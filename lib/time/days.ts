import { formatCalendarDate, formatClock, localized, twoDigits } from '@/lib/time/time';

/** A day of the phone's own calendar, "2024-03-09". Two of them compare as text. */
export type DayKey = string;

type Maybe = string | null | undefined;

const DAY_MS = 86_400_000;
const DUE_HOUR = 17;

export const dayKey = (moment = new Date()): DayKey =>
  `${String(moment.getFullYear()).padStart(4, '0')}-${twoDigits(moment.getMonth() + 1)}-${twoDigits(moment.getDate())}`;

/** The local midnight of the date that a text begins with. */
export function parseDayKey(key: Maybe): Date | null {
  const parts = /^(\d{4})-(\d{2})-(\d{2})/.exec(key ?? '');
  return parts && new Date(Number(parts[1]), Number(parts[2]) - 1, Number(parts[3]));
}

/** The same time of day, some days on. Not by 24 hours: days with a change of the clock are shorter or longer. */
export function shiftDays(moment: Date, days: number): Date {
  const shifted = new Date(moment);
  shifted.setDate(shifted.getDate() + days);
  return shifted;
}

/** Without a day it counts from today. */
export const addDays = (key: Maybe, days: number): DayKey =>
  dayKey(shiftDays(parseDayKey(key) ?? new Date(), days));

/** Oldest first, ending with the moment's own day. */
export const lastNDays = (count: number, moment = new Date()): DayKey[] =>
  Array.from({ length: count }, (_, index) => addDays(dayKey(moment), index - (count - 1)));

/** Calendar days from one moment's day to another's; negative when that lies before. */
export function daysBetween(from: Date, to: Date): number {
  const midnight = (moment: Date) => new Date(moment).setHours(0, 0, 0, 0);
  return Math.round((midnight(to) - midnight(from)) / DAY_MS);
}

/** The weeks of a moment's month, each from Monday to Sunday; `null` where a day is another month's. */
export function monthGrid(month: Date): (Date | null)[][] {
  const day = (number: number) => new Date(month.getFullYear(), month.getMonth(), number);
  const before = (day(1).getDay() + 6) % 7;
  const length = new Date(month.getFullYear(), month.getMonth() + 1, 0).getDate();
  return Array.from({ length: Math.ceil((before + length) / 7) }, (_, week) =>
    Array.from({ length: 7 }, (_, weekday) => {
      const number = week * 7 + weekday - before + 1;
      return number >= 1 && number <= length ? day(number) : null;
    }),
  );
}

const shortDate = (date: Date, withYear = false) =>
  formatCalendarDate(date, withYear || date.getFullYear() !== new Date().getFullYear());

/** With the year when asked for, or when it is not this one. */
export function formatDay(key: Maybe, withYear = false): string {
  const day = parseDayKey(key);
  return day ? shortDate(day, withYear) : '';
}

export function formatDayRange(start: Maybe, end: Maybe): string {
  if (start && end) return start === end ? formatDay(start) : `${formatDay(start)} – ${formatDay(end)}`;
  if (start) return `From ${formatDay(start)}`;
  return end ? `Until ${formatDay(end)}` : 'No dates yet';
}

/** One letter in most languages. */
export function weekdayShort(key: Maybe): string {
  const day = parseDayKey(key);
  return day ? localized(day, 'narrowWeekday') : '';
}

function momentOf(timestamp: Maybe): Date | null {
  const moment = new Date(timestamp ?? '');
  return Number.isNaN(moment.getTime()) ? null : moment;
}

export function formatDateTime(timestamp: Maybe): string {
  const moment = momentOf(timestamp);
  return moment ? `${shortDate(moment)}, ${formatClock(moment)}` : '';
}

/** A time of day as people type it: "9", "930", "9.30", "9h30", "09:30". */
export function parseClock(text: string): { h: number; m: number } | null {
  const parts = /^(\d{1,2})(?:[:.h]?(\d{2}))?$/.exec(text.trim());
  if (!parts) return null;
  const [h, m] = [Number(parts[1]), Number(parts[2] ?? 0)];
  return h > 23 || m > 59 ? null : { h, m };
}

/** The timestamp of a day at a typed time; noon when that can't be read. */
export function combineDayAndClock(key: Maybe, clock: string): string | null {
  const day = parseDayKey(key);
  const { h, m } = parseClock(clock) ?? { h: 12, m: 0 };
  day?.setHours(h, m);
  return day?.toISOString() ?? null;
}

/** On the 24-hour clock whatever the person's choice: it fills fields that `parseClock` reads back. */
export function clockOf(timestamp: Maybe): string {
  const moment = momentOf(timestamp);
  return moment ? `${twoDigits(moment.getHours())}:${twoDigits(moment.getMinutes())}` : '';
}

/** A new due date: the end of the working day, some days from now. */
export function dueIn(days: number): Date {
  const due = shiftDays(new Date(), days);
  due.setHours(DUE_HOUR, 0, 0, 0);
  return due;
}

const NEAR_DAYS: Record<number, string> = { [-1]: 'Yesterday', 0: 'Today', 1: 'Tomorrow' };

export const dueLabel = (due: Date): string =>
  NEAR_DAYS[daysBetween(new Date(), due)] ?? `${localized(due, 'weekday')} ${shortDate(due)}`;
