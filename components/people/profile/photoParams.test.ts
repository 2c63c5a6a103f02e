/*
 * Checks that broken or missing viewer parameters still give a usable photo list and start.
 */
import { expect, test } from 'vitest';
import { photosFrom, startIndex } from '@/components/people/profile/photoParams';

test.each([
  [{ urls: '["a","","b"]', url: 'c' }, ['a', 'b']],
  [{ urls: '[1,null]', url: 'c' }, ['c']],
  [{ urls: 'oops', url: 'c' }, ['c']],
  [{ url: 'c' }, ['c']],
  [{ urls: '{}' }, []],
])('%j shows %j', (params, photos) => expect(photosFrom(params)).toEqual(photos));

// The last row has no photos: the start is 0, not -1.
test.each([
  ['5', 2, 1],
  ['1', 2, 1],
  ['-3', 2, 0],
  ['x', 2, 0],
  [undefined, 0, 0],
])('opened at %s of %d', (index, count, start) => expect(startIndex(index, count)).toBe(start));
