/*
 * Checks which threads are fetched ahead for a list of chats, and when fetching is held back. The
 * mocks read their switches from `app` and record fetched ids, cached threads and pictures there.
 * The module keeps its queue and its record of fetched chats between calls, so each test imports
 * it anew, while several calls within a test show what it remembers.
 */
import { beforeEach, expect, it, vi } from 'vitest';

const STORED = 'https://elsewhere.example/storage/v1/object/public/chat-media/ann';

const app = vi.hoisted(() => ({
  fetched: [] as string[],
  cached: new Map<string, { created_at: string }[]>(),
  pictures: [] as string[],
  online: true,
  lowData: false,
  fails: false,
}));
vi.mock('@/queries/chat/messages', () => ({
  getMessages: async (id: string) => {
    // Recorded before the failure check, so failed attempts count too.
    app.fetched.push(id);
    if (app.fails) return { data: null, error: { message: 'offline' } };
    const picture = { created_at: '2026-01-02', media_type: 'image', media_url: `${STORED}/${id}.jpg` };
    // The second picture can be viewed once only and must not be loaded ahead. `cacheableMessage`
    // is a pass-through here, so the filter in `fetchThread` has to drop it.
    return { data: [picture, { ...picture, view_once: true, media_url: `${STORED}/secret.jpg` }] };
  },
}));
vi.mock('@/services/chat/cache', () => ({
  cacheableMessage: (message: unknown) => message,
  peekChatCache: (id: string) => app.cached.get(id),
  writeChatCache: async (id: string, messages: { created_at: string }[]) => app.cached.set(id, messages),
}));
vi.mock('@/lib/backend/connectivity', () => ({ isOnline: () => app.online }));
vi.mock('@/lib/backend/networkType', () => ({ shouldAutoLoadMedia: () => true }));
vi.mock('@/lib/settings/prefs', () => ({ getPrefs: () => ({ low_data_mode: app.lowData }) }));
vi.mock('@/platform/imageCache', () => ({ prefetchImages: (urls: string[]) => app.pictures.push(...urls) }));

let prefetchThreads: typeof import('@/services/chat/prefetchThreads')['prefetchThreads'];
beforeEach(async () => {
  vi.useFakeTimers();
  vi.resetModules();
  // Changes the object in place, because the mocks hold on to this very one.
  Object.assign(app, {
    fetched: [],
    cached: new Map(),
    pictures: [],
    online: true,
    lowData: false,
    fails: false,
  });
  ({ prefetchThreads } = await import('@/services/chat/prefetchThreads'));
});

const chats = (count: number, lastMessageAt = '2026-01-02') =>
  Array.from({ length: count }, (_, n) => ({ id: `c${n}`, lastMessageAt }));
const done = () => vi.advanceTimersByTimeAsync(10_000);

it('fetches the first eight chats that have something new, one after the other', async () => {
  // As new as the chat's last message, so 'c1' counts as fetched. It still uses up one of the
  // eight places, which leaves seven fetches.
  app.cached.set('c1', [{ created_at: '2026-01-02' }]);
  prefetchThreads(chats(10), 'me');
  // Less than the 250 ms pause after a thread, so the second fetch can't have begun.
  await vi.advanceTimersByTimeAsync(100);
  expect(app.fetched).toEqual(['c0']);
  await done();
  expect(app.fetched).toEqual(['c0', 'c2', 'c3', 'c4', 'c5', 'c6', 'c7']);
  prefetchThreads(chats(10), 'me');
  await done();
  expect(app.fetched).toHaveLength(7);
  expect(app.pictures).not.toHaveLength(0);
  // The list is not empty, yet the stored host is gone: `ownMedia` has rewritten the addresses.
  expect(app.pictures.join()).not.toMatch(/secret|elsewhere/);
});

it('spares the line when it is asked to, and waits while there is none', async () => {
  app.lowData = true;
  prefetchThreads(chats(2), 'me');
  await done();
  // Low data returned before anything was queued. Offline, the two chats are queued but stay
  // there, since `drain` stops before taking one out.
  Object.assign(app, { lowData: false, online: false });
  prefetchThreads(chats(2), 'me');
  await done();
  expect(app.fetched).toEqual([]);
  app.online = true;
  // An empty list adds nothing, so what is fetched now comes from the queue left by the call
  // before.
  prefetchThreads([], 'me');
  await done();
  expect(app.fetched).toEqual(['c0', 'c1']);
});

it('tries a chat again that could not be read', async () => {
  app.fails = true;
  prefetchThreads(chats(1), 'me');
  await done();
  app.fails = false;
  // The failed read returned no data and so was not noted as fetched, which lets the same
  // `lastMessageAt` queue the chat again.
  prefetchThreads(chats(1), 'me');
  await done();
  expect(app.fetched).toEqual(['c0', 'c0']);
  expect(app.cached.has('c0')).toBe(true);
});
