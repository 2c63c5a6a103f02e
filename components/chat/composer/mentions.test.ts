/*
 * Checks the mention helpers with plain values: the query a draft ends in, the completed name, the
 * pattern that finds a call, and the mark of what was seen.
 */
import { describe, expect, it } from 'vitest';
import { getActiveMentionQuery, insertMention, mentionPattern } from '@/components/chat/composer/mentions';
import { nextSeenMark, parseSeenMark, unseenOf } from '@/components/chat/list/unseenMentions';

it.each([
  ['hello @Ann', { query: 'ann', start: 6 }],
  ['@', { query: '', start: 0 }],
  ['mail me@home', null],
  ['@ann and', null],
  ['@a.b-c_d', { query: 'a.b-c_d', start: 0 }],
  ['@ann @be', { query: 'be', start: 5 }],
  ['nothing', null],
])('a draft that ends in %j', (draft, query) => expect(getActiveMentionQuery(draft)).toEqual(query));

it('puts the name in the place of what was typed', () =>
  expect(insertMention('hello @an', 'anna', 6)).toBe('hello @anna '));

describe('who is called', () => {
  it.each([
    ['@anna.', true],
    ['hey @ANNA!', true],
    ['@annabel', false],
    ['x@anna', false],
    ['@all', true],
  ])('%s', (text, calls) => expect(mentionPattern('anna', true).test(text)).toBe(calls));

  it('everybody only where there is one', () =>
    expect(mentionPattern('anna', false).test('@all')).toBe(false));
  // Unescaped, the dot in "a.b" would match the x.
  it('a name is no pattern', () => expect(mentionPattern('a.b', false).test('@axb')).toBe(false));
});

describe('what was looked at', () => {
  const mentions = ['3', '1', '2'].map((id) => ({ id, created_at: `2026-01-0${id}` }));
  const mark = { since: '2026-01-01', seen: ['1'] };
  const none = new Set<string>();

  it('leaves the rest, the oldest first', () =>
    expect(unseenOf(mentions, mark, none, new Set(['2']))).toEqual(['3']));

  // Viewing some adds their ids and keeps `since`. Once all are viewed, `since` moves on and the
  // ids can go.
  it.each([
    ['some', new Set(['2']), false, { since: '2026-01-01', seen: ['1', '2'] }],
    ['all', new Set(['2', '3']), true, { since: 'now', seen: [] }],
  ])('after %s', (_, viewed, isAll, next) =>
    expect(nextSeenMark(mentions, mark, viewed, isAll, 'now')).toEqual(next),
  );

  it('stays where it was when nothing called', () =>
    expect(nextSeenMark([], mark, none, true, 'now')).toEqual(mark));

  // "[]" is valid JSON, and still no mark.
  it.each(['no json', '[]', '{"seen":[]}', null])('a broken mark is none: %s', (text) =>
    expect(parseSeenMark(text)).toBeNull(),
  );
});
