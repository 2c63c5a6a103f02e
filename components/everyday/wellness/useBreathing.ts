import { useEffect, useState } from 'react';
import { showError } from '@/lib/feedback/dialogs';
import { selection, success } from '@/lib/feedback/haptics';
import { keepAwake } from '@/platform/keepAwake';
import { recordMeditation } from '@/queries/everyday/wellness';
import { type BreathingPattern, breathAt } from './breathing';
import { reloadLogs } from './logs';

const TICK_MS = 200;
const SHORTEST_SECONDS = 15;

interface Session {
  pattern: BreathingPattern;
  seconds: number;
  startedAt: number;
  hasEnded: boolean;
}

/** By the clock and not by counting ticks, so that time away from the app counts. */
const elapsedIn = ({ startedAt, seconds }: Session) =>
  Math.min(seconds, Math.max(0, Date.now() - startedAt) / 1000);

/** Ends a session, once, and logs it if it was long enough. */
function end(session: Session, onFailure?: (error: unknown) => void) {
  const elapsed = elapsedIn(session);
  const isLogged = !session.hasEnded && elapsed >= SHORTEST_SECONDS;
  session.hasEnded = true;
  if (!isLogged) return null;
  const result = { seconds: Math.round(elapsed), completed: elapsed >= session.seconds };
  recordMeditation(result.seconds, `breathing:${session.pattern.key}`, result.completed).then(({ error }) =>
    error ? onFailure?.(error) : reloadLogs(),
  );
  return result;
}

/** A guided session: where it is while it runs, and how the last one ended. */
export function useBreathing() {
  const [session, setSession] = useState<Session | null>(null);
  const [elapsed, setElapsed] = useState(0);
  const [result, setResult] = useState<ReturnType<typeof end>>(null);
  const breath = session && breathAt(session.pattern, elapsed);

  function stop() {
    if (!session || session.hasEnded) return;
    const ended = end(session, (error) => showError('Could not save the session', error));
    if (ended?.completed) success();
    setResult(ended);
    setSession(null);
  }

  useEffect(() => {
    if (!session) return;
    const release = keepAwake('wellness-breathe');
    const ticker = setInterval(() => {
      const now = elapsedIn(session);
      if (now < session.seconds) setElapsed(now);
      else stop();
    }, TICK_MS);
    return () => {
      clearInterval(ticker);
      release();
      // The screen was left in the middle.
      end(session);
    };
  }, [session]);

  useEffect(() => {
    if (breath) selection();
  }, [breath?.step]);

  function start(pattern: BreathingPattern, minutes: number) {
    setResult(null);
    setElapsed(0);
    setSession({ pattern, seconds: minutes * 60, startedAt: Date.now(), hasEnded: false });
  }

  return { breath, remaining: (session?.seconds ?? 0) - elapsed, result, start, stop };
}
