/*
 * Plays the account service by hand to test which session wins at start: the service's answer, an
 * auth event or the one stored on the phone. The list of seen user ids, with null for nobody,
 * shows each report in order, so an extra or missing one fails the test. The clock is fake, which
 * makes the 1500 ms of patience exact.
 */
import type { AuthChangeEvent, Session } from '@supabase/supabase-js';
import { beforeEach, expect, test, vi } from 'vitest';
import { watchSession } from './watchSession';

const sessionOf = (id: string) => ({ user: { id } }) as Session;

beforeEach(() => {
  vi.useFakeTimers();
});

/** An account service whose answer and events the test gives by hand. */
function start(stored: Session | null) {
  // These three are set while watchSession runs, since it asks for the session and subscribes
  // before returning. The return below relies on that, as it copies their values.
  let answer!: (value: { data: { session: Session | null }; error: unknown }) => void;
  let fail!: (error: Error) => void;
  let tell!: (event: AuthChangeEvent, session: Session | null) => void;
  const seen: (string | null)[] = [];
  const stop = watchSession(
    {
      auth: {
        getSession: () =>
          new Promise((resolve, reject) => {
            answer = resolve;
            fail = reject;
          }),
        onAuthStateChange: (listener) => {
          tell = listener;
          return { data: { subscription: { unsubscribe: () => {} } } };
        },
      },
      readStored: async () => stored,
    },
    { onSession: (session) => seen.push(session?.user.id ?? null), onEvent: () => {} },
  );
  const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms);
  return { seen, stop, wait, tell, fail, answer };
}

test('an answer in time decides', async () => {
  const { seen, answer, wait } = start(sessionOf('stored'));
  answer({ data: { session: sessionOf('ann') }, error: null });
  // Goes well past the patience limit to show that the answer cleared the timer and the stored
  // session is never reported.
  await wait(5000);
  expect(seen).toEqual(['ann']);
});

test('a slow service: the stored session opens the app, the answer replaces it', async () => {
  const { seen, answer, wait } = start(sessionOf('stored'));
  await wait(1499);
  expect(seen).toEqual([]);
  await wait(1);
  expect(seen).toEqual(['stored']);
  // No session and no error is a definite answer, so it replaces the stored one.
  answer({ data: { session: null }, error: null });
  await wait(0);
  expect(seen).toEqual(['stored', null]);
});

test('a slow service with nothing stored keeps waiting', async () => {
  const { seen, answer, wait } = start(null);
  // An empty store isn't reported at 1500 ms, because the service hasn't answered yet. Once it
  // fails, nobody is left to wait for and null is reported.
  await wait(10_000);
  expect(seen).toEqual([]);
  answer({ data: { session: null }, error: new Error('offline') });
  await wait(0);
  expect(seen).toEqual([null]);
});

test.each([
  ['an error', (service: ReturnType<typeof start>) => service.answer({ data: { session: null }, error: {} })],
  ['a failure', (service: ReturnType<typeof start>) => service.fail(new Error('offline'))],
])('%s falls back to the stored session', async (_name, end) => {
  const service = start(sessionOf('stored'));
  end(service);
  await service.wait(0);
  expect(service.seen).toEqual(['stored']);
});

test('a sign-out is not undone by an earlier read of the phone', async () => {
  const { seen, tell, wait } = start(sessionOf('stored'));
  // This event without a session starts a read of the phone; the sign-out after it cancels that
  // read before it can report the stored session.
  tell('INITIAL_SESSION', null);
  tell('SIGNED_OUT', null);
  await wait(0);
  expect(seen).toEqual([null]);
});
