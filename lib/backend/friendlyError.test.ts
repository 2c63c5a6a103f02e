/*
 * Checks how raw error texts become messages a person can read, and how that depends on the
 * connection. Each test loads its own copies of the modules through `start`, then plays the
 * phone's network reports by calling `network.tell`, which the fake `watchNetwork` has replaced
 * with the listener it was given.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';

const network = vi.hoisted(() => ({
  tell: (_: { connected: boolean | null; reachable: boolean | null }) => {},
}));
vi.mock('@/platform/network', () => ({
  watchNetwork: (listener: typeof network.tell) => {
    network.tell = listener;
    return () => {};
  },
}));

const NO_INTERNET = 'No internet connection. Check Wi-Fi or mobile data, then try again.';

// `online`, `started` and `installed` are module variables. Without fresh modules
// `startConnectivity` would return early and one test's state would reach the next.
beforeEach(() => vi.resetModules());

async function start({ online = true } = {}) {
  const connectivity = await import('@/lib/backend/connectivity');
  connectivity.startConnectivity();
  network.tell({ connected: online, reachable: null });
  // Imported after the same reset, `friendlyError` shares the `connectivity` module started above,
  // so its `isOnline()` sees that report.
  return { ...connectivity, ...(await import('@/lib/backend/friendlyError')) };
}

it.each([
  ['TypeError: Network request failed', true, NO_INTERNET],
  ['failed to FETCH', true, NO_INTERNET],
  ['Load failed', true, NO_INTERNET],
  ['Upload failed', true, 'Upload failed'],
  ['AbortError: Aborted', true, 'AbortError: Aborted'],
  ['AbortError: Aborted', false, NO_INTERNET],
  [
    'new row violates row-level security policy for table "x"',
    true,
    'It is no longer there, or you may not do this.',
  ],
  [
    'insert or update on table "x" violates foreign key constraint "y"',
    true,
    'It is no longer there, or you may not do this.',
  ],
  [undefined, false, ''],
])('reads %s while online: %s', async (message, online, expected) => {
  expect((await start({ online })).friendlyError(message)).toBe(expected);
});

describe('alerts', () => {
  // A text that matches both patterns counts as cancelled. Offline, "AbortError" becomes a lost
  // connection because it contains "abort"; "request has been canceled" doesn't, and is dropped
  // either way.
  it.each([
    ['Could not save', 'TypeError: Failed to fetch', true, 'No internet connection'],
    ['Upload failed', 'File is empty or unreadable', true, 'Upload failed'],
    ['Error', 'request has been canceled', true, null],
    ['Error', 'request has been canceled', false, null],
    ['Error', 'fetch failed: Fetch request has been canceled', true, null],
    ['Error', 'fetch failed: Unable to resolve host "chat.example.org"', true, 'No internet connection'],
    ['Error', 'AbortError: signal is aborted', true, null],
    ['Error', 'AbortError: signal is aborted', false, 'No internet connection'],
  ])('%s: %s, online: %s, is titled %s', async (title, message, online, expected) => {
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    const { friendlyAlert, installFriendlyAlerts } = await start({ online });
    installFriendlyAlerts();
    expect(friendlyAlert(title, message)?.title ?? null).toBe(expected);
  });
});

it('tells a change once, and takes reachability that is not known yet for a connection', async () => {
  const { onConnectivityChange, isOnline } = await start();
  const changed = vi.fn();
  onConnectivityChange(changed);
  network.tell({ connected: true, reachable: null });
  expect(changed).not.toHaveBeenCalled();
  // `reachable: false` is enough to go offline. The next report changes nothing more, so the
  // listener has run once, not twice.
  network.tell({ connected: true, reachable: false });
  network.tell({ connected: false, reachable: false });
  expect(changed).toHaveBeenCalledTimes(1);
  expect(isOnline()).toBe(false);
});
