/*
 * Checks which messages may be forwarded, what is kept of them, and how a forward resumes after a
 * failure. The backend is replaced by mocks that write each send and each count into one shared
 * log, so the tests can compare the exact order. One send at a time can be made to fail through
 * refuse, and both are reset before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { ForwardableMessage } from '@/queries/chat/messages';
import { createForward, type ForwardItem, loadForwardItems, toItem } from './forward';

const sent: string[] = [];
/**
 * Names the send to turn down as "chat:text". It is an object so that a test can change it after
 * the mocks are set up.
 */
const refuse = { next: '' };

// Vitest hoists these mocks above the declarations, so sent, refuse and row may be read only
// inside the functions, which run later.
vi.mock('@/queries/chat/messages', () => ({
  sendMessage: async (chat: string, _me: string, text: string) => {
    // A refused send is not logged, and its error has no code, so it can't pass for a duplicate
    // that had already arrived.
    if (refuse.next === `${chat}:${text}`) return { error: { message: 'Refused' } };
    sent.push(`${chat}:${text}`);
    return { error: null };
  },
  bumpForwardCount: async (id: string) => sent.push(`count:${id}`),
  // Each id serves as message id and chat id at once, so the loading test can pass chat names as
  // ids.
  getMessagesForForward: async (chats: string[]) => chats.map((id) => ({ ...row, id, conversation_id: id })),
}));
vi.mock('@/queries/chat/conversations', async (original) => ({
  ...(await original<object>()),
  getProtection: async () => ({ data: { type: 'group', isProtected: false } }),
}));
vi.mock('@/services/chat/chatExtras', () => ({
  knowChatLocks: async () => true,
  isChatClosed: (id: string) => id === 'locked',
}));

beforeEach(() => {
  // Emptied in place, because the mocks write to this same array.
  sent.length = 0;
  refuse.next = '';
});

/**
 * Fields left out, such as is_system and polls, read as undefined, so the bare row can be
 * forwarded and each case adds one obstacle.
 */
const row = {
  id: 'm1',
  content: 'hello',
  media_url: null,
  media_type: null,
  media_name: null,
  alt_text: null,
  is_forwarded: false,
  forwarded_from: null,
  forward_count: 2,
  users: { display_name: 'Ann', username: 'ann' },
} as unknown as ForwardableMessage;

test.each([
  ['a system message', { is_system: true }],
  ['view-once media', { view_once: true }],
  ['a call', { media_type: 'call' }],
  ['a poll', { content: '📊 When?' }],
  ['a checklist', { content: '☑️ Trip' }],
  ['a paid post', { content: '🔒 Teaser' }],
  ['a broken place', { media_type: 'location', content: '{}' }],
])('%s stays in its chat', (_name, change) =>
  expect(toItem({ ...row, ...change } as ForwardableMessage)).toBeNull(),
);

test('a live place is sent on where it stood, and the first sender keeps the credit', () => {
  const content = JSON.stringify({ lat: 1, lng: 2, label: 'Live location', live: 's', until: 'x' });
  const place = toItem({ ...row, media_type: 'location', content } as ForwardableMessage);
  expect(place?.content).toBe('{"lat":1,"lng":2,"label":"Live location"}');
  const again = toItem({ ...row, is_forwarded: true, forwarded_from: 'Zoe' } as ForwardableMessage);
  expect(again?.originalSender).toBe('Zoe');
});

test('a second try goes on where the first one failed', async () => {
  // Two separate objects with the same source id: progress tells them apart, and the count for m1
  // goes up twice.
  const items = ['one', 'two'].map((content) => ({ ...toItem(row), content }) as ForwardItem);
  const options = { comment: 'look', hideSender: false, hideCaptions: false };
  const run = createForward('me');
  refuse.next = 'b:two';
  expect(await run(['a', 'b'], items, options)).toEqual({ served: ['a'], errors: ['Refused'] });
  expect(sent).toEqual(['a:look', 'a:one', 'a:two', 'b:look', 'b:one']);
  sent.length = 0;
  refuse.next = '';
  expect(await run(['b'], items, options)).toEqual({ served: ['b'], errors: [] });
  // Chat b already has "look" and "one", so only "two" goes out. The counts come last, after a run
  // without errors.
  expect(sent).toEqual(['b:two', 'count:m1', 'count:m1']);
});

test('what is changed after a failure goes out as it stands now', async () => {
  const photo = { ...toItem(row), content: 'caption', mediaType: 'image', mediaUrl: 'x' } as ForwardItem;
  const run = createForward('me');
  refuse.next = 'a:rude';
  await run(['a'], [photo], { comment: 'rude', hideSender: false, hideCaptions: false });
  await run(['a'], [photo], { comment: 'polite', hideSender: false, hideCaptions: true });
  // The refused comment never arrived, so the retry sends its new text; the caption, now hidden,
  // goes out empty.
  expect(sent).toEqual(['a:polite', 'a:', 'count:m1']);
});

// The first message's chat decides: if it is locked nothing leaves, and a message from another
// chat is dropped.
test.each([
  [['locked'], []],
  [['open', 'locked'], ['open']],
])('of messages from the chats %j, %j may leave', async (chats, leaving) => {
  expect((await loadForwardItems(chats, 'me')).map(({ sourceId }) => sourceId)).toEqual(leaving);
});
