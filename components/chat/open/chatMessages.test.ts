/*
 * Pins down how the list functions merge single messages, pages, quotes and reactions into what is
 * held. Besides the resulting order, the cases compare object identity with `toBe`: an input that
 * changes nothing has to give back the very same array or message.
 */
import { expect, test } from 'vitest';
import { changeQuotes, changeReactions, insertMessage, mergeLatest, reconcile } from './chatMessages';

/**
 * Times are compared as strings, so the minute is padded: "09" sorts before "10", while a bare "9"
 * would come after it.
 */
const at = (id: string, minute: number, text = '') => ({
  id,
  text,
  created_at: `2024-05-15T12:${String(minute).padStart(2, '0')}:00.000000+00:00`,
});
const ids = (messages: { id: string }[]) => messages.map(({ id }) => id).join('');

test('a late message takes its place by time, and no message twice', () => {
  const held = [at('a', 1), at('c', 3)];
  expect(ids(insertMessage(held, at('b', 2)))).toBe('abc');
  expect(ids(insertMessage(held, at('d', 4)))).toBe('acd');
  // The id decides whether a message is held: minute 9 is ignored, and the same array comes back.
  expect(insertMessage(held, at('a', 9))).toBe(held);
});

test('messages of the same time have one order, however they come', () => {
  expect(ids(insertMessage([at('a', 1), at('c', 1)], at('b', 1)))).toBe('abc');
  const held = [at('a', 1), at('b', 1), at('c', 1)];
  // All three times are equal, so the id decides which side of the page a held message falls on:
  // "a" goes before "b", "c" after it.
  expect(ids(mergeLatest(held, [at('b', 1)]))).toBe('abc');
});

test('a fresh page removes what is gone, keeps older pages and newer arrivals', () => {
  const held = [at('a', 1), at('b', 2), at('x', 3), at('c', 4), at('n', 9)];
  // The page spans minutes 2 to 5. "x" at minute 3 lies inside that span but isn't on the page, so
  // it is dropped; "a" is older and "n" newer, so both stay.
  expect(ids(mergeLatest(held, [at('b', 2), at('c', 4), at('d', 5)]))).toBe('abcdn');
  expect(mergeLatest(held, [])).toBe(held);
});

test('a page that does not reach the held messages leaves no silent gap', () => {
  expect(ids(mergeLatest([at('a', 1), at('b', 2)], [at('y', 30), at('z', 31)], false))).toBe('yz');
});

test('rows of unchanged messages keep their object', () => {
  const held = [at('a', 1), at('b', 2)];
  expect(reconcile(held, [at('a', 1), at('b', 2)])).toBe(held);
  const next = reconcile(held, [at('a', 1), at('b', 2, 'edited')]);
  expect(next[0]).toBe(held[0]);
  expect(next[1]!.text).toBe('edited');
});

test('answers quote a message as it is now, and no more once it is gone', () => {
  const held = [{ reply_to: { id: 'a', content: 'At sven' } }, { reply_to: null }, {}];
  const corrected = changeQuotes(held, 'a', (quote) => ({ ...quote, content: 'At seven' }));
  expect(corrected[0]!.reply_to).toEqual({ id: 'a', content: 'At seven' });
  expect(changeQuotes(held, 'a', () => null)[0]!.reply_to).toBeNull();
  expect(changeQuotes(held, 'b', () => null)).toBe(held);
});

test('reactions come, grow super and go', () => {
  const heart = { emoji: '❤️', user_id: 'ann' };
  const one = changeReactions(undefined, 'INSERT', heart);
  expect(one).toMatchObject([{ ...heart, is_super: false }]);
  expect(changeReactions(one, 'INSERT', heart)).toBe(one);
  expect(changeReactions(one, 'UPDATE', { ...heart, is_super: true })).toMatchObject([{ is_super: true }]);
  expect(changeReactions(one, 'DELETE', heart)).toEqual([]);
});
