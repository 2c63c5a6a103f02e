import { useSyncExternalStore } from 'react';
import * as kv from '@/platform/kv';

// Everything that belongs to the signed-in person passes through here, so that the next person on the same
// phone finds nothing of it. The person leaves memory at once. What the phone holds stays for them (unsent
// texts survive a session that ran out) until they sign out properly or somebody else signs in.

/** Tells whose data the phone holds. */
const OWNER_KEY = 'tolvek:owner';

/** Every key of the app begins with one of these. */
const APP_KEYS = ['tolvek:', 'zelko:', 'cache:', 'outbox:', 'notif:'] as const;

/** What belongs to the phone, whoever uses it. Every other key of the app is a person's, and goes with them. */
const PHONE_KEYS = [
  OWNER_KEY,
  'notif:strayToken',
  'tolvek:appLock',
  'tolvek:deviceId',
  'tolvek:onboarded',
  'tolvek:passwordReset',
  'tolvek:themePrefs:',
  'zelko:chatListSwipe:',
  'zelko:emojiStyle:',
  'zelko:pageTips:',
  'zelko:sound:',
  'zelko:terms:',
  'zelko:textLook:',
  'zelko:update:',
  'zelko:upkeep:',
  'zelko:whatsNew:',
] as const;

export type AppKey = `${(typeof APP_KEYS)[number]}${string}`;
export type PhoneKey = `${(typeof PHONE_KEYS)[number]}${string}`;

const beginsWithOne = (key: string, beginnings: readonly string[]) =>
  beginnings.some((beginning) => key.startsWith(beginning));

const isPersonal = (key: string) => beginsWithOne(key, APP_KEYS) && !beginsWithOne(key, PHONE_KEYS);

/** `undefined` until the session was read for the first time. */
let currentUser: string | null | undefined;
/** Grows with each change of person; work that began under another number is out of date. */
let reign = 0;
/** Reads and writes wait for a purge that is under way, else it would take the new person's values along. */
let cleared: Promise<void> = Promise.resolve();
const changeListeners = new Set<(userId: string | null) => void>();

/** Runs whenever the signed-in person changes or leaves: the place to empty a map or a timer. */
export function onUserChange(listener: (userId: string | null) => void): () => void {
  changeListeners.add(listener);
  return () => changeListeners.delete(listener);
}

function tellListeners(userId: string | null) {
  for (const listener of [...changeListeners]) listener(userId);
}

/**
 * For work that waits for an answer: take the check before, look at it after.
 *
 *     const samePerson = stillSignedIn();
 *     const rows = await getRows();
 *     if (samePerson()) cache.set(id, rows);
 */
export function stillSignedIn(): () => boolean {
  const mine = reign;
  return () => mine === reign;
}

/** Told by the session alone. The same person again changes nothing. */
export function setStoreUser(userId: string | null): Promise<void> {
  if (userId === currentUser) return cleared;
  // At the start memory holds at most what was just read from the phone, usually for this very person.
  const atStart = currentUser === undefined;
  currentUser = userId;
  if (!atStart) reign++;
  if (userId) cleared = cleared.then(() => takeOver(userId, atStart));
  if (!atStart) tellListeners(userId);
  return cleared;
}

async function takeOver(userId: string, atStart: boolean) {
  try {
    const owner = await kv.getItem(OWNER_KEY);
    if (owner === userId) return;
    // Data that nobody is known to own counts as the person's only when they were here all along.
    if (owner || !atStart) {
      if (atStart) reign++;
      await removePersonalKeys();
      if (atStart) tellListeners(userId);
    }
    await kv.setItem(OWNER_KEY, userId);
  } catch {
    // All reads wait for this, so it must end. The owner is not noted then, and the next start looks again.
  }
}

async function removePersonalKeys() {
  await kv.multiRemove((await kv.getAllKeys()).filter(isPersonal));
}

/** Removes every personal key from the phone and empties memory; part of a proper sign-out. */
export function purgeUserData(): Promise<void> {
  reign++;
  cleared = cleared.then(async () => {
    try {
      await removePersonalKeys();
      await kv.removeItem(OWNER_KEY);
    } catch {
      // The owner stays noted, so what is left is removed when somebody else signs in.
    }
  });
  tellListeners(null);
  return cleared;
}

/**
 * The phone's key-value store for personal values under keys of their own (a draft for each chat, say).
 * Reads and writes that outlive their person do nothing.
 */
export const userKv = {
  async getItem(key: string): Promise<string | null> {
    const mine = reign;
    await cleared;
    const value = mine === reign ? await kv.getItem(key) : null;
    return mine === reign ? value : null;
  },
  async setItem(key: string, value: string): Promise<void> {
    const mine = reign;
    await cleared;
    if (mine === reign) await kv.setItem(key, value);
  },
  async removeItem(key: string): Promise<void> {
    const mine = reign;
    await cleared;
    if (mine === reign) await kv.removeItem(key);
  },
  async multiGet(keys: string[]): Promise<[string, string | null][]> {
    const mine = reign;
    await cleared;
    const entries = mine === reign ? await kv.multiGet(keys) : [];
    return mine === reign ? entries : keys.map((key) => [key, null]);
  },
  async multiRemove(keys: string[]): Promise<void> {
    const mine = reign;
    await cleared;
    if (mine === reign) await kv.multiRemove(keys);
  },
  async keysWith(beginning: string): Promise<string[]> {
    await cleared;
    return (await kv.getAllKeys()).filter((key) => key.startsWith(beginning));
  },
};

interface UserStore<T> {
  /** The value now; the initial one until `load` has read the phone. */
  get(): T;
  /** Replaces the value, in memory at once and then on the phone. */
  set(next: T): void;
  /** Changes the stored value: waits until it was read, so that nothing is saved over what wasn't loaded. */
  update(change: (now: T) => T): Promise<T>;
  /** Reads the phone, once for each person. */
  load(): Promise<T>;
  subscribe(listener: (value: T) => void): () => void;
}

interface UserStoreOptions<T> {
  initial: () => T;
  /** Keeps the value on the phone, as JSON under this key; without it the value lives in memory only. */
  key?: AppKey;
  /** Checks or completes what was stored, possibly by an older version of the app. */
  revive?: (stored: unknown) => T;
}

/** A value that belongs to the signed-in person. It is empty again as soon as somebody else is. */
export function userStore<T>({ initial, key, revive }: UserStoreOptions<T>): UserStore<T> {
  let value = initial();
  let loading: Promise<void> | undefined;
  /** Whether the value is newer than what the phone holds, or was read from there. */
  let read = false;
  let wanted = false;
  const listeners = new Set<(value: T) => void>();

  const show = (next: T) => {
    value = next;
    for (const listener of [...listeners]) listener(next);
  };

  onUserChange((userId) => {
    loading = undefined;
    read = false;
    show(initial());
    if (userId && wanted) store.load();
  });

  const store: UserStore<T> = {
    get: () => value,
    set(next) {
      read = true;
      show(next);
      // What the phone cannot store holds until the app is closed.
      if (key) userKv.setItem(key, JSON.stringify(next)).catch(() => {});
    },
    async update(change) {
      // Without a wait where it isn't needed: the caller may look at the value on the next line.
      if (key && !read) {
        const mine = reign;
        await store.load();
        if (mine !== reign) return value;
      }
      store.set(change(value));
      return value;
    },
    async load() {
      wanted = true;
      loading ??= readPhone();
      await loading;
      return value;
    },
    subscribe(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };

  async function readPhone() {
    if (!key) return;
    const mine = reign;
    const text = await userKv.getItem(key).catch(() => null);
    if (read || mine !== reign) return;
    read = true;
    if (text === null) return;
    try {
      const stored: unknown = JSON.parse(text);
      show(revive ? revive(stored) : (stored as T));
    } catch {
      // An unreadable copy counts as none.
    }
  }

  return store;
}

/** For components: the value, or a part of it, drawn again when it changes. */
export function useUserStore<T>(store: UserStore<T>): T;
export function useUserStore<T, Part>(store: UserStore<T>, pick: (value: T) => Part): Part;
export function useUserStore<T, Part>(store: UserStore<T>, pick?: (value: T) => Part): T | Part {
  const snapshot = () => (pick ? pick(store.get()) : store.get());
  return useSyncExternalStore<T | Part>(store.subscribe, snapshot, snapshot);
}
