/*
 * Checks the snapshot cache against the browser's `localStorage`, through what it returns and
 * through the raw entries it leaves there. The cache keeps its threads in module variables, so
 * each test launches its own copy: memory starts empty while stored entries survive a second
 * launch within the test. Writes to the phone aren't awaited by the cache, so tests pause with
 * `settled` before they look at storage.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { MessageRow } from '@/queries/chat/messages';

const thread = (text: string) => [{ id: text, content: text }] as MessageRow[];

/** A start of the app: fresh memory, the phone as the last run left it. */
async function launch() {
  vi.resetModules();
  return import('@/services/chat/cache');
}

const settled = () => new Promise((resolve) => setTimeout(resolve, 5));
const stored = (key: string) => JSON.parse(localStorage.getItem(`cache:v1:${key}`) ?? 'null');

beforeEach(() => localStorage.clear());

it('keeps the former value when a new one is too long', async () => {
  const { writeCache, readCache } = await launch();
  // `JSON.stringify` adds two quotes, so 399,998 letters make exactly the 400,000 characters
  // allowed. The second write comes to 400,001 and is dropped.
  const longest = 'x'.repeat(400_000 - 2);
  writeCache('a', longest);
  await settled();
  writeCache('a', `${longest}x`);
  await settled();
  expect(await readCache('a')).toBe(longest);
});

it('keeps the twenty threads written last, also when they come at once', async () => {
  const { writeChatCache, peekChatCache } = await launch();
  // The index queue runs these in call order: c20 ends up first and c0, the twenty-first, falls
  // out. Writing c5 again moves it to the front without pushing another one out.
  await Promise.all(Array.from({ length: 21 }, (_, index) => writeChatCache(`c${index}`, thread('hi'))));
  await writeChatCache('c5', thread('again'));
  await settled();
  expect(stored('chat-index')).toHaveLength(20);
  expect(stored('chat-index').slice(0, 2)).toEqual(['c5', 'c20']);
  expect(stored('chat:c0')).toBeNull();
  // Falling out of the index removes only the stored copy; memory keeps the thread for this run.
  expect(peekChatCache('c0')).toEqual(thread('hi'));
});

it('warms threads once, and never over a fresher one', async () => {
  const first = await launch();
  await first.writeChatCache('a', thread('old'));
  await first.writeChatCache('b', thread('old'));
  await settled();
  const { warmChatThreads, rememberChatThread, peekChatCache } = await launch();
  // Not awaited yet, so the fresh thread lands while the stored ones are still being read.
  const warming = warmChatThreads(['a', 'b']);
  rememberChatThread('a', thread('fresh'));
  await warming;
  expect(peekChatCache('a')).toEqual(thread('fresh'));
  expect(peekChatCache('b')).toEqual(thread('old'));
});

describe('view-once media on the phone', () => {
  const message = (sender_id: string, viewed_at: string | null) =>
    ({ sender_id, viewed_at, view_once: true, content: 'c', media_url: 'm' }) as MessageRow;
  it.each([
    ["somebody else's", message('ben', null), null],
    ['my own', message('ann', null), 'm'],
    ['my own, opened', message('ann', '2026-01-01'), null],
  ])('keeps of %s: %s', async (_, row, media) => {
    const { cacheableMessage } = await launch();
    expect(cacheableMessage(row, 'ann').media_url).toBe(media);
  });
});

it('trims threads, oldest first, and nothing else', async () => {
  const { writeChatCache, writeCache, trimChatCache, chatCacheUsage } = await launch();
  writeCache('inbox:ann', 'x'.repeat(100));
  for (const id of ['a', 'b', 'c']) await writeChatCache(id, thread('x'.repeat(1000)));
  await settled();
  const { bytes, chats } = await chatCacheUsage();
  expect(chats).toBe(3);
  // A limit equal to the usage already fits. One character less removes a whole thread, the
  // oldest.
  expect(await trimChatCache(bytes)).toBe(0);
  expect(await trimChatCache(bytes - 1)).toBeGreaterThan(1000);
  await settled();
  expect(stored('chat-index')).toEqual(['c', 'b']);
  // Even a limit of 0 leaves the inbox snapshot, because only threads can be removed.
  await trimChatCache(0);
  await settled();
  expect(stored('chat-index')).toEqual([]);
  expect(stored('inbox:ann')).toHaveLength(100);
});

it('makes room when the storage is full', async () => {
  const { writeChatCache, writeCache, readCache } = await launch();
  await writeChatCache('old', thread('x'.repeat(1000)));
  await settled();
  const write = localStorage.setItem;
  // Storage refuses every write while the old thread is there. The inbox write succeeds only if
  // its failure trims that thread and the write is then tried again.
  const full = vi.spyOn(localStorage, 'setItem').mockImplementation((key, value) => {
    if (localStorage.getItem('cache:v1:chat:old')) throw new Error('QuotaExceededError');
    write(key, value);
  });
  writeCache('inbox:ann', 'new');
  await settled();
  full.mockRestore();
  expect(await readCache('inbox:ann')).toBe('new');
});
