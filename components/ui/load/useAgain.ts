import { useIsFocused } from 'expo-router';
import { useEffect, useEffectEvent, useRef } from 'react';
import { isOnline, onConnectivityChange } from '@/lib/backend/connectivity';
import { watchAppState } from '@/platform/appState';

/** Calls `again` when the screen comes back into view, and while it is in view when the app or the line is back. */
export function useAgain(again: () => unknown) {
  const isFocused = useIsFocused();
  const wasAway = useRef(false);
  const run = useEffectEvent(again);

  useEffect(() => {
    if (isFocused && wasAway.current) run();
    wasAway.current = !isFocused;
    if (!isFocused) return;
    const stops = [
      onConnectivityChange(() => isOnline() && run()),
      watchAppState((phase) => phase === 'active' && run()),
    ];
    return () => {
      for (const stop of stops) stop();
    };
  }, [isFocused]);
}
