/*
 * Turns the log of one goal kind into rows for a history list, each with its own way to be
 * removed. `readHistory` picks the reader for the kind and hands it the shared log window; the
 * reader fetches its rows and maps them to the same shape. `remove` only writes, so the list must
 * be read again to show the change.
 */
import { formatMinutes } from '@/lib/text/amounts';
import { dotted } from '@/lib/text/words';
import { clockOf, formatDateTime, formatDay } from '@/lib/time/days';
import {
  addWater,
  deleteExercise,
  deleteMeditation,
  deleteMood,
  deleteSleep,
  type GoalKind,
  listExercise,
  listMeditation,
  listMoods,
  listSleep,
  listWater,
} from '@/queries/everyday/wellness';
import { logWindow } from './logs';
import { formatGoalValue, moodInfo } from './totals';

export interface HistoryEntry {
  key: string;
  emoji: string;
  title: string;
  subtitle: string;
  remove: () => Promise<unknown>;
}

const BREATHING = 'breathing:';

type Reader = (days: ReturnType<typeof logWindow>) => Promise<HistoryEntry[]>;

/**
 * Moods, exercise and meditation carry a moment and are read from `since`; sleep and water belong
 * to a day and are read from `firstDay`.
 */
const READERS: Record<GoalKind, Reader> = {
  mood: async ({ since }) =>
    (await listMoods(since)).map(({ id, mood, note, logged_at }) => ({
      key: id,
      emoji: moodInfo(mood).emoji,
      title: dotted(moodInfo(mood).label, note),
      subtitle: formatDateTime(logged_at),
      remove: () => deleteMood(id),
    })),

  sleep: async ({ firstDay }) =>
    (await listSleep(firstDay)).map(({ sleep_date, duration_min, bedtime, wake_time, quality }) => ({
      key: sleep_date,
      emoji: '🌙',
      title: duration_min ? formatMinutes(duration_min) : 'Sleep',
      subtitle: dotted(
        formatDay(sleep_date),
        bedtime && wake_time && `${clockOf(bedtime)} – ${clockOf(wake_time)}`,
        '★'.repeat(quality ?? 0),
      ),
      remove: () => deleteSleep(sleep_date),
    })),

  // Days that stand at 0 ml are left out, so a day whose water was taken back gives no row.
  water: async ({ firstDay }) =>
    (await listWater(firstDay))
      .filter(({ ml }) => ml > 0)
      .map(({ intake_date, ml }) => ({
        key: intake_date,
        emoji: '💧',
        title: formatGoalValue('water', ml),
        subtitle: formatDay(intake_date),
        // Adds the negative of the amount that was read: a row of 1500 ml is undone by adding
        // -1500.
        remove: () => addWater(intake_date, -ml),
      })),

  exercise: async ({ since }) =>
    (await listExercise(since)).map(({ id, activity, duration_min, calories, logged_at }) => ({
      key: id,
      emoji: '🏃',
      title: dotted(activity, formatMinutes(duration_min), !!calories && `${calories} kcal`),
      subtitle: formatDateTime(logged_at),
      remove: () => deleteExercise(id),
    })),

  // Short sessions show as at least one minute, so 20 seconds don't read as zero. A kind of
  // `breathing:box` becomes "box breathing"; other kinds add no such words.
  meditation: async ({ since }) =>
    (await listMeditation(since)).map(({ id, kind, duration_s, completed, started_at }) => ({
      key: id,
      emoji: '🍃',
      title: dotted(
        formatMinutes(Math.max(1, duration_s / 60)),
        kind.startsWith(BREATHING) && `${kind.slice(BREATHING.length)} breathing`,
      ),
      subtitle: dotted(formatDateTime(started_at), !completed && 'stopped early'),
      remove: () => deleteMeditation(id),
    })),
};

export const readHistory = (kind: GoalKind) => READERS[kind](logWindow());
