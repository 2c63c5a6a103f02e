import { ApiError } from '../http.ts';

const WINDOW_MS = 5 * 60_000;
const GUESSES = 10;
const BY_ONE_CALLER = 30;

/** Counts tries by name, and refuses those beyond `most` in five minutes. */
function tally(most: number) {
  const tries = new Map<string, number[]>();
  return {
    add(name: string) {
      const since = Date.now() - WINDOW_MS;
      const recent = (tries.get(name) ?? []).filter((at) => at > since);
      if (recent.length >= most)
        throw new ApiError(429, 'over_request_rate_limit', 'Request rate limit reached');
      tries.delete(name);
      tries.set(name, [...recent, Date.now()]);
      // The list stands in the order of last tries: what is over leads it.
      for (const [other, times] of tries) {
        if ((times.at(-1) ?? 0) > since) break;
        tries.delete(other);
      }
    },
    takeBack: (name: string) => void tries.get(name)?.pop(),
    forget: (name: string) => void tries.delete(name),
  };
}

/** Stops guessing: after ten wrong tries for one address in five minutes all tries for it are refused. */
export function guessGuard() {
  const wrong = tally(GUESSES);
  return async <T>(address: string, attempt: () => Promise<T>): Promise<T> => {
    // Counted before it is known, so that many at once don't all pass.
    wrong.add(address);
    const result = await attempt();
    wrong.forget(address);
    return result;
  };
}

/** One limit for the sign-ups, mails, codes and wrong passwords of a caller. `null` is nobody to count. */
export function callerLimit() {
  const tries = tally(BY_ONE_CALLER);
  const count = (caller: string | null) => {
    if (caller) tries.add(caller);
  };
  return {
    count,
    /** Counts the attempt only when it fails. */
    async ifWrong<T>(caller: string | null, attempt: () => Promise<T>): Promise<T> {
      count(caller);
      const result = await attempt();
      if (caller) tries.takeBack(caller);
      return result;
    },
  };
}
