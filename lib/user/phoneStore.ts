import { useSyncExternalStore } from 'react';
import type { PhoneKey } from '@/lib/user/userStore';
import { getItem, setItem } from '@/platform/kv';

interface PhoneStore<T> {
  /** The value now; the first call begins to read the phone. */
  get(): T;
  set(next: T): void;
  load(): Promise<void>;
  subscribe(listener: () => void): () => void;
}

/** A setting of the phone itself, the same whoever is signed in. (`userStore` is for what belongs to a person.) */
export function phoneStore<T>(options: {
  key: PhoneKey;
  initial: T;
  /** Understands what was stored, by whatever version of the app; nothing for what makes no sense. */
  parse: (text: string) => T | undefined;
  format?: (value: T) => string;
}): PhoneStore<T> {
  const { key, initial, parse, format = JSON.stringify } = options;
  let value = initial;
  let loading: Promise<void> | undefined;
  /** A choice made while the phone is still being read is newer than what the read brings. */
  let chosen = false;
  const listeners = new Set<() => void>();

  const show = (next: T) => {
    value = next;
    for (const listener of [...listeners]) listener();
  };

  async function read() {
    try {
      const text = await getItem(key);
      const stored = text === null ? undefined : parse(text);
      if (stored !== undefined && !chosen) show(stored);
    } catch {
      // Unreadable: the first value stays.
    }
  }
  const load = () => {
    loading ??= read();
    return loading;
  };

  return {
    get() {
      load();
      return value;
    },
    set(next) {
      chosen = true;
      show(next);
      // What the phone cannot store holds until the app is closed.
      setItem(key, format(next)).catch(() => {});
    },
    load,
    subscribe(listener) {
      listeners.add(listener);
      load();
      return () => void listeners.delete(listener);
    },
  };
}

/** For components: the value, drawn again when it changes. */
export const usePhoneStore = <T>(store: PhoneStore<T>): T =>
  useSyncExternalStore(store.subscribe, store.get, store.get);
