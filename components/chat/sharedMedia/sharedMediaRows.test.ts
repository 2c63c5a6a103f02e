/*
 * Checks how shared items become rows, along with the small helpers for links, hosts, file icons,
 * tile sizes and pin marks. Dates are built and read in local time, so the expected months hold in
 * any time zone.
 */
import { expect, test } from 'vitest';
import { pinMarks } from '@/components/chat/pins/pinMarks';
import { fileIcon } from '@/lib/media/fileIcon';
import { linksIn } from '@/lib/navigation/webLinks';
import { hostOf } from '@/lib/text/hostOf';
import type { SharedMediaItem } from '@/queries/chat/sharedMedia';
import { columnsFor, endOfMonth, sharedRows, tileSize } from './sharedMediaRows';

/**
 * `month` counts from zero, as Date does: 11 is December. The 15th keeps the item well away from
 * the month's edges.
 */
const item = (id: string, month: number, content: string | null = null): SharedMediaItem => ({
  id,
  created_at: new Date(2026, month, 15).toISOString(),
  sender_id: null,
  media_url: null,
  media_type: null,
  media_name: null,
  content,
});

test('photos stand in rows under their months', () => {
  const items = [...'abcdefg'].map((id) => item(id, 11)).concat(item('h', 10));
  // Flattens each row to one string, a month's label or the joined ids of its tiles, so that order
  // and grouping are compared in one go.
  const rows = sharedRows(items, 'media', 3).map((row) =>
    row.kind === 'month' ? row.label : row.kind === 'tiles' ? row.items.map(({ id }) => id).join('') : '',
  );
  expect(rows).toEqual(['December 2026', 'abc', 'def', 'g', 'November 2026', 'h']);
});

test('each link of a message has its row, once', () => {
  // The first link comes twice and the second stands in brackets, which must not become part of
  // it. The other message's "example.com" has no scheme and gives no row.
  const text = 'https://a.example/x, (http://b.example) and https://a.example/x';
  const rows = sharedRows([item('a', 4, text), item('b', 4, 'example.com')], 'link', 3);
  expect(rows.flatMap((row) => (row.kind === 'item' ? row.url : []))).toEqual([
    'https://a.example/x',
    'http://b.example',
  ]);
});

test('a text of dots costs no time', () => {
  const start = process.threadCpuUsage();
  // CPU time of this thread is measured, in microseconds, so waiting for other work doesn't count.
  // Divided by 1000 it is milliseconds, and the limit is five seconds.
  expect(linksIn(`https://${'.'.repeat(100_000)}x${')'.repeat(100_000)}`)).toHaveLength(1);
  expect(process.threadCpuUsage(start).user / 1000).toBeLessThan(5000);
});

test('widths, months, hosts and files', () => {
  expect([599, 600, 899, 900].map(columnsFor)).toEqual([3, 4, 4, 6]);
  // Two gaps of 2 leave 356, a third of that is 118.67, and the size is rounded down.
  expect(tileSize(360, 3, 2)).toBe(118);
  expect(new Date(endOfMonth('2026-12'))).toEqual(new Date(2027, 0, 1));
  expect([hostOf('https://www.example.com/a'), hostOf('nonsense')]).toEqual(['example.com', 'nonsense']);
  expect([fileIcon('a.PDF'), fileIcon('b.zip'), fileIcon('noname'), fileIcon(null)]).toEqual([
    'document-text',
    'archive',
    'document',
    'document',
  ]);
});

test.each([
  [2, '1 0'],
  [5, '3 2 2 1 0'],
  [10, '3 3 2 2 2 1 1 1 0 0'],
])('of %i pins the newest lights the lowest mark', (count, lit) => {
  // Positions count from 0, and the joined string holds the lit mark of each position in turn.
  const marks = Array.from({ length: count }, (_, position) => pinMarks(count, position).lit);
  expect(marks.join(' ')).toBe(lit);
});
