/*
 * Reads the browser's connection flags into a `NetworkState`, afresh at each online or offline
 * event.
 */
import type { NetworkState } from './network';

export type { NetworkState };

const KNOWN = ['wifi', 'cellular', 'ethernet', 'none'] as const;

function read(): NetworkState {
  const connected = typeof navigator === 'undefined' || navigator.onLine !== false;
  // When the browser gives no type, or one outside `KNOWN`, a connected device reads as "unknown".
  const type = (navigator as { connection?: { type?: string } }).connection?.type;
  return {
    connected,
    reachable: connected ? null : false,
    type: connected ? (KNOWN.find((known) => known === type) ?? 'unknown') : 'none',
  };
}

/** Tells the present state first, then every change. */
export function watchNetwork(listener: (state: NetworkState) => void): () => void {
  const tell = () => listener(read());
  // Runs before the stop function is returned, so the listener can't use that yet.
  tell();
  if (typeof window === 'undefined') return () => {};
  window.addEventListener('online', tell);
  window.addEventListener('offline', tell);
  return () => {
    window.removeEventListener('online', tell);
    window.removeEventListener('offline', tell);
  };
}
