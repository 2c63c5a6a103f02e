// Whether a call between two people is set up on this phone. The call itself tells; others follow it.

let active = false;
const listeners = new Set<(active: boolean) => void>();

export const isCallActive = (): boolean => active;

export function setCallActive(next: boolean) {
  if (next === active) return;
  active = next;
  for (const listener of [...listeners]) {
    try {
      listener(next);
    } catch {
      // One follower's trouble is neither the call's nor the others'.
    }
  }
}

export function subscribeToCallState(listener: (active: boolean) => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}
