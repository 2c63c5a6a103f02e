/*
 * Tests how the session module decides who is signed in, from the stored session, the account
 * service's answer and its events. The service is mocked through `auth`, whose functions each test
 * can swap. The module keeps its state in top-level variables, so `launch` imports a new copy for
 * each case.
 */
import { beforeEach, expect, it, vi } from 'vitest';

const auth = vi.hoisted(() => ({
  getSession: (() => {}) as unknown as () => Promise<unknown>,
  tell: (_event: string, _session: unknown) => {},
}));
vi.mock('@/lib/backend/supabase', () => ({
  SESSION_KEY: 'sb-x-auth-token',
  supabase: {
    auth: {
      getSession: () => auth.getSession(),
      // Importing the module registers its listener, which lands in `auth.tell`; a test then fires
      // an event by calling it, so `launch` must come first.
      onAuthStateChange: (listener: typeof auth.tell) => {
        auth.tell = listener;
      },
      startAutoRefresh: async () => {},
    },
  },
}));

const ann = { user: { id: 'ann' }, access_token: 'a', refresh_token: 'r' };
const never = () => new Promise(() => {});

async function launch(stored?: unknown) {
  localStorage.clear();
  if (stored) localStorage.setItem('sb-x-auth-token', JSON.stringify(stored));
  // Storage is filled before the import, because the module calls `myUserId()` as it loads.
  vi.resetModules();
  return import('@/lib/user/session');
}

beforeEach(() => {
  auth.getSession = async () => ({ data: { session: null }, error: null });
});

it.each([
  ['a session', ann, 'ann'],
  ['a session of the older form', { currentSession: ann }, 'ann'],
  ['a session without a refresh token', { ...ann, refresh_token: '' }, null],
  ['a session without a person', { ...ann, user: null }, null],
])('knows who is there from %s on the phone, without asking anybody', async (_, stored, id) => {
  auth.getSession = never;
  const { myUserId, peekMyUserId } = await launch(stored);
  expect(await myUserId()).toBe(id);
  expect(peekMyUserId()).toBe(id);
});

it('opens with the stored person when the account service does not answer', async () => {
  auth.getSession = never;
  const { getCurrentUser } = await launch(ann);
  // Faked only after `launch`, so that the timer of `getCurrentUser` is the one advanced: at 1500
  // ms the wait ends and storage is read.
  vi.useFakeTimers();
  const answer = getCurrentUser();
  await vi.advanceTimersByTimeAsync(1500);
  vi.useRealTimers();
  expect(await answer).toEqual({ data: { user: { id: 'ann' } }, error: null });
});

it('believes a clean "signed out" at once, whatever is stored', async () => {
  const { getCurrentUser } = await launch(ann);
  expect(await getCurrentUser()).toEqual({ data: { user: null }, error: null });
});

it('hands on the error when nobody is stored either', async () => {
  const error = new Error('offline');
  auth.getSession = () => Promise.reject(error);
  const { getCurrentUser } = await launch();
  expect(await getCurrentUser()).toEqual({ data: { user: null }, error });
});

it('forgets the person when they sign out, and follows the next one', async () => {
  const { myUserId, peekMyUserId } = await launch(ann);
  await myUserId();
  auth.tell('SIGNED_OUT', null);
  expect(await myUserId()).toBeNull();
  expect(peekMyUserId()).toBeNull();
  auth.tell('SIGNED_IN', { user: { id: 'ben' } });
  // An empty event other than `SIGNED_OUT` is ignored, so ben stays.
  auth.tell('INITIAL_SESSION', null);
  expect(peekMyUserId()).toBe('ben');
});
