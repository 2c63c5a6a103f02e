import type { AppPhase } from './appState';

export type { AppPhase };

/** Whether the page is in front. */
export const appPhase = (): AppPhase =>
  typeof document === 'undefined' || document.visibilityState !== 'hidden' ? 'active' : 'background';

export const isActive = (): boolean => appPhase() === 'active';

/** Calls back whenever the page is shown or hidden. */
export function watchAppState(listener: (phase: AppPhase) => void): () => void {
  if (typeof document === 'undefined') return () => {};
  const tell = () => listener(appPhase());
  document.addEventListener('visibilitychange', tell);
  return () => document.removeEventListener('visibilitychange', tell);
}
