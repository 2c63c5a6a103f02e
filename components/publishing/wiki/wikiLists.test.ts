/*
 * Checks how wikiLists files pages under categories, orders wikis by their latest edit and decides
 * when a followed page is news.
 */
import { expect, test } from 'vitest';
import { byLatestEdit, fileByCategory, isUpdated } from './wikiLists';

/**
 * The default editor and time matter to the isUpdated cases at the end, which are written against
 * them.
 */
const page = (id: string, more = {}) => ({
  id,
  title: id,
  conversation_id: 'a',
  category_id: null,
  updated_at: '2026-05-02T10:00:00+00:00',
  last_edited_by: 'ben',
  ...more,
});

test('pages stand under their category, and under "Other pages" when it is gone', () => {
  // Reduces headings and pages to one list of strings, so a single comparison covers both grouping
  // and order.
  const lines = (...input: Parameters<typeof fileByCategory>) =>
    fileByCategory(...input).map((line) => ('heading' in line ? line.heading : line.id));
  const pages = [page('x', { category_id: 'gone' }), page('y', { category_id: 'r' })];
  expect(
    lines(
      [
        { id: 'e', name: 'Empty' },
        { id: 'r', name: 'Rules' },
      ],
      pages,
    ),
  ).toEqual(['Empty', 'Rules', 'y', 'Other pages', 'x']);
  expect(lines([], pages)).toEqual(['Pages', 'x', 'y']);
  expect(lines([], [])).toEqual([]);
});

test('wikis without pages come last, in their order', () => {
  const groups = ['a', 'b', 'c', 'd'].map((id) => ({
    id,
    name: id,
    type: 'group',
    avatar_url: null,
    created_by: null,
    role: 'member',
  }));
  // Wikis "a" and "c" have no pages and both count as time 0. The sort is stable, so they keep
  // their given order.
  const pages = [
    page('x', { conversation_id: 'd', updated_at: '2026-06-01T00:00:00+00:00' }),
    page('y', { conversation_id: 'b' }),
  ];
  expect(byLatestEdit(groups, pages).map(({ group }) => group.id)).toEqual(['d', 'b', 'a', 'c']);
});

// In the third case both times are the same instant in different notation, which must not count as
// newer. A page that was never seen is not news either.
test.each([
  ['2026-05-01T10:00:00+00:00', 'anna', true],
  ['2026-05-01T10:00:00+00:00', 'ben', false],
  ['2026-05-02T10:00:00.000Z', 'anna', false],
  [null, 'anna', false],
])('seen at %s by %s, Ben’s edit is news: %s', (seen_at, me, flagged) => {
  expect(isUpdated({ page: page('x'), seen_at }, me)).toBe(flagged);
});
