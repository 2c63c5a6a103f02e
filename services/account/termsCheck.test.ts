/*
 * Drives the terms check with a fake clock, a mocked answer and a hand-operated connection, and
 * records each reported state in order. An answer of null means nobody could tell, which lets the
 * user in and schedules another try. The check starts its first question by itself, so tests
 * advance by zero seconds to let it finish.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { startTermsCheck, type TermsCheck } from '@/services/account/termsCheck';

const phone = vi.hoisted(() => ({
  user: 'ann' as string | null,
  online: false,
  reconnect: () => {},
  accepted: vi.fn<() => Promise<boolean | null>>(),
}));
vi.mock('@/lib/user/session', () => ({ peekMyUserId: () => phone.user, myUserId: async () => phone.user }));
vi.mock('@/services/account/terms', () => ({ termsAccepted: phone.accepted }));
vi.mock('@/lib/backend/connectivity', () => ({
  isOnline: () => phone.online,
  onConnectivityChange: (listener: () => void) => {
    // Keeps the listener so that a test can play the connection change itself; unsubscribing puts
    // an empty function back.
    phone.reconnect = listener;
    return () => {
      phone.reconnect = () => {};
    };
  },
}));

let needed: (boolean | undefined)[];
let check: TermsCheck;
const start = () => {
  check = startTermsCheck((state) => needed.push(state.needed));
};
const pass = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000);

beforeEach(() => {
  vi.useFakeTimers();
  needed = [];
  Object.assign(phone, { user: 'ann', online: false });
  phone.accepted.mockReset().mockResolvedValue(null);
});
afterEach(() => {
  check.stop();
  vi.useRealTimers();
});

test('without an answer people are let in, and asked later over whatever is open', async () => {
  start();
  await pass(0);
  expect(needed).toEqual([false]);
  await pass(15);
  phone.accepted.mockResolvedValue(false);
  // The tries fall at 0, 15 and 60 s. The third gets a real answer, so no further one is
  // scheduled.
  await pass(45);
  expect(needed).toEqual([false, false, true]);
  await pass(600);
  expect(phone.accepted).toHaveBeenCalledTimes(3);
});

test('it gives up after three tries until the connection comes back', async () => {
  start();
  await pass(3600);
  // The first question plus retries at 15, 60 and 180 s.
  expect(phone.accepted).toHaveBeenCalledTimes(4);
  // A change that leaves the phone offline must not trigger a question.
  phone.reconnect();
  expect(phone.accepted).toHaveBeenCalledTimes(4);
  phone.online = true;
  phone.reconnect();
  await pass(0);
  expect(phone.accepted).toHaveBeenCalledTimes(5);
});

test('an answer that comes after the user agreed does not bring the gate back', async () => {
  let answer = (_accepted: boolean) => {};
  phone.accepted.mockReturnValue(new Promise((resolve) => (answer = resolve)));
  start();
  await pass(0);
  // The question is already out, so cancelling has to make its answer stale: no state is reported
  // and no retry set.
  check.cancel();
  answer(false);
  await pass(0);
  expect(needed).toEqual([]);
});

test('nobody signed in, nothing to agree to', async () => {
  phone.user = null;
  start();
  await pass(0);
  expect(needed).toEqual([false]);
  expect(phone.accepted).not.toHaveBeenCalled();
});
