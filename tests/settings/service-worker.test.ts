/*
 * Runs the real service worker script in a bare context with a fake self, sends it one push and
 * checks whether a notification appears. Chat messages and calls stay silent while a page is
 * visible; follows and reactions don't.
 */
import { readFileSync } from 'node:fs';
import { runInNewContext } from 'node:vm';
import { expect, test, vi } from 'vitest';

async function isShown(data: object, visibilityState: string): Promise<boolean> {
  const listeners: Record<string, (event: object) => void> = {};
  const showNotification = vi.fn();
  const self = {
    addEventListener: (name: string, listener: (event: object) => void) =>
      Object.assign(listeners, { [name]: listener }),
    clients: { matchAll: async () => [{ visibilityState }] },
    registration: { showNotification },
  };
  runInNewContext(readFileSync('public/sw.js', 'utf8'), { self });
  // The promise's own resolver serves as waitUntil, so the test goes on once the work handed to it
  // has settled.
  await new Promise((waitUntil) =>
    listeners.push!({ data: { json: () => ({ title: 'Hi', data }) }, waitUntil }),
  );
  return showNotification.mock.calls.length > 0;
}

test.each([
  [{ conversationId: 'c' }, 'visible', false],
  [{ kind: 'call' }, 'visible', false],
  [{ kind: 'follow' }, 'visible', true],
  [{ kind: 'reaction', conversationId: 'c' }, 'visible', true],
  [{ conversationId: 'c' }, 'hidden', true],
])('a push with %j while the page is %s shows: %s', async (data, visibility, shown) => {
  expect(await isShown(data, visibility)).toBe(shown);
});
