/*
 * Checks what a feed offers to a given build, and how `checkForUpdate` goes from site to site. A
 * stubbed `fetch` serves `answers` by site: a missing site fails like a lost network, a number
 * gives a reply that isn't ok, and anything else is the body of the feed.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { readFeed } from '@/services/start/appUpdate';

const sites = ['https://one.example', 'https://two.example'];
// The addresses are written out again because vitest moves `vi.mock` above the constants, where
// `sites` has no value yet.
vi.mock('@/lib/backend/config', () => ({ SITES: ['https://one.example', 'https://two.example'] }));
// On "web" the check would end with null before it asked any site.
vi.mock('@/platform/device', () => ({ platformName: 'android' }));

const URL = 'https://one.example/app.apk';
const feed = (build: unknown, more = {}) => ({ android: { version: '1.1.0', build, url: URL, ...more } });

// The build in use is 32, and only a higher one counts as an offer.
test.each([
  ['a newer build', feed(33), 33],
  ['the same build', feed(32), null],
  ['an older build', feed(31), null],
  ['no build', feed(0), null],
  ['no address', feed(33, { url: '' }), null],
  ['an address that would start something on the phone', feed(33, { url: 'intent://x#Intent;end' }), null],
  ['no package for phones', { web: {} }, null],
  ['nothing', null, null],
])('%s', (_name, answer, build) => expect(readFeed(answer, 32)?.build ?? null).toBe(build));

test('the offer tells whether it must be taken, and at most six notes', () => {
  const notes = ['1', '2', '3', '4', '5', '6', '7'];
  expect(readFeed(feed(33, { minBuild: 33, notes }), 32)).toMatchObject({
    required: true,
    notes: notes.slice(0, 6),
  });
  // A `minBuild` equal to the build in use doesn't force the update, as 32 > 32 is false.
  expect(readFeed(feed(33, { minBuild: 32, notes: 'text' }), 32)).toMatchObject({
    required: false,
    notes: [],
  });
});

let answers: Record<string, unknown>;
let now: number;

beforeEach(() => {
  localStorage.clear();
  now = Date.UTC(2026, 5, 1, 10);
  vi.spyOn(Date, 'now').mockImplementation(() => now);
  answers = {};
  vi.stubGlobal('fetch', async (address: string) => {
    const site = sites.find((one) => address.startsWith(one))!;
    if (!(site in answers)) throw new TypeError('Network request failed');
    const body = answers[site];
    return { ok: typeof body !== 'number', json: async () => body };
  });
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

test('the next site is asked only when the one before gave no answer', async () => {
  const { checkForUpdate } = await import('@/services/start/appUpdate');
  answers = { [sites[0]!]: 500, [sites[1]!]: feed(34) };
  expect((await checkForUpdate())?.build).toBe(34);
  // An empty feed is an answer too, so the second site with its 34 isn't asked. Only when no site
  // answers is the result undefined instead of null.
  answers = { [sites[0]!]: {}, [sites[1]!]: feed(34) };
  expect(await checkForUpdate()).toBeNull();
  answers = {};
  expect(await checkForUpdate()).toBeUndefined();
});
