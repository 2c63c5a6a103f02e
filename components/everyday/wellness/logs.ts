import { loads, reloadAll } from '@/components/ui/load/loads';
import { useLoad } from '@/components/ui/load/useLoad';
import { addDays, dayKey, parseDayKey } from '@/lib/time/days';
import {
  hasWellnessConsent,
  listExercise,
  listMeditation,
  listMoods,
  listMyGoals,
  listSleep,
  listWater,
} from '@/queries/everyday/wellness';

const WINDOW_DAYS = 90;

/** The days that are shown, today included: the first as a day and as its local midnight. */
export function logWindow() {
  const firstDay = addDays(dayKey(), 1 - WINDOW_DAYS);
  return { firstDay, since: parseDayKey(firstDay)!.toISOString() };
}

async function readLogs() {
  const { firstDay, since } = logWindow();
  const [moods, sleep, water, exercise, meditation, goals] = await Promise.all([
    listMoods(since),
    listSleep(firstDay),
    listWater(firstDay),
    listExercise(since),
    listMeditation(since),
    listMyGoals(),
  ]);
  return { moods, sleep, water, exercise, meditation, goals };
}

export type Logs = Awaited<ReturnType<typeof readLogs>>;

export const useLogs = () => useLoad(['wellness', 'logs'], readLogs);

export const reloadLogs = () => reloadAll(['wellness']);

const CONSENT = ['wellness-consent'];

// The last answer serves for as long as the app runs, whenever the check fails.
loads.setQueryDefaults(CONSENT, { gcTime: Number.POSITIVE_INFINITY });

export const useConsent = () => useLoad(CONSENT, hasWellnessConsent);

/** After a withdrawal nothing of the log stays in memory either. */
export function forgetLogs() {
  loads.setQueryData(CONSENT, false);
  loads.removeQueries({ queryKey: ['wellness'] });
}
