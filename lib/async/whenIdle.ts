const LATEST_MS = 500;

/** Runs work that the first frame doesn't need, at the next quiet moment but within half a second. */
export function whenIdle(work: () => void): void {
  if (typeof requestIdleCallback === 'function') requestIdleCallback(work, { timeout: LATEST_MS });
  else setTimeout(work, 50);
}
