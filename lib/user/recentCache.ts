import { onUserChange, userKv } from '@/lib/user/userStore';

const WRITE_AFTER_MS = 1500;

interface Options<Value, Stored> {
  key: string;
  /** How many entries the phone keeps, the newest ones. */
  most: number;
  store: (key: string, value: Value) => Stored;
  revive: (stored: Stored) => [key: string, value: Value] | null;
}

/** A cache that answers from memory at once and survives a restart. It is one person's, and goes with them. */
export function recentCache<Value, Stored>({ key, most, store, revive }: Options<Value, Stored>) {
  const entries = new Map<string, Value>();
  let warming: Promise<void> | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;

  onUserChange(() => {
    entries.clear();
    warming = undefined;
    clearTimeout(timer);
    timer = undefined;
  });

  async function readPhone(): Promise<void> {
    try {
      const stored: Stored[] = JSON.parse((await userKv.getItem(key)) ?? '[]');
      for (const item of stored) {
        const entry = revive(item);
        if (entry && !entries.has(entry[0])) entries.set(...entry);
      }
    } catch {
      // Only a cache: it begins empty.
    }
  }

  async function write(): Promise<void> {
    timer = undefined;
    try {
      // What was stored and not yet read must not fall out.
      await cache.warm();
      const newest = [...entries].slice(-most).map(([name, value]) => store(name, value));
      await userKv.setItem(key, JSON.stringify(newest));
    } catch {
      // Only a cache: the next start asks again.
    }
  }

  const cache = {
    get: (name: string): Value | undefined => entries.get(name),
    has: (name: string): boolean => entries.has(name),
    set(name: string, value: Value): void {
      entries.delete(name);
      entries.set(name, value);
      timer ??= setTimeout(write, WRITE_AFTER_MS);
    },
    /** Reads what the phone holds, once. */
    warm(): Promise<void> {
      warming ??= readPhone();
      return warming;
    },
  };
  return cache;
}
