import { expect, test } from 'vitest';
import { buildChatList, keepItems, type ListedMessage, listedDays, prependOlder, sameRun } from './chatList';

const noon = new Date(2024, 4, 15, 12).getTime();

function message(
  id: string,
  sender: string,
  seconds: number,
  more: Partial<ListedMessage> = {},
): ListedMessage {
  return {
    id,
    sender_id: sender,
    created_at: new Date(noon + seconds * 1000).toISOString(),
    media_type: null,
    ...more,
  };
}

/** Each row in short; a message with its place in its run. */
function rows(input: Partial<Parameters<typeof buildChatList>[0]> & { messages: ListedMessage[] }): string {
  return buildChatList({ me: 'me', ...input })
    .map((item) => {
      if (item.kind !== 'message') return item.kind;
      return `${item.first ? '(' : ''}${item.id}${item.last ? ')' : ''}`;
    })
    .join(' ');
}

test('runs end after three minutes, at a divider, a system line and a call', () => {
  const a = message('a', 'ann', 0);
  expect(sameRun(a, message('b', 'ann', 180))).toBe(true);
  expect(sameRun(a, message('b', 'ann', 180.001))).toBe(false);
  expect(
    rows({
      messages: [
        a,
        message('b', 'ann', 10),
        message('c', 'ann', 20),
        message('d', 'ann', 30, { is_system: true }),
        message('e', 'ann', 40),
        message('f', 'ann', 50, { media_type: 'call' }),
        message('g', 'me', 60),
      ],
    }),
  ).toBe('date (a b c) (d) (e) (f) (g)');
});

test('one unread divider, above the first shown message of somebody else', () => {
  const messages = [
    message('a', 'ann', 0),
    message('b', 'me', 10),
    message('c', 'ann', 20),
    message('d', 'ann', 30),
    message('e', 'ann', 40),
  ];
  const unreadSince = messages[0]!.created_at;
  expect(rows({ messages, unreadSince })).toBe('date (a) (b) unread (c d e)');
  expect(rows({ messages, unreadSince, hiddenIds: new Set(['c']) })).toBe('date (a) (b) unread (d e)');
  expect(rows({ messages: [messages[1]!], unreadSince })).toBe('date (b)');
  expect(rows({ messages, mutedSenders: new Set(['ann']) })).toBe('date (b)');
});

test('a day divider breaks a run, and neighbouring days never share an id', () => {
  const midnight = 12 * 3600;
  const messages = [message('a', 'ann', midnight - 30), message('b', 'ann', midnight + 30)];
  expect(rows({ messages })).toBe('date (a) date (b)');
  const ids = buildChatList({ me: 'me', messages }).map(({ id }) => id);
  expect(new Set(ids).size).toBe(ids.length);
});

test('queued texts stand last and go once their message is there', () => {
  const messages = [message('a', 'me', 0)];
  expect(rows({ messages, uploads: [{ id: 'u' }], outbox: [{ id: 'a' }, { id: 'b' }] })).toBe(
    'date (a) pending outbox',
  );
});

test('pages join without doubles and in order', () => {
  const [a, b, c] = [message('a', 'x', 0), message('b', 'x', 1), message('c', 'x', 2)];
  const shown = [b!, c!];
  expect(prependOlder(shown, [a!, b!]).map(({ id }) => id)).toEqual(['a', 'b', 'c']);
  expect(prependOlder(shown, [b!])).toBe(shown);
});

test('a new message changes one row and the end of the run before it', () => {
  const messages = [message('a', 'ann', 0), message('b', 'ben', 1), message('c', 'ben', 2)];
  const before = buildChatList({ me: 'me', messages });
  const after = keepItems(
    before,
    buildChatList({ me: 'me', messages: [...messages, message('d', 'ben', 3)] }),
  );
  expect(after.map((item, place) => item === before[place])).toEqual([true, true, true, false, false]);
});

test('the oldest day has its divider once its first message is known', () => {
  const messages = [message('a', 'ann', 0)];
  expect(rows({ messages, hasOlder: true })).toBe('(a)');
  expect(rows({ messages, hasOlder: false })).toBe('date (a)');
});

test('every day of the list can be gone to', () => {
  const messages = [message('a', 'ann', 0), message('b', 'ann', 86_400)];
  for (const hasOlder of [true, false]) {
    const ids = new Set(buildChatList({ me: 'me', messages, hasOlder }).map(({ id }) => id));
    const days = listedDays({ me: 'me', messages, hasOlder });
    expect(days.map(({ itemId }) => ids.has(itemId))).toEqual([true, true]);
  }
});
