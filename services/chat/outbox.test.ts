/*
 * Drives the outbox through its exported functions against a faked server and session, with fake
 * timers in place of real waits. Each inserted row lands in `server.sent` and gets its answer from
 * whatever function `server.answer` holds at that moment, so a test changes the connection by
 * replacing it. The queue lives in module variables, which is why storage, server and the module
 * itself start fresh before each test. Results are read from the rows sent, the items still
 * waiting and the stored JSON.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { QueuedText } from '@/queries/chat/messages';

type Answer = {
  error: { message: string; code?: string } | null;
  status: number;
  data: { created_at: string } | null;
};

const stored: Answer = { error: null, status: 201, data: { created_at: '2026-05-01T10:00:00+00:00' } };
const offline: Answer = { error: { message: 'TypeError: fetch failed' }, status: 0, data: null };
/**
 * Neither the status nor the message counts as passing, so `outcomeOf` makes this a refusal and
 * the message ends up as the item's `error`.
 */
const forbidden: Answer = {
  error: { message: 'Only admins can post here.', code: '42501' },
  status: 403,
  data: null,
};

/** The server: what it was sent, and how it answers the next ones. */
const server = vi.hoisted(() => ({
  sent: [] as QueuedText[],
  answer: null as unknown as (row: QueuedText) => Promise<Answer>,
  signedIn: 'me',
}));
vi.mock('@/queries/chat/messages', () => ({
  insertText: (row: QueuedText) => {
    server.sent.push(row);
    return server.answer(row);
  },
}));
// An empty `signedIn` yields a null session while `myUserId` still answers, so a text can be
// queued but not sent.
vi.mock('@/lib/user/session', () => ({
  myUserId: async () => 'me',
  getSession: async () => ({ data: { session: server.signedIn ? { user: { id: server.signedIn } } : null } }),
}));

let outbox: typeof import('@/services/chat/outbox');

/**
 * A new import starts with empty `items` and `seen`, as after a cold start, while `localStorage`
 * and the hoisted `server` live on.
 */
async function restart() {
  vi.resetModules();
  outbox = await import('@/services/chat/outbox');
}

beforeEach(async () => {
  vi.useFakeTimers();
  localStorage.clear();
  server.sent.length = 0;
  server.answer = async () => stored;
  server.signedIn = 'me';
  await restart();
});
afterEach(() => vi.useRealTimers());

const type = (content: string, more = {}) =>
  outbox.enqueueText({ conversationId: 'chat', senderId: 'me', content, ...more });
/**
 * Runs pending promises and timers due now, but stays short of the 5 second retry. Needed after
 * `type`, which resolves once the text is stored, not once it is sent.
 */
const settle = () => vi.advanceTimersByTimeAsync(0);
const texts = () => server.sent.map((row) => row.content);
const waiting = () => outbox.outboxFor('chat').map((item) => `${item.content} ${item.status}`);

describe('what an answer means', () => {
  it.each([
    [null, 201, 'delivered'],
    [{ message: 'duplicate', code: '23505' }, 409, 'delivered'],
    [{ message: 'Duplicate key value violates …' }, 409, 'delivered'],
    [{ message: '' }, 0, 'retry'],
    [{ message: 'busy' }, 408, 'retry'],
    [{ message: 'slow down' }, 429, 'retry'],
    [{ message: 'oops' }, 500, 'retry'],
    [{ message: 'Bad gateway' }, 599, 'retry'],
    [{ message: 'AbortError: This operation was aborted' }, 400, 'retry'],
    [{ message: 'The request timedout' }, 400, 'retry'],
    [{ message: 'bad value' }, 400, 'refused'],
    [{ message: 'not signed in' }, 401, 'refused'],
    [{ message: 'forbidden' }, 403, 'refused'],
    [{ message: 'conflict', code: '23503' }, 409, 'refused'],
  ])('%o with status %i: %s', (error, status, outcome) =>
    expect(outbox.outcomeOf(error, status)).toBe(outcome),
  );
});

it('waits 5, 10, 20, 40, then 60 seconds, and starts again at 5', async () => {
  server.answer = async () => offline;
  await type('hello');
  await settle();
  for (const seconds of [5, 10, 20, 40, 60, 60]) {
    server.sent.length = 0;
    // One millisecond short of the delay nothing may go out; the next one fires the timer. The
    // delay doubles after each failed pass, and 80 is capped to 60.
    await vi.advanceTimersByTimeAsync(seconds * 1000 - 1);
    expect(server.sent).toHaveLength(0);
    await vi.advanceTimersByTimeAsync(1);
    expect(server.sent).toHaveLength(1);
  }
  server.answer = async () => stored;
  // The pending retry is another 60 seconds away. It empties the queue, and a pass that ends that
  // way puts the delay back to 5 seconds.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(waiting()).toEqual([]);
  server.answer = async () => offline;
  await type('again');
  await settle();
  server.sent.length = 0;
  await vi.advanceTimersByTimeAsync(5000);
  expect(server.sent).toHaveLength(1);
});

it('lets no text overtake one that did not get through', async () => {
  server.answer = async () => offline;
  await type('first');
  await type('second');
  await settle();
  // Queuing 'second' asks for another flush, which may send 'first' again, so the set checks which
  // texts went out and not how often.
  expect(new Set(texts())).toEqual(new Set(['first']));
  server.answer = async () => stored;
  await outbox.flushOutbox();
  expect(texts().slice(-2)).toEqual(['first', 'second']);
});

it('sends a text that is typed while another is on its way, without waiting for anything else', async () => {
  let arrive = (_: Answer) => {};
  // Holds the answer back until the test calls `arrive`, which keeps the first pass running.
  server.answer = () => new Promise((resolve) => (arrive = resolve));
  type('first');
  await settle();
  // The flush for this text finds a pass running and returns; that pass picks the text up when it
  // looks for the next queued item.
  await type('second');
  server.answer = async () => stored;
  arrive(stored);
  await settle();
  expect(texts()).toEqual(['first', 'second']);
  expect(waiting()).toEqual([]);
});

it('keeps a refused text for its author, across restarts, and sends the rest', async () => {
  server.answer = async ({ content }) => (content === 'bad' ? forbidden : stored);
  await type('bad');
  await type('good');
  await settle();
  expect(waiting()).toEqual(['bad failed']);
  await restart();
  // Loads the stored items first. A failed one is not `queued`, so the pass skips it and 'bad'
  // stays at a single attempt.
  await outbox.flushOutbox();
  expect(outbox.outboxFor('chat')).toMatchObject([{ status: 'failed', error: 'Only admins can post here.' }]);
  expect(texts()).toEqual(['bad', 'good']);

  const [item] = outbox.outboxFor('chat');
  server.answer = async () => stored;
  // Puts the item back to `queued` under its old id and waits for the pass, so no settling is
  // needed.
  await outbox.retryOutbox(item!.id);
  expect(waiting()).toEqual([]);
  expect(server.sent.at(-1)).toMatchObject({ id: item!.id, content: 'bad' });
});

it('tells the open chat what arrived, with the time of the server', async () => {
  const delivered = vi.fn();
  // Registered first, so its throw would keep the next listener from being called if each call
  // were not caught by itself.
  outbox.onOutboxDelivered(() => {
    throw new Error('a broken screen');
  });
  outbox.onOutboxDelivered(delivered);
  await type('hi');
  await settle();
  expect(delivered).toHaveBeenCalledWith(
    expect.objectContaining({ content: 'hi', serverCreatedAt: '2026-05-01T10:00:00+00:00' }),
  );
});

it('never sends as nobody: a session that cannot be renewed right now is no refusal', async () => {
  // No session matches the sender, so `send` answers `retry` before it reaches `insertText`.
  server.signedIn = '';
  await type('hello');
  await settle();
  expect([texts(), waiting()]).toEqual([[], ['hello queued']]);
  server.signedIn = 'me';
  await vi.advanceTimersByTimeAsync(5000);
  expect([texts(), waiting()]).toEqual([['hello'], []]);
});

it('sends a look only with its style, and silence only when asked for', async () => {
  // A weight without a style is dropped and `silent: false` is left out, which leaves no metadata
  // and so no `client_metadata` key.
  await type('plain', { textWeight: 'bold', silent: false });
  await type('styled', { textStyle: 'wave', textWeight: 'bold', silent: true });
  await settle();
  expect(server.sent.map((row) => row.client_metadata)).toEqual([
    undefined,
    { silent: true, text_style: 'wave', text_weight: 'bold' },
  ]);
});

it('leaves texts of another tab where they are', async () => {
  server.answer = async () => offline;
  await type('mine');
  // `type` uses whatever `outbox` points to, so this keeps hold of the first tab's instance once
  // `restart` replaces the variable.
  const here = outbox;
  await restart();
  // The other tab has read the phone before this one typed more.
  await outbox.flushOutbox();
  await here.enqueueText({ conversationId: 'chat', senderId: 'me', content: 'later' });
  // This tab's save has never seen 'later', so it must read the storage again and carry that text
  // over instead of writing only its own items.
  await type('theirs');
  await settle();
  const onThePhone = JSON.parse(localStorage.getItem('outbox:v1')!);
  expect(onThePhone.map((item: { content: string }) => item.content).sort()).toEqual([
    'later',
    'mine',
    'theirs',
  ]);
});

it('forgets everything at a sign-out, also a text that is on its way', async () => {
  let arrive = (_: Answer) => {};
  server.answer = () => new Promise((resolve) => (arrive = resolve));
  const delivered = vi.fn();
  outbox.onOutboxDelivered(delivered);
  type('hello');
  await settle();
  await outbox.resetOutbox();
  // An offline answer would normally set a retry timer. The reset has raised `era`, so the old
  // pass ends without one.
  arrive(offline);
  // Twice the longest delay, so a leftover retry would show up as a second row.
  await vi.advanceTimersByTimeAsync(120_000);
  expect([waiting(), server.sent.length, localStorage.getItem('outbox:v1')]).toEqual([[], 1, null]);
  expect(delivered).not.toHaveBeenCalled();
});
