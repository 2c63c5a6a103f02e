import { beforeEach, expect, test, vi } from 'vitest';
import {
  awaitedReads,
  checkReads,
  fetchSenders,
  keyOfLast,
  lastMessages,
  noteMessages,
  timeKey,
} from '@/components/inbox/open/lastMessages';
import type { InboxItem } from '@/queries/chat/conversations';

const backend = vi.hoisted(() => ({ senders: vi.fn(), readers: vi.fn() }));
vi.mock('@/queries/inbox/inbox', () => ({ findLastSenders: backend.senders, findReaders: backend.readers }));
vi.mock('@/lib/settings/prefs', () => ({ getPrefs: () => ({}) }));

const AT = '2026-03-01T10:00:00.5+00:00';
const chat = (id: string, type = 'dm', at: string | null = AT) =>
  ({ conversation: { id, type, last_message_at: at } }) as unknown as InboxItem;
const row = (id: string, sender: string, at = AT) => ({
  conversation_id: id,
  sender_id: sender,
  created_at: at,
  is_system: false,
});
const note = (id: string, sender: string) => noteMessages([row(id, sender)]);
const senderOf = (item: InboxItem) => lastMessages.get().senders.get(keyOfLast(item))?.senderId;

beforeEach(() => {
  vi.useFakeTimers({ now: 0 });
  lastMessages.set({ senders: new Map(), read: new Set() });
  backend.senders.mockReset().mockResolvedValue([]);
  backend.readers.mockReset().mockResolvedValue([]);
});

test.each([
  ['2026-03-01 10:00:00+00', '2026-03-01T10:00:00.000000'],
  ['2026-03-01T10:00:00.5Z', '2026-03-01T10:00:00.500000'],
  ['2026-03-01T10:00:00.123456789+00:00', '2026-03-01T10:00:00.123456'],
  ['2026-03-01T10:00:00.123456+02:00', '2026-03-01T08:00:00.123000'],
  ['yesterday', 'yesterday'],
])('%s names the message of %s', (time, key) => expect(timeKey(time)).toBe(key));

test('each newest message is looked up once, also one that can’t be found', async () => {
  backend.senders.mockResolvedValue([row('a', 'ben'), row('b', 'ann', '2026-03-01T09:00:00Z')]);
  const items = [chat('a'), chat('b'), chat('saved', 'saved'), chat('new', 'group', null)];
  await fetchSenders(items, new Set());
  await fetchSenders(items, new Set());
  expect(backend.senders).toHaveBeenCalledExactlyOnceWith([
    expect.objectContaining({ id: 'a' }),
    expect.objectContaining({ id: 'b' }),
  ]);
  expect(senderOf(chat('a'))).toBe('ben');
  expect(senderOf(chat('b'))).toBeNull();
});

test('after a failure nothing is asked for a minute, and what came live needs no question', async () => {
  backend.senders.mockResolvedValueOnce(null);
  note('b', 'ann');
  await fetchSenders([chat('a'), chat('b')], new Set());
  vi.setSystemTime(59_000);
  await fetchSenders([chat('a')], new Set());
  expect(backend.senders).toHaveBeenCalledTimes(1);
  vi.setSystemTime(61_000);
  await fetchSenders([chat('a')], new Set());
  expect(backend.senders).toHaveBeenCalledTimes(2);
});

test('my message counts as read once another member has reached it', async () => {
  const items = [chat('a'), chat('b', 'group'), chat('c', 'channel'), chat('d')];
  for (const { conversation } of items) note(conversation.id, 'me');
  note('d', 'ben');
  const waiting = () => awaitedReads(items, 'me', lastMessages.get()).map(({ id }) => id);
  expect(waiting()).toEqual(['a', 'b']);
  backend.readers.mockResolvedValue([
    { conversation_id: 'a', last_read_at: '2026-03-01T10:00:00.4Z' },
    { conversation_id: 'b', last_read_at: '2026-03-01T10:00:00.5Z' },
  ]);
  await checkReads(items, 'me', () => false);
  expect(waiting()).toEqual(['a', 'b']);
  await checkReads(items, 'me', () => true);
  expect(waiting()).toEqual(['a']);
  expect(backend.readers).toHaveBeenLastCalledWith(['a', 'b'], 'me', AT);
});
