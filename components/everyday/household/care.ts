const DAY_MS = 86_400_000;

/** Days until a task is due again, counted from when it was done. */
const INTERVALS = new Map([
  ['daily', 1],
  ['weekly', 7],
  ['monthly', 30],
  ['as-needed', null],
]);

export const CARE_FREQUENCIES = [...INTERVALS.keys()];

export function nextDue(frequency: string, doneAt = Date.now()): Date | null {
  const days = INTERVALS.get(frequency);
  return days ? new Date(doneAt + days * DAY_MS) : null;
}
