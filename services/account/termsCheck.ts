import { latest } from '@/lib/async/latest';
import { isOnline, onConnectivityChange } from '@/lib/backend/connectivity';
import { myUserId, peekMyUserId } from '@/lib/user/session';
import { termsAccepted } from '@/services/account/terms';

export interface TermsState {
  /** Whether the user still has to agree; `undefined` until that is known. */
  needed: boolean | undefined;
  userId: string | null;
}

export interface TermsCheck {
  /** Drops the answer of a check that is under way: the user has just agreed. */
  cancel: () => void;
  stop: () => void;
}

const RETRIES = [15_000, 45_000, 120_000];

/**
 * Finds out whether the user has to agree. Without an answer it lets them in, and asks again a few times and
 * whenever the connection comes back.
 */
export function startTermsCheck(onState: (state: TermsState) => void): TermsCheck {
  const checks = latest();
  let retries = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let needed = false;
  let unknown = false;

  const check = async () => {
    clearTimeout(timer);
    const isLatest = checks.start();
    const userId = peekMyUserId() ?? (await myUserId());
    if (!isLatest()) return;
    const accepted = userId ? await termsAccepted(userId) : true;
    if (!isLatest()) return;
    unknown = accepted === null;
    if (!unknown) needed = !accepted;
    onState({ needed, userId });
    if (unknown && retries < RETRIES.length) timer = setTimeout(check, RETRIES[retries++]);
  };

  const stopWatching = onConnectivityChange(() => {
    if (unknown && isOnline()) check();
  });
  check();

  return {
    cancel: checks.cancel,
    stop() {
      stopWatching();
      clearTimeout(timer);
      checks.cancel();
    },
  };
}
