/*
 * Checks how changes shown early live beside answers of the backend, on one cached list that
 * starts as milk before each test.
 */
import { beforeEach, expect, test } from 'vitest';
import { setStoreUser } from '@/lib/user/userStore';
import { loads, showChange } from './loads';

const key = ['list'];
const shown = () => loads.getQueryData(key);
const add = (item: string) => showChange<string[]>(key, (items) => [...items, item]);

beforeEach(() => {
  loads.clear();
  loads.setQueryData(key, ['milk']);
});

// Taking back eggs replays the steps that are left, here only rice, on the base `['milk']`.
test('a refused change is taken back alone, and the one after it stays', () => {
  const takeBack = add('eggs');
  add('rice');
  takeBack();
  expect(shown()).toEqual(['milk', 'rice']);
});

// The new answer is another array than the one last shown, so `takeBack` returns without touching
// it.
test('what the backend has said since is not undone', () => {
  const takeBack = add('eggs');
  loads.setQueryData(key, ['tea']);
  takeBack();
  expect(shown()).toEqual(['tea']);
});

// The change cancels the read, and `prefetchQuery` swallows that, so the await doesn't throw.
test('a read that began before a change does not undo it', async () => {
  const old = Promise.withResolvers<string[]>();
  const reading = loads.prefetchQuery({ queryKey: key, queryFn: () => old.promise });
  add('eggs');
  old.resolve(['milk']);
  await reading;
  expect(shown()).toEqual(['milk', 'eggs']);
});

test('the next person finds nothing of it', async () => {
  await setStoreUser('anna');
  await setStoreUser('ben');
  expect(shown()).toBeUndefined();
});
