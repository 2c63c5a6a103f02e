/** Events as iCalendar text, for the calendar app of the phone. */

type CalendarEvent = {
  title: string;
  start: Date;
  allDay: boolean;
  description?: string;
  /**
   * Counts for timed events only; an all-day event ends at the next date whatever is given here.
   */
  durationMinutes?: number;
};

const two = (value: number) => String(value).padStart(2, '0');
/**
 * Cuts milliseconds and separators: "2024-05-16T15:00:00.000Z" becomes "20240516T150000Z". An
 * invalid date throws here.
 */
const utcStamp = (date: Date) => `${date.toISOString().slice(0, 19).replace(/[-:]/g, '')}Z`;
/**
 * Reads the local calendar day, not the UTC one, which near midnight could be the day before or
 * after.
 */
const dayStamp = (date: Date) => `${date.getFullYear()}${two(date.getMonth() + 1)}${two(date.getDate())}`;
/**
 * Backslashes are escaped in the same pass as ";" and ",", and line breaks come last; otherwise
 * the backslashes added here would be doubled.
 */
const escaped = (text: string) => text.replace(/[\\;,]/g, '\\$&').replace(/\r?\n/g, '\\n');

/**
 * One less than the 74 a whole line may have, because every continued line also starts with a
 * blank.
 */
const FOLD_AT = 73;

/** Calendar readers take lines of 75 units at most; the rest goes on below, behind a blank. */
function fold(line: string): string {
  if (line.length <= FOLD_AT + 1) return line;
  const pieces: string[] = [];
  for (let from = 0; from < line.length; ) {
    let to = Math.min(from + FOLD_AT, line.length);
    // Both halves of a character stay on one line.
    if (to < line.length && /[\uD800-\uDBFF]/.test(line[to - 1]!)) to--;
    pieces.push(line.slice(from, to));
    // Stepping back for a split character costs one unit at most, so the loop still moves forward
    // and ends.
    from = to;
  }
  return pieces.join('\r\n ');
}

export function buildIcs({ title, start, allDay, description, durationMinutes = 60 }: CalendarEvent): string {
  // The end date of an all-day event is exclusive, so a single day ends on the next one. Counting
  // in calendar days holds even when the clocks change.
  const nextDay = new Date(start.getFullYear(), start.getMonth(), start.getDate() + 1);
  const end = new Date(start.getTime() + durationMinutes * 60_000);
  const random = Math.random().toString(36).slice(2, 10);
  const lines = [
    'BEGIN:VCALENDAR',
    'VERSION:2.0',
    'PRODID:-//Vantiro//Chat//EN',
    'CALSCALE:GREGORIAN',
    'BEGIN:VEVENT',
    `UID:${Date.now()}-${random}@ombrivane`,
    `DTSTAMP:${utcStamp(new Date())}`,
    allDay ? `DTSTART;VALUE=DATE:${dayStamp(start)}` : `DTSTART:${utcStamp(start)}`,
    allDay ? `DTEND;VALUE=DATE:${dayStamp(nextDay)}` : `DTEND:${utcStamp(end)}`,
    `SUMMARY:${escaped(title)}`,
    ...(description ? [`DESCRIPTION:${escaped(description)}`] : []),
    'END:VEVENT',
    'END:VCALENDAR',
  ];
  return `${lines.map(fold).join('\r\n')}\r\n`;
}
