/*
 * Follows the acceptance mark in local storage through agreeing, restarting and reconnecting, with
 * both backend calls mocked. A mark is either the version in force, that version with an unsent
 * suffix, or an older one that counts for nothing. By default both calls fail as if offline, and
 * each test changes only what it needs.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { LEGAL_VERSION } from '@/lib/legal';
import { acceptTerms, termsAccepted } from '@/services/account/terms';

const backend = vi.hoisted(() => ({
  send: vi.fn<(version: string) => Promise<boolean>>(),
  read: vi.fn<(version: string) => Promise<boolean | null>>(),
}));
vi.mock('@/queries/account/terms', () => ({ sendAcceptance: backend.send, readAcceptance: backend.read }));

const KEY = 'zelko:terms:ann';
const mark = () => localStorage.getItem(KEY);
const offline = () => Promise.reject(new TypeError('Network request failed'));
/**
 * Never settles, so only the time limit can end the wait.
 */
const silence = () => new Promise<never>(() => {});

beforeEach(() => {
  localStorage.clear();
  backend.send.mockReset().mockImplementation(offline);
  backend.read.mockReset().mockImplementation(offline);
  vi.useFakeTimers();
});
afterEach(() => void vi.useRealTimers());

test('agreed to without a connection, the acceptance is sent as soon as there is one', async () => {
  await acceptTerms('ann');
  expect(mark()).toBe(`${LEGAL_VERSION}:unsent`);

  // Still offline at the next start: the user's word counts all the same.
  expect(await termsAccepted('ann')).toBe(true);
  // Sending again isn't awaited by termsAccepted, so the timers are run to let it finish before
  // the mark is read.
  await vi.runAllTimersAsync();
  expect(mark()).toBe(`${LEGAL_VERSION}:unsent`);

  backend.send.mockResolvedValue(true);
  expect(await termsAccepted('ann')).toBe(true);
  await vi.runAllTimersAsync();
  expect(mark()).toBe(LEGAL_VERSION);
  // An unsent mark is answered from the phone alone, before any read of the backend.
  expect(backend.read).not.toHaveBeenCalled();
});

test('a backend that does not answer keeps nobody waiting for more than ten seconds', async () => {
  backend.send.mockImplementation(silence);
  backend.read.mockImplementation(silence);
  const accepted = termsAccepted('ann');
  const agreed = acceptTerms('ann');
  // Both waits began at the same moment, so one step of ten seconds ends them together.
  await vi.advanceTimersByTimeAsync(10_000);
  expect(await accepted).toBeNull();
  await agreed;
  expect(mark()).toBe(`${LEGAL_VERSION}:unsent`);
});

// Only a yes replaces the old mark; a no or a null leaves it, so the backend is asked again next
// time.
test.each([
  ['known to the backend', true, true, LEGAL_VERSION],
  ['not accepted', false, false, '2020-01-01'],
  ['an unusable answer', null, null, '2020-01-01'],
])('the mark of older terms does not count: %s', async (_name, answer, expected, left) => {
  localStorage.setItem(KEY, '2020-01-01');
  backend.read.mockResolvedValue(answer);
  expect(await termsAccepted('ann')).toBe(expected);
  expect(backend.read).toHaveBeenCalledWith(LEGAL_VERSION);
  await vi.runAllTimersAsync();
  expect(mark()).toBe(left);
});
