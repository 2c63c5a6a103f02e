// The backend refuses everything that a suspended account asks, and everything from a session that another device
// has ended. Whoever hears the signal looks up why.

function signal() {
  const listeners = new Set<() => void>();
  return {
    send() {
      for (const listener of [...listeners]) {
        try {
          listener();
        } catch {
          // The others still hear it, and the request that brought it must not fail.
        }
      }
    },
    listen(listener: () => void): () => void {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
}

const suspension = signal();
export const signalSuspension = suspension.send;
export const onSuspensionSignal = suspension.listen;

const endedSession = signal();
export const signalEndedSession = endedSession.send;
export const onEndedSessionSignal = endedSession.listen;

let suspended = false;

/** What the last check of bans found. */
export const isSuspendedNow = () => suspended;

export function setSuspendedNow(flag: boolean) {
  suspended = flag;
}
