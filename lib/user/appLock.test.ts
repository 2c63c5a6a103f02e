/*
 * Checks when the app lock closes, at launch and on return, and that the system's own prompt isn't
 * taken for leaving. The platform modules are replaced by one object that the tests change by
 * hand, while settings and the time of leaving go through localStorage. The clock is fixed, so
 * times of leaving can be written as plain numbers.
 */
import { beforeEach, expect, test, vi } from 'vitest';

/**
 * Hoisted, because vi.mock is moved above the imports and its factories need this object by then.
 */
const phone = vi.hoisted(() => ({
  active: true,
  isOwner: true,
  listeners: new Set<(phase: 'active' | 'background') => void>(),
}));
vi.mock('@/platform/appState', () => ({
  isActive: () => phone.active,
  watchAppState: (listener: (phase: 'active' | 'background') => void) => {
    phone.listeners.add(listener);
    return () => phone.listeners.delete(listener);
  },
}));
vi.mock('@/platform/localAuth', () => ({
  askOwner: async () => phone.isOwner,
  hasBiometrics: async () => true,
}));

type Lock = typeof import('./appLock');

/** The app after a fresh start, with these values on the phone. */
async function start(stored: Record<string, string> = {}): Promise<Lock> {
  // The names in stored are the ends of the keys: Enabled becomes tolvek:appLockEnabled. Each
  // start wipes the storage, so a test that starts twice has to hand over what should survive.
  localStorage.clear();
  for (const [key, value] of Object.entries(stored)) localStorage.setItem(`tolvek:appLock${key}`, value);
  vi.resetModules();
  const lock = await import('./appLock');
  // noteAppLeft and shouldLockOnReturn read the settings without waiting, so before this they
  // would see the defaults, with the lock off.
  await lock.loadAppLock();
  return lock;
}

const move = (phase: 'active' | 'background') => {
  phone.active = phase === 'active';
  // Loops over a copy, since a listener of endPrompt removes itself while it is being called.
  for (const listener of [...phone.listeners]) listener(phase);
};

beforeEach(() => {
  vi.useFakeTimers({ now: 1_700_000_000_000 });
  phone.active = true;
  phone.isOwner = true;
});

// An empty timeout reads as 0, because Number('') is 0, whereas a missing one or a word gives NaN
// and falls back to a minute. Only '1' switches the lock on, and only '0' stops the hiding.
test.each([
  [{}, { enabled: false, timeoutMs: 60_000, hideInSwitcher: true }],
  [
    { Enabled: '1', Timeout: '300000' },
    { enabled: true, timeoutMs: 300_000, hideInSwitcher: true },
  ],
  [
    { Enabled: 'yes', Timeout: 'soon' },
    { enabled: false, timeoutMs: 60_000, hideInSwitcher: true },
  ],
  [
    { Timeout: '', HideSwitcher: '0' },
    { enabled: false, timeoutMs: 0, hideInSwitcher: false },
  ],
])('%j on the phone reads as %j', async (stored, config) => {
  expect((await start(stored)).getAppLockConfig()).toEqual(config);
});

// The clock stands at 1700000000000, so 1699999940000 is exactly 60,000 ms ago, and the limit
// itself already locks. A missing or unreadable time locks too, as does one in the future, where
// the time away is negative.
test.each([
  ['off', { AwayAt: '1' }, false],
  ['never left', { Enabled: '1' }, true],
  ['left 59 s ago', { Enabled: '1', AwayAt: '1699999941000' }, false],
  ['left a minute ago', { Enabled: '1', AwayAt: '1699999940000' }, true],
  ['left in the future', { Enabled: '1', AwayAt: '1700000001000' }, true],
  ['unreadable time', { Enabled: '1', AwayAt: 'x' }, true],
])('at launch, %s: locks %s', async (_name, stored, locks) => {
  expect(await (await start(stored)).shouldLockOnLaunch()).toBe(locks);
});

test.each([
  [59_999, false],
  [60_000, true],
])('a return after %s ms locks: %s', async (away, locks) => {
  const lock = await start({ Enabled: '1' });
  expect(lock.shouldLockOnReturn()).toBe(false);
  lock.noteAppLeft();
  vi.advanceTimersByTime(away);
  expect(lock.shouldLockOnReturn()).toBe(locks);
});

test('the trip to the passcode screen is no leaving, but going away right after it is', async () => {
  const lock = await start({ Enabled: '1', Timeout: '0' });
  const answer = lock.authenticate();
  move('background');
  lock.noteAppLeft();
  expect(lock.isAuthenticating()).toBe(true);
  expect(await answer).toBe(true);
  move('active');
  // The answer came while the app was still in the background, so the prompt ends one timer after
  // the return. Until that timer has run, returning locks nothing.
  expect(lock.shouldLockOnReturn()).toBe(false);
  vi.advanceTimersByTime(0);

  expect(lock.isAuthenticating()).toBe(false);
  move('background');
  lock.noteAppLeft();
  move('active');
  // With a timeout of 0, an absence of 0 ms is long enough.
  expect(lock.shouldLockOnReturn()).toBe(true);
});

test('going away from the lock and starting the app anew does not open it', async () => {
  const left = { Enabled: '1', AwayAt: '1699999000000' };
  const lock = await start(left);
  expect(await lock.shouldLockOnLaunch()).toBe(true);
  // Does nothing while locked, so the old time stays in storage, 1,000 seconds back. A fresh time
  // here would let the next launch in without a prompt.
  lock.noteAppLeft();
  const awayAt = localStorage.getItem('tolvek:appLockAwayAt')!;
  expect(await (await start({ ...left, AwayAt: awayAt })).shouldLockOnLaunch()).toBe(true);

  const opened = await start(left);
  await opened.shouldLockOnLaunch();
  await opened.authenticate();
  opened.noteAppLeft();
  expect(localStorage.getItem('tolvek:appLockAwayAt')).toBe('1700000000000');
});

// The app is in front here, so the prompt ends together with the answer and no timer has to run.
test('a refused prompt says so and does not stay open', async () => {
  const lock = await start({ Enabled: '1' });
  phone.isOwner = false;
  expect(await lock.authenticate()).toBe(false);
  expect(lock.isAuthenticating()).toBe(false);
});

test('switched off, the lock forgets when the app was left', async () => {
  const lock = await start({ Enabled: '1', AwayAt: '1' });
  await lock.setAppLockEnabled(false);
  expect(localStorage.getItem('tolvek:appLockEnabled')).toBeNull();
  expect(localStorage.getItem('tolvek:appLockAwayAt')).toBeNull();
});
