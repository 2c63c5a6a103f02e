/*
 * Tests the list of recent emoji against a phone storage that is only a map. Each test imports the
 * module afresh, so what a test finds again must have come through that map.
 */
import { beforeEach, expect, it, vi } from 'vitest';

/**
 * `vi.mock` is lifted above the imports, so the map its factory uses has to be hoisted too.
 */
const phone = vi.hoisted(() => new Map<string, string>());
vi.mock('@/platform/kv', () => ({
  getItem: async (key: string) => phone.get(key) ?? null,
  setItem: async (key: string, value: string) => void phone.set(key, value),
  removeItem: async (key: string) => void phone.delete(key),
  getAllKeys: async () => [...phone.keys()],
  multiRemove: async (keys: string[]) => {
    for (const key of keys) phone.delete(key);
  },
}));

const KEY = 'tolvek:recentEmojis';
beforeEach(() => {
  phone.clear();
  vi.resetModules();
});

it('keeps the latest 24, each once, over restarts', async () => {
  const first = await import('./recentEmojis');
  for (let i = 0; i < 26; i++) await first.pushRecentEmoji(`${i}`);
  // Picks 0 to 25 leave 25 down to 2. Picking 20 again moves it to the front without dropping
  // another, and "new" later pushes out 2.
  await first.pushRecentEmoji('20');
  // Stands for a restart: the module's memory is gone, the map stays.
  vi.resetModules();
  const { recentEmojis, pushRecentEmoji } = await import('./recentEmojis');
  // The pick comes before anybody has read the phone.
  await pushRecentEmoji('new');
  const recent = await recentEmojis.load();
  expect(recent.slice(0, 4)).toEqual(['new', '20', '25', '24']);
  expect(recent).toHaveLength(24);
});

// The first can't be parsed; the other two parse, but not to an array.
it.each(['no json', '{"a":1}', 'null'])('takes %s for an empty list', async (stored) => {
  phone.set(KEY, stored);
  const { recentEmojis } = await import('./recentEmojis');
  expect(await recentEmojis.load()).toEqual([]);
});
