import { dayKey } from '@/lib/time/days';
import type { UserStreakRow } from '@/queries/people/streaks';

/** The streak by this phone's calendar: it lives while its last day is today or yesterday. */
export function streakNow(row: UserStreakRow, now = new Date()) {
  const last = row.last_active_date ?? '';
  const yesterday = new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1);
  return {
    days: last >= dayKey(yesterday) ? row.current_days : 0,
    best: row.longest_days,
    doneToday: last >= dayKey(now),
  };
}
