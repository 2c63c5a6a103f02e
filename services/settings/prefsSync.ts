import { isOnline, onConnectivityChange, startConnectivity } from '@/lib/backend/connectivity';
import { prefsRecord as record } from '@/lib/settings/prefs';
import { DEFAULT_PRIVACY, type PrefKey, type UserPrefs } from '@/lib/settings/userPrefs';
import { getCurrentUser, peekMyUserId } from '@/lib/user/session';
import { onUserChange, stillSignedIn, userStore } from '@/lib/user/userStore';
import { watchAppState } from '@/platform/appState';
import { setRightToLeft } from '@/platform/direction';
import { getPrivacySettings, updatePrivacySettings } from '@/queries/people/users';

// A setting changes on the phone first. It stays pending, also over restarts, until the backend has taken it,
// and until then the phone's value counts. Only pending settings are written: this phone may know the others
// from last week, while the person changed them on another device yesterday.

const pending = userStore<PrefKey[]>({
  key: 'zelko:prefs:pending:v1',
  initial: () => [],
  revive: (stored) => (Array.isArray(stored) ? stored.filter((key) => key in DEFAULT_PRIVACY) : []),
});

/** `synced` without an `error` is false when nobody is signed in. */
export interface PrefsSyncResult {
  synced: boolean;
  error?: string;
}

const same = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);

const keysThatDiffer = (a: Partial<UserPrefs>, b: Partial<UserPrefs>) =>
  (Object.keys(a) as PrefKey[]).filter((key) => !same(a[key], b[key]));

const only = (keys: readonly PrefKey[], values: UserPrefs): Partial<UserPrefs> =>
  Object.fromEntries(keys.map((key) => [key, values[key]]));

const loaded = () => Promise.all([record.load(), pending.load()]);

/** Changes settings: at once on this phone, then on the backend. */
export async function savePrefs(patch: Partial<UserPrefs>): Promise<PrefsSyncResult> {
  await loaded();
  const changed = keysThatDiffer(patch, record.get());
  record.set({ ...record.get(), ...patch });
  setRightToLeft(record.get().prefer_rtl_layout);
  if (changed.length) pending.set([...new Set([...pending.get(), ...changed])]);
  return flushPrefs();
}

let flushing: Promise<PrefsSyncResult> | undefined;

/** Writes what is pending. Calls during a write get its result, which covers what they changed too. */
export function flushPrefs(): Promise<PrefsSyncResult> {
  if (flushing) return flushing;
  const flush = writePending()
    .catch((error): PrefsSyncResult => ({ synced: false, error: error?.message ?? String(error) }))
    .finally(() => {
      if (flushing === flush) flushing = undefined;
    });
  flushing = flush;
  return flush;
}

async function writePending(): Promise<PrefsSyncResult> {
  await loaded();
  while (pending.get().length) {
    const samePerson = stillSignedIn();
    const { data } = await getCurrentUser();
    if (!data.user || !samePerson()) return { synced: false };
    const sent = only(pending.get(), record.get());
    const { error } = await updatePrivacySettings(data.user.id, sent);
    if (!samePerson()) return { synced: false };
    if (error) return { synced: false, error: error.message };
    // A setting that was changed again meanwhile goes out once more. The snooze has its own way.
    const isDone = (key: PrefKey) =>
      key === 'snooze_until' || (key in sent && same(sent[key], record.get()[key]));
    pending.set(pending.get().filter((key) => !isDone(key)));
  }
  return { synced: true };
}

/** A read that is on its way for `loadPrefs`. At a start the theme wants the same row in the same moment. */
let reading: { userId: string; answer: ReturnType<typeof getPrivacySettings> } | undefined;

/** Reads the stored settings and puts those on top that are still pending here. */
export async function loadPrefs(): Promise<void> {
  const samePerson = stillSignedIn();
  const { data } = await getCurrentUser();
  await loaded();
  if (!data.user || !samePerson()) return;
  const before = record.get();
  const mine = { userId: data.user.id, answer: getPrivacySettings(data.user.id) };
  reading = mine;
  const answer = await mine.answer.finally(() => {
    if (reading === mine) reading = undefined;
  });
  if (!answer.data || !samePerson()) return;
  const next: Record<string, unknown> = { ...DEFAULT_PRIVACY };
  for (const key of Object.keys(DEFAULT_PRIVACY) as PrefKey[]) {
    if (answer.data[key] !== null && answer.data[key] !== undefined) next[key] = answer.data[key];
  }
  // What was changed while the answer was on its way is newer than the answer.
  const here = record.get();
  for (const key of [...pending.get(), ...keysThatDiffer(here, before)]) next[key] = here[key];
  record.set(next as UserPrefs);
  setRightToLeft(record.get().prefer_rtl_layout);
  if (pending.get().length) flushPrefs();
}

/** Settings changed on this phone that the backend hasn't taken yet. */
export async function pendingPrefKeys(): Promise<Set<PrefKey>> {
  return new Set(await pending.load());
}

/** The backend's settings, with the keys that it doesn't know the newest value of. */
export async function readSettings(userId: string) {
  const keys = await pendingPrefKeys();
  const { data } = await (reading?.userId === userId ? reading.answer : getPrivacySettings(userId));
  return { row: data, pending: keys };
}

let started = false;
let readFor: string | null = null;

/** A start and the news of who is signed in come in either order. */
function readOnceFor(userId: string | null) {
  if (userId && userId !== readFor) loadPrefs();
  readFor = userId;
}

/** Shows the phone's copy, then the backend's, and from then on sends what is pending whenever it can. */
export function startPrefs() {
  record.load();
  readOnceFor(peekMyUserId());
  if (started) return;
  started = true;
  const retry = () => {
    if (pending.get().length && isOnline()) flushPrefs();
  };
  startConnectivity();
  onConnectivityChange(retry);
  watchAppState((phase) => {
    if (phase === 'active') retry();
  });
}

onUserChange((userId) => {
  flushing = undefined;
  if (started) readOnceFor(userId);
});
