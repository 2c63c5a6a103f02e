/*
 * Pins the search, the grid arithmetic and the routes of the app tiles. The route test looks at
 * the route files on disk, so renaming a screen without its tile fails here.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { searchApps, tileGrid } from '@/components/shell/apps/apps';

const found = (query: string) =>
  searchApps(query).map(({ title, tiles }) => `${title}: ${tiles.map((tile) => tile.label).join(', ')}`);

// A hit may come from the blurb: tasks finds Household and Projects by theirs.
test.each([
  ['  DOCS ', ['Plans & work: Docs']],
  ['tasks', ['Everyday: Tasks, Household', 'Plans & work: Projects']],
  ['webhooks', ['Fun & community: Bots']],
  ['zzz', []],
])('searching for "%s"', (query, expected) => expect(found(query)).toEqual(expected));

// Counts the tiles in APPS, so adding or removing one means changing the 33.
test('without a word every tool is there', () => {
  expect(searchApps(' ').flatMap((section) => section.tiles)).toHaveLength(33);
});

test.each([
  [320, 3, 98],
  [360, 3, 112],
  [411, 4, 96],
  [800, 6, 129],
  [1600, 6, 156],
])('a window %d wide has %d tiles in a row', (width, columns, tileWidth) =>
  expect(tileGrid(width)).toEqual({ columns, tileWidth }),
);

// A route may be a file of its own or the index of a folder; those with neither stay in the list,
// so a failure names them.
test('every tile leads to a screen', () => {
  const exists = (file: string) => existsSync(join(import.meta.dirname, '../../../routes/(app)', file));
  const routes = searchApps('').flatMap(({ tiles }) => tiles.map(({ route }) => route));
  expect(routes.filter((route) => !exists(`${route}.tsx`) && !exists(`${route}/index.tsx`))).toEqual([]);
});
