import { useEffect } from 'react';
import { isActive, watchAppState } from '@/platform/appState';
import { updateLastSeen } from '@/queries/people/presence';

const BEAT_MS = 120_000;

/** Keeps the time at which others saw the person last. */
export function useLastSeen(me: string | null) {
  useEffect(() => {
    if (!me) return;
    // The next beat makes up for one that is lost.
    const beat = () => updateLastSeen(me).then(undefined, () => {});
    const beatInFront = () => isActive() && beat();
    beatInFront();
    const timer = setInterval(beatInFront, BEAT_MS);
    const stop = watchAppState(beat);
    return () => {
      clearInterval(timer);
      stop();
    };
  }, [me]);
}
