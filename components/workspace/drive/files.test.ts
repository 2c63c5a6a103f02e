/*
 * Checks the icon chosen for a mime type, where pattern order matters, and the folder path, which
 * keeps only the nearest names.
 */
import { expect, test } from 'vitest';
import { folderPath, iconOfType } from './files';

test.each([
  ['text/csv', 'grid-outline'],
  ['application/vnd.openxmlformats-officedocument.spreadsheetml.sheet', 'grid-outline'],
  ['application/x-zip-compressed', 'archive-outline'],
  [null, 'attach-outline'],
])('%s looks like %s', (type, icon) => expect(iconOfType(type)).toBe(icon));

test('a path names the twenty nearest folders', () => {
  // Each folder's parent is the one before it, so f0 to f4 fall off the path of '24'.
  const folders = Array.from({ length: 25 }, (_, i) => ({
    id: `${i}`,
    name: `f${i}`,
    parent_id: i ? `${i - 1}` : null,
  }));
  expect(folderPath('2', folders)).toBe('f0 / f1 / f2');
  expect(folderPath('24', folders)).toMatch(/^f5 \/ .* f24$/);
});
