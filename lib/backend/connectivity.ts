import { useSyncExternalStore } from 'react';
import { watchNetwork } from '@/platform/network';

let online = true;
let started = false;
const listeners = new Set<() => void>();

/** Follows the phone's connection from here on. Until its first report the app counts as online. */
export function startConnectivity() {
  if (started) return;
  started = true;
  watchNetwork(({ connected, reachable }) => {
    // Not known yet is not a no: the report of reachability often comes seconds later.
    const next = connected !== false && reachable !== false;
    if (next === online) return;
    online = next;
    for (const listener of [...listeners]) listener();
  });
}

export const isOnline = (): boolean => online;

/** Runs after every change; `isOnline()` tells the new state. */
export function onConnectivityChange(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

export const useOnline = (): boolean => useSyncExternalStore(onConnectivityChange, isOnline, isOnline);
