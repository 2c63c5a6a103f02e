import { AppState } from 'react-native';

export type AppPhase = 'active' | 'background';

const read = (state: string): AppPhase => (state === 'active' ? 'active' : 'background');

/** Whether the app is in front. Everything but "active" counts as background. */
export const appPhase = (): AppPhase => read(AppState.currentState ?? 'active');

export const isActive = (): boolean => appPhase() === 'active';

/** Calls back on each change between the two phases, not on the steps in between. */
export function watchAppState(listener: (phase: AppPhase) => void): () => void {
  let last = appPhase();
  const subscription = AppState.addEventListener('change', (state) => {
    const phase = read(state);
    if (phase === last) return;
    last = phase;
    listener(phase);
  });
  return () => subscription.remove();
}
