/*
 * Adds up raw wellness logs into figures per local day, and derives streaks, chart values and
 * captions from them. `totalsByDay` comes first: its map is what `streakFor` and `chartValues`
 * read through `valueFor`, where a day missing from the map counts as 0. Mood is the exception
 * throughout, as goals count check-ins while the chart shows their average score.
 */
import { countOf } from '@/lib/text/amounts';
import { addDays, dayKey } from '@/lib/time/days';
import type {
  ExerciseLogRow,
  GoalKind,
  MeditationSessionRow,
  MoodLogRow,
  SleepLogRow,
  WaterIntakeRow,
  WellnessGoalRow,
} from '@/queries/everyday/wellness';

export const MOODS = [
  { key: 'great', emoji: '😄', label: 'Great', score: 5 },
  { key: 'good', emoji: '🙂', label: 'Good', score: 4 },
  { key: 'okay', emoji: '😐', label: 'Okay', score: 3 },
  { key: 'low', emoji: '😔', label: 'Low', score: 2 },
  { key: 'awful', emoji: '😣', label: 'Awful', score: 1 },
];

/**
 * An unknown key still gives a usable mood: it serves as its own label and scores 3, the middle of
 * the scale.
 */
export const moodInfo = (key: string) =>
  MOODS.find((mood) => mood.key === key) ?? { key, emoji: '🙂', label: key, score: 3 };

/**
 * Averages are rounded to the nearest score, so 3.5 gives Good and 3.4 gives Okay.
 */
export const moodNear = (score: number) =>
  MOODS.find((mood) => mood.score === Math.round(score)) ?? moodInfo('okay');

export interface WellnessLogs {
  moods: Pick<MoodLogRow, 'mood' | 'note' | 'logged_at'>[];
  sleep: Omit<SleepLogRow, 'user_id'>[];
  water: WaterIntakeRow[];
  exercise: Pick<ExerciseLogRow, 'duration_min' | 'logged_at'>[];
  meditation: Pick<MeditationSessionRow, 'duration_s' | 'started_at'>[];
}

interface WellnessDayTotals {
  /** Millilitres. */
  water: number;
  /** Hours. */
  sleep: number | null;
  /** Minutes, as is `meditation`. */
  exercise: number;
  meditation: number;
  moodCount: number;
  moodAvg: number | null;
}

export type Totals = Map<string, WellnessDayTotals>;

/** The figures of each local day that has any. */
export function totalsByDay(logs: WellnessLogs): Totals {
  const totals: Totals = new Map();
  // Creates the day on first use and returns the stored object itself, so the loops below can
  // change it in place.
  function on(day: string) {
    const found = totals.get(day) ?? {
      water: 0,
      sleep: null,
      exercise: 0,
      meditation: 0,
      moodCount: 0,
      moodAvg: null,
    };
    totals.set(day, found);
    return found;
  }
  const at = (moment: string) => on(dayKey(new Date(moment)));

  for (const { intake_date, ml } of logs.water) on(intake_date).water += ml;
  // A night without a duration creates no entry here. A second row for the same day would replace
  // the hours, not add to them.
  for (const { sleep_date, duration_min } of logs.sleep)
    if (duration_min) on(sleep_date).sleep = duration_min / 60;
  for (const { logged_at, duration_min } of logs.exercise) at(logged_at).exercise += duration_min;
  for (const { started_at, duration_s } of logs.meditation) at(started_at).meditation += duration_s / 60;
  for (const { logged_at, mood } of logs.moods) {
    const day = at(logged_at);
    // Recovers the sum of whole scores from the average; rounding clears what the division left
    // behind. After 5 and 2 the average is 3.5, so a 1 makes 7 + 1 = 8 over three check-ins.
    const sum = Math.round((day.moodAvg ?? 0) * day.moodCount) + moodInfo(mood).score;
    day.moodCount++;
    day.moodAvg = sum / day.moodCount;
  }
  return totals;
}

/** A mood goal counts check-ins, not how good they were. */
export const valueFor = (kind: GoalKind, day: WellnessDayTotals | undefined): number =>
  (kind === 'mood' ? day?.moodCount : day?.[kind]) ?? 0;

/** Days in a row that met the goal. The streak stands while today is still open. */
export function streakFor({ kind, target }: Omit<WellnessGoalRow, 'id'>, totals: Totals, cap = 365): number {
  const met = (day: string) => valueFor(kind, totals.get(day)) >= target;
  const today = dayKey();
  // Counting starts yesterday if today's goal isn't met yet, so an unfinished day doesn't break
  // the streak.
  const last = met(today) ? today : addDays(today, -1);
  let count = 0;
  // The cap is also what ends the loop for a target of 0, which days without entries meet too.
  while (count < cap && met(addDays(last, -count))) count++;
  return count;
}

export function formatGoalValue(kind: GoalKind, value: number): string {
  switch (kind) {
    case 'water':
      if (value < 1000) return `${Math.round(value)} ml`;
      // Rounds to tenths of a litre: 1250 gives 13 tenths, "1.3 L". Whole litres drop the decimal,
      // so 1000 reads "1 L".
      return `${(Math.round(value / 100) / 10).toFixed(value % 1000 ? 1 : 0)} L`;
    case 'sleep':
      return `${Math.round(value * 10) / 10} h`;
    case 'mood':
      return `${Math.round(value)}×`;
    default:
      return `${Math.round(value)} min`;
  }
}

/** What the chart shows for each of the days; `null` where nothing was logged. */
export const chartValues = (kind: GoalKind, days: string[], totals: Totals) =>
  days.map((day) => (kind === 'mood' ? totals.get(day)?.moodAvg : valueFor(kind, totals.get(day))) || null);

export function chartCaption(kind: GoalKind, values: (number | null)[], target?: number): string {
  const logged = values.filter((value) => value !== null);
  if (!logged.length) return 'Nothing logged this week yet.';
  // Relies on the return above: `reduce` without a start value throws on an empty list.
  const mean = logged.reduce((sum, value) => sum + value) / logged.length;
  const days = countOf(logged.length, 'day');
  if (kind === 'mood') return `Mostly ${moodNear(mean).label.toLowerCase()} on the ${days} you checked in.`;
  const goal = target ? ` · goal ${formatGoalValue(kind, target)} (dashed line)` : '';
  return `Average ${formatGoalValue(kind, mean)} on ${days}${goal}.`;
}
