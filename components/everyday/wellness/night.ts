import { addDays, combineDayAndClock, parseClock } from '@/lib/time/days';

/** The night that ended on `day`, from two typed times; `null` when either can't be read. */
export function nightOf(day: string, bed: string, wake: string) {
  if (!parseClock(bed) || !parseClock(wake)) return null;
  const wake_time = combineDayAndClock(day, wake)!;
  const sameDay = combineDayAndClock(day, bed)!;
  const bedtime = sameDay < wake_time ? sameDay : combineDayAndClock(addDays(day, -1), bed)!;
  const duration_min = Math.round((Date.parse(wake_time) - Date.parse(bedtime)) / 60_000);
  return { sleep_date: day, bedtime, wake_time, duration_min };
}
