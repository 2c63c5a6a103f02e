import { beforeEach, expect, test, vi } from 'vitest';
import { awaitedReads, checkReads, readMessages, timeKey } from '@/components/inbox/open/lastMessages';
import type { InboxItem } from '@/queries/chat/conversations';

const backend = vi.hoisted(() => ({ readers: vi.fn() }));
vi.mock('@/queries/inbox/inbox', () => ({ findReaders: backend.readers }));
vi.mock('@/lib/settings/prefs', () => ({ getPrefs: () => ({}) }));

const AT = '2026-03-01T10:00:00.5+00:00';
const chat = (id: string, type = 'dm', sender = 'me') =>
  ({
    conversation: { id, type, last_message_at: AT, last_message_sender_id: sender },
  }) as unknown as InboxItem;

beforeEach(() => {
  readMessages.set(new Set());
  backend.readers.mockReset().mockResolvedValue([]);
});

test.each([
  ['2026-03-01 10:00:00+00', '2026-03-01T10:00:00.000000'],
  ['2026-03-01T10:00:00.5Z', '2026-03-01T10:00:00.500000'],
  ['2026-03-01T10:00:00.123456789+00:00', '2026-03-01T10:00:00.123456'],
  ['2026-03-01T10:00:00.123456+02:00', '2026-03-01T08:00:00.123000'],
  ['yesterday', 'yesterday'],
])('%s names the message of %s', (time, key) => expect(timeKey(time)).toBe(key));

test('my message counts as read once another member has reached it', async () => {
  const items = [chat('a'), chat('b', 'group'), chat('c', 'channel'), chat('d', 'dm', 'ben')];
  const waiting = () => awaitedReads(items, 'me', readMessages.get()).map(({ id }) => id);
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
