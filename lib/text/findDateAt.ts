/** Finds dates and times written in a text, such as "tomorrow at 5pm" or "3 Jan". */

type DayMatch = { length: number; day: Date; explicit: boolean; tonight: boolean };

/**
 * A time of day with `h` from 0 to 23. The flags keep how it was written, because a time standing
 * alone counts as a date only in some spellings.
 */
type TimeMatch = {
  length: number;
  h: number;
  m: number;
  hasAt: boolean;
  clock24: boolean;
  word: boolean;
  meridiem: boolean;
};

/**
 * `at` is in epoch milliseconds, reckoned in local time; for a whole day it is local midnight.
 * `length` counts the characters matched from the position asked about.
 */
type DateMatch = { length: number; at: number; allDay: boolean };

const MONTHS = ['jan', 'feb', 'mar', 'apr', 'may', 'jun', 'jul', 'aug', 'sep', 'oct', 'nov', 'dec'];
const WEEKDAYS = ['sunday', 'monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday'];

const MONTH_WORD =
  '(jan(?:uary)?|feb(?:ruary)?|mar(?:ch)?|apr(?:il)?|may|june?|july?|aug(?:ust)?|sep(?:t(?:ember)?)?|oct(?:ober)?|nov(?:ember)?|dec(?:ember)?)';
/**
 * The lookahead stops four digits from being taken as a year when a letter or another digit
 * follows.
 */
const YEAR = '(?:,?\\s+(\\d{4})(?![a-z0-9]))?';

// All are sticky: they look at one place of the whole text, so that nothing is copied for each try.
const NUMERIC_DAY = /(\d{4})-(\d{2})-(\d{2})(?![\d-])/y;
const DAY_MONTH = new RegExp(
  `(\\d{1,2})(?:st|nd|rd|th)?\\s+(?:of\\s+)?${MONTH_WORD}\\.?(?![a-z0-9])${YEAR}`,
  'iy',
);
const MONTH_DAY = new RegExp(`${MONTH_WORD}\\.?\\s+(\\d{1,2})(?:st|nd|rd|th)?(?![a-z0-9])${YEAR}`, 'iy');
const RELATIVE_DAY = new RegExp(
  `(?:(next|this|on)\\s+)?(today|tonight|tomorrow|tmrw|tmr|${WEEKDAYS.join('|')})(?![a-z0-9])`,
  'iy',
);
const MERIDIEM_TIME = /((?:at|@)\s*)?(\d{1,2})(?:[:.](\d{2}))?\s?([ap])(?:m|\.m\.)(?![a-z0-9])/iy;
/**
 * Hours end at 23: "24:00" fails because neither "24" nor "2" followed by a colon fits. The
 * lookahead also refuses a third part, as in "1:05:30".
 */
const CLOCK_TIME = /((?:at|@)\s*)?([01]\d|2[0-3]|\d)[:h]([0-5]\d)(?![\d:a-z])/iy;
const WORD_TIME = /((?:at|@)\s*)?(noon|midnight)(?![a-z0-9])/iy;
const DAY_TO_TIME = /,?\s+/y;
const TIME_TO_DAY = /\s+(?:on\s+)?/iy;

/**
 * Sticky patterns keep `lastIndex` between calls, so it must be set before each try; otherwise a
 * match would start where the last one ended.
 */
function matchAt(pattern: RegExp, text: string, position: number): RegExpExecArray | null {
  pattern.lastIndex = position;
  return pattern.exec(text);
}

const midnight = (date: Date) => new Date(date.getFullYear(), date.getMonth(), date.getDate());

/** Local midnight of a day that exists in the calendar, else null. */
function calendarDay(year: number, month: number, day: number): Date | null {
  // The year is set afterwards because the Date constructor reads years 0 to 99 as 1900 to 1999,
  // and four digits such as "0050" can get here.
  const date = new Date(2000, 0, 1);
  date.setFullYear(year, month - 1, day);
  // Date rolls impossible days over: 30 February becomes 1 or 2 March, the month no longer fits
  // and the answer is null.
  return date.getMonth() === month - 1 && date.getDate() === day ? date : null;
}

/** A day written without a year is the next one to come, today included. */
function writtenDay(base: Date, monthWord: string, dayText: string, yearText?: string): Date | null {
  // Three letters are enough: "Sept" and "September" both become "sep", index 8, month 9.
  const month = MONTHS.indexOf(monthWord.slice(0, 3).toLowerCase()) + 1;
  const day = Number(dayText);
  if (yearText) return calendarDay(Number(yearText), month, day);
  const thisYear = calendarDay(base.getFullYear(), month, day);
  // Read on 15 May 2024, "15 May" stays in 2024 and "3 Jan" moves to 2025. "29 Feb" has passed and
  // does not exist in 2025, so it gives null.
  if (!thisYear || thisYear >= midnight(base)) return thisYear;
  return calendarDay(base.getFullYear() + 1, month, day);
}

function dayAt(text: string, position: number, base: Date): DayMatch | null {
  const explicit = (length: number, day: Date | null) =>
    day && { length, day, explicit: true, tonight: false };

  const numeric = matchAt(NUMERIC_DAY, text, position);
  // Once the digits have this form the answer is final: "2024-02-30" gives null and no other
  // pattern is tried.
  if (numeric) {
    return explicit(
      numeric[0].length,
      calendarDay(Number(numeric[1]), Number(numeric[2]), Number(numeric[3])),
    );
  }
  const dayMonth = matchAt(DAY_MONTH, text, position);
  // "may" written small is far more often the verb.
  const isVerb = dayMonth?.[2]?.startsWith('m') && dayMonth[2].toLowerCase() === 'may';
  if (dayMonth && !isVerb) {
    return explicit(dayMonth[0].length, writtenDay(base, dayMonth[2]!, dayMonth[1]!, dayMonth[3]));
  }
  const monthDay = matchAt(MONTH_DAY, text, position);
  // With the month first, a capital is required, so "May 5" is a date while "may 5" and "jan 5"
  // are not.
  if (monthDay && /[A-Z]/.test(monthDay[0][0]!)) {
    return explicit(monthDay[0].length, writtenDay(base, monthDay[1]!, monthDay[2]!, monthDay[3]));
  }
  const relative = matchAt(RELATIVE_DAY, text, position);
  if (!relative) return null;
  const word = relative[2]!.toLowerCase();
  const weekday = WEEKDAYS.indexOf(word);
  // "tm" covers "tmrw" and "tmr"; "tomorrow" is compared whole because it shares only "to" with
  // "today".
  let offset = word.startsWith('tm') || word === 'tomorrow' ? 1 : 0;
  if (weekday >= 0) {
    // Days until that weekday, 0 to 6. From a Wednesday (3), Friday (5) gives 2 and Monday (1)
    // gives (1 - 3 + 7) % 7 = 5.
    offset = (weekday - base.getDay() + 7) % 7;
    if (offset === 0 && relative[1]?.toLowerCase() === 'next') offset = 7;
  }
  // A day number past the end of the month rolls into the next one.
  const day = new Date(base.getFullYear(), base.getMonth(), base.getDate() + offset);
  return { length: relative[0].length, day, explicit: false, tonight: word === 'tonight' };
}

function timeAt(text: string, position: number): TimeMatch | null {
  const none = { clock24: false, word: false, meridiem: false };
  // Must come before the plain clock, which would read "10:30 pm" as 10:30 and leave the "pm"
  // behind.
  const meridiem = matchAt(MERIDIEM_TIME, text, position);
  if (meridiem) {
    const hour = Number(meridiem[2]);
    const m = Number(meridiem[3] ?? 0);
    if (hour < 1 || hour > 12 || m > 59) return null;
    // The remainder turns 12 into 0 first: 12am is 0, 12pm is 12, 5pm is 17.
    const h = (hour % 12) + (meridiem[4]!.toLowerCase() === 'p' ? 12 : 0);
    return { ...none, length: meridiem[0].length, h, m, hasAt: !!meridiem[1], meridiem: true };
  }
  const clock = matchAt(CLOCK_TIME, text, position);
  if (clock) {
    return {
      ...none,
      length: clock[0].length,
      h: Number(clock[2]),
      m: Number(clock[3]),
      hasAt: !!clock[1],
      clock24: true,
    };
  }
  const word = matchAt(WORD_TIME, text, position);
  if (!word) return null;
  const h = word[2]!.toLowerCase() === 'noon' ? 12 : 0;
  return { ...none, length: word[0].length, h, m: 0, hasAt: !!word[1], word: true };
}

/** A time on a day; "tonight 8:30" means the evening. */
function moment(day: DayMatch, time: TimeMatch): number {
  // Where am or pm is written, the half of the day is settled, so only a plain clock time is
  // moved.
  const h = day.tonight && time.clock24 && time.h < 12 ? time.h + 12 : time.h;
  return new Date(day.day.getFullYear(), day.day.getMonth(), day.day.getDate(), h, time.m).getTime();
}

/** The date or moment written at `position` of `text`, read against `base`. */
export function findDateAt(text: string, position: number, base: Date, allow24 = true): DateMatch | null {
  const day = dayAt(text, position, base);
  if (day) {
    const gap = matchAt(DAY_TO_TIME, text, position + day.length);
    const time = gap && timeAt(text, position + day.length + gap[0].length);
    if (gap && time) {
      return { length: day.length + gap[0].length + time.length, at: moment(day, time), allDay: false };
    }
    // A relative day without a time, such as "tomorrow", is too common a word to count; "15 May"
    // becomes a whole day. In "tonight at 8" the "8" is no time, so that gives null too.
    return day.explicit ? { length: day.length, at: day.day.getTime(), allDay: true } : null;
  }
  const time = timeAt(text, position);
  if (!time) return null;
  const gap = matchAt(TIME_TO_DAY, text, position + time.length);
  const dayAfter = gap && dayAt(text, position + time.length + gap[0].length, base);
  // If no day follows, as in "5pm on jan 5", the time is judged alone below.
  if (gap && dayAfter) {
    return {
      length: time.length + gap[0].length + dayAfter.length,
      at: moment(dayAfter, time),
      allDay: false,
    };
  }
  // "5pm" is enough by itself, "noon" needs "at" or "@", and "17:00" needs that and `allow24`.
  if (!(time.meridiem || (time.hasAt && (time.word || allow24)))) return null;
  const onDay = (days: number) =>
    new Date(base.getFullYear(), base.getMonth(), base.getDate() + days, time.h, time.m).getTime();
  const today = onDay(0);
  // The next such moment, strictly later than `base`: at 14:00 exactly, "2pm" means tomorrow.
  return { length: time.length, at: today > base.getTime() ? today : onDay(1), allDay: false };
}
