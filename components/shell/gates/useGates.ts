/*
 * Decides what stands between a signed-in person and the app beyond the app lock: an owed second
 * factor or a suspension. Each of these raises a named hold, and the ban state is fed by one watch
 * that lives as long as the component. Suspension signals, returns to the foreground and auth
 * events all lead to that same watch, which reports back through `setBan`.
 */
import type { AuthChangeEvent, Session } from '@supabase/supabase-js';
import { createContext, useEffect, useRef, useState } from 'react';
import { onSuspensionSignal } from '@/lib/backend/suspension';
import { useHold } from '@/lib/tips/pageTips';
import { owesSecondFactor } from '@/lib/user/mfaGate';
import { myUserId } from '@/lib/user/session';
import { watchAppState } from '@/platform/appState';
import { type Ban, banWatch } from '@/services/account/banWatch';
import { runSessionJobs, runSignInJobs } from '@/services/start/startJobs';

export const SuspendedContext = createContext(false);

async function findBan() {
  const userId = await myUserId();
  // Signed out counts as a known answer, not as a failed lookup.
  if (!userId) return { ban: null, known: true };
  const { getActiveGlobalBan } = await import('@/queries/settings/safety');
  return getActiveGlobalBan(userId);
}

/** Whether the sign-in still owes its second factor. Also leaves an account that another device signs out here. */
export function useSessionGate(session: Session | null): boolean {
  const owed = owesSecondFactor(session);
  useHold('mfa', owed);

  const userId = session?.user.id;
  // Depends on the id and not on the session object, so a renewed session of the same person
  // doesn't restart the follower.
  useEffect(() => {
    if (!userId) return;
    let isHere = true;
    let stop: (() => void) | undefined;
    import('@/services/account/deviceCheck').then(({ followThisSession }) => {
      // The import may finish after the cleanup ran; a follower started then would have nobody to
      // stop it.
      if (isHere) stop = followThisSession();
    });
    return () => {
      isHere = false;
      stop?.();
    };
  }, [userId]);

  return owed;
}

/** What stands between a signed-in person and the app, beside the lock: a suspension. */
export function useGates(covered: boolean) {
  const [ban, setBan] = useState<Ban | null>(null);
  // Lets `onAuthEvent` reach the watch that the effect creates.
  const bans = useRef<ReturnType<typeof banWatch>>(undefined);

  useEffect(() => {
    const watch = banWatch({ findBan, onBan: setBan });
    bans.current = watch;
    watch.check(true);
    const stopSignals = onSuspensionSignal(() => watch.check());
    const stopPhases = watchAppState((phase) => phase === 'active' && watch.check());
    return () => {
      stopSignals();
      stopPhases();
      watch.stop();
    };
  }, []);

  useHold('app-lock', covered);
  useHold('suspended', ban !== null);

  const onAuthEvent = (event: AuthChangeEvent, session: Session | null) => {
    if (event === 'SIGNED_OUT') bans.current?.clear();
    if (!session) return;
    // The account service waits for its listeners, and these jobs need the account service.
    setTimeout(() => {
      if (event === 'SIGNED_IN') runSignInJobs();
      // A renewed token, for example, skips this and runs the session jobs alone.
      if (event === 'SIGNED_IN' || event === 'MFA_CHALLENGE_VERIFIED') bans.current?.check(true);
      runSessionJobs();
    }, 0);
  };

  return { ban, onAuthEvent };
}
