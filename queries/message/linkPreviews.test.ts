/*
 * Checks how link previews are found in a text, keyed, fetched, remembered and stored, against a
 * backend that lives in memory. The mocks read the shared `backend` object, so a test steers them
 * by changing its rows, its `make` function or `online`, and counts requests through `made`. The
 * module under test is loaded once and keeps its memory from test to test, so each test that
 * fetches needs addresses of its own.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { setStoreUser } from '@/lib/user/userStore';
import * as kv from '@/platform/kv';
import type { LinkPreviewRow } from '@/queries/message/linkPreviews';

const OURS = 'https://backend.test/storage/v1/object/public/';

/** What the backend holds, and what it makes when asked for a fresh one. */
const backend = vi.hoisted(() => ({
  stored: new Map<string, Partial<LinkPreviewRow>>(),
  made: [] as string[],
  make: async (url: string): Promise<{ data: unknown; error: unknown }> => ({ data: { url }, error: null }),
  online: true,
}));
vi.mock('@/lib/backend/supabase', () => ({
  supabase: {
    rpc: async (_name: string, { p_url }: { p_url: string }) => {
      // Answers with a list of one row or none; an unknown address is an empty list, not an error.
      const row = backend.stored.get(p_url);
      return { data: row ? [row] : [], error: null };
    },
    functions: {
      invoke: (_name: string, { body }: { body: { url: string } }) => {
        // Noted before the answer is there, so a test can count requests that are still running.
        backend.made.push(body.url);
        return backend.make(body.url);
      },
    },
  },
}));
vi.mock('@/lib/backend/config', () => ({ BACKEND_URL: 'https://backend.test' }));
vi.mock('@/lib/backend/connectivity', () => ({ isOnline: () => backend.online }));
vi.mock('@/lib/navigation/links', () => ({
  inAppPath: (url: string) => (url.startsWith('https://site.test/app') ? '/' : null),
}));

const { fetchLinkPreview, firstPreviewableUrl, previewKey } = await import('@/queries/message/linkPreviews');

const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000).toISOString();

// Stored rows are not cleared here. `make` is set anew because a test may have put in its own.
beforeEach(() => {
  backend.made.length = 0;
  backend.online = true;
  backend.make = async (url) => ({
    data: { url, ok: true, title: 'fresh', fetched_at: daysAgo(0) },
    error: null,
  });
});

// Closing punctuation after an address is cut off, but an opening bracket at its end stays.
// Addresses that lead into the app give `null`, as do empty texts.
it.each([
  ['see (https://a.test/b).', 'https://a.test/b'],
  ['HTTPS://A.test/x]!', 'HTTPS://A.test/x'],
  ['https://a.test/wiki/X_(', 'https://a.test/wiki/X_('],
  ['<a href="http://a.test/q?x=1">', 'http://a.test/q?x=1'],
  ['https://site.test/app/chat/1', null],
  ['no address', null],
  ['', null],
  [null, null],
])('%j has %j', (text, url) => expect(firstPreviewableUrl(text)).toBe(url));

// The final `x` keeps the dots from being closing punctuation, so the whole address must come
// back. A pattern that tries again from each dot would need time growing with the square of
// 300,000.
it('is not slowed by an address full of dots', () => {
  const address = `http://a${'.'.repeat(300_000)}x`;
  const start = performance.now();
  expect(firstPreviewableUrl(address)).toBe(address);
  expect(performance.now() - start).toBeLessThan(2000);
});

// The key has a lower-case host and neither default port nor fragment; what can't be parsed stays
// as it is.
it.each([
  ['HTTP://A.test:80#top', 'http://a.test/'],
  ['https://a.test/x?y#z', 'https://a.test/x?y'],
  ['https://', 'https://'],
])('%s is %s', (url, key) => expect(previewKey(url)).toBe(key));

describe('where a preview comes from', () => {
  // The last column is how many fresh previews are requested. The ages lie on both sides of two
  // limits: a good row is still used after 6 days but not after 8, a failed one after 0.9 days but
  // not after 1.1.
  it.each([
    ['https://a.test/six', { ok: true, fetched_at: daysAgo(6) }, 0],
    ['https://a.test/eight', { ok: true, fetched_at: daysAgo(8) }, 1],
    ['https://a.test/failed', { ok: false, fetched_at: daysAgo(0.9) }, 0],
    ['https://a.test/failed-long-ago', { ok: false, fetched_at: daysAgo(1.1) }, 1],
    ['https://a.test/unknown', null, 1],
  ])('%s', async (url, stored, made) => {
    if (stored) backend.stored.set(url, { url, ...stored });
    expect(await fetchLinkPreview(url)).toMatchObject(stored && !made ? stored : { title: 'fresh' });
    // The fragment is not part of the key, so this second call must not raise the count.
    await fetchLinkPreview(`${url}#again`);
    expect(backend.made).toHaveLength(made);
  });

  // Were the offline `null` remembered, the second call would return it instead of asking.
  it('nowhere while offline, and nothing is remembered of that', async () => {
    backend.online = false;
    expect(await fetchLinkPreview('https://a.test/offline')).toBeNull();
    backend.online = true;
    expect(await fetchLinkPreview('https://a.test/offline')).toMatchObject({ title: 'fresh' });
  });
});

// A path without a host is completed with the backend's address. The last case has the right path,
// but its two leading slashes name another host, so it must not be shown.
it.each([
  [`${OURS}chat-media/p.png`, `${OURS}chat-media/p.png`],
  ['/storage/v1/object/public/chat-media/p.png', `${OURS}chat-media/p.png`],
  ['https://spy.test/pixel.png', null],
  ['//spy.test/storage/v1/object/public/p.png', null],
])('shows pictures of our own storage only: %s', async (image_url, shown) => {
  const url = `https://a.test/picture/${encodeURIComponent(image_url)}`;
  backend.stored.set(url, { url, ok: true, image_url, fetched_at: daysAgo(0) });
  expect((await fetchLinkPreview(url))!.image_url).toBe(shown);
});

it('asks for three at a time, and for each address once', async () => {
  // Holds the `resolve` of each request, so the test decides when and in which order they are
  // answered.
  const arrived: ((answer: { data: unknown; error: unknown }) => void)[] = [];
  backend.make = () => new Promise((resolve) => arrived.push(resolve));
  const urls = ['1', '2', '3', '4', '4'].map((n) => `https://b.test/${n}`);
  const all = Promise.all(urls.map((url) => fetchLinkPreview(url)));
  await vi.waitFor(() => expect(backend.made).toHaveLength(3));
  // A failed answer must free its place too, or the fourth address would never be asked for.
  arrived[0]!({ data: null, error: { message: 'broken' } });
  await vi.waitFor(() => expect(backend.made).toHaveLength(4));
  for (const arrive of arrived.slice(1)) arrive({ data: { url: 'x', ok: true, title: 't' }, error: null });
  // The failed one ends as `null`. The others carry the address that was asked for, not the `x`
  // from the answer, and both calls for `4` share one request.
  expect((await all).map((row) => row?.url ?? null)).toEqual([null, ...urls.slice(1)]);
});

it('the next person’s first link doesn’t bring the former one’s previews back onto the phone', async () => {
  await setStoreUser('ann');
  await fetchLinkPreview('https://a.test/of-ann');
  await setStoreUser('bob');
  await fetchLinkPreview('https://a.test/of-bob');
  const kept = () => kv.getItem('zelko:linkPreviews:v2');
  // Storing happens some time after the fetch, hence the polling. Waiting for the new entry first
  // matters: before anything is written, the check below would pass without proving anything.
  await expect.poll(kept, { timeout: 10_000 }).toContain('of-bob');
  expect(await kept()).not.toContain('of-ann');
});
