/*
 * Turns the raw statistics into the short English texts of the charts, with no state and no date
 * library.
 */
import type { GroupStats } from '@/queries/groups/stats';

const MONTHS = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'];

/** "2026-03-05" reads "5 Mar". */
export function dayLabel(day: string): string {
  // Splitting the text, not parsing a date, keeps time zones from shifting the day. Months count
  // from 1, so 3 reads MONTHS[2].
  const [, month = 1, date] = day.split('-').map(Number);
  return `${date} ${MONTHS[month - 1]}`;
}

/**
 * The remainder turns the end of hour 23 into 00:00, not 24:00.
 */
const clock = (hour: number) => `${String(hour % 24).padStart(2, '0')}:00`;

export const hourLabel = (hour: number): string => `${clock(hour)}–${clock(hour + 1)}`;

export function busiestHour(hours: number[]): string {
  // Starts from 0, so an empty list also reads as no messages. On a tie, indexOf picks the
  // earliest hour.
  const most = Math.max(0, ...hours);
  return most ? `Busiest at ${hourLabel(hours.indexOf(most))}` : 'No messages yet';
}

export const messagesSummary = ({ messages, senders }: Pick<GroupStats, 'messages' | 'senders'>): string =>
  `${messages} ${messages === 1 ? 'message' : 'messages'} in 30 days from ${senders} ${senders === 1 ? 'person' : 'people'}`;

export const movesText = ({ joins, leaves }: { joins: number; leaves: number }): string =>
  `${joins} joined, ${leaves} left`;
