// The backend refuses everything a suspended account asks. Whoever hears the signal looks up why.

const listeners = new Set<() => void>();
let suspended = false;

export function signalSuspension() {
  for (const listener of [...listeners]) {
    try {
      listener();
    } catch {}
  }
}

export function onSuspensionSignal(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

/** What the last check of bans found. */
export const isSuspendedNow = () => suspended;

export function setSuspendedNow(flag: boolean) {
  suspended = flag;
}
