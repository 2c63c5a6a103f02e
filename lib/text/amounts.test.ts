/*
 * Checks exact labels at the edges: input that is no number, amounts that round to zero, and sizes
 * just below and at a unit's limit.
 */
import { expect, test } from 'vitest';
import { coins, formatBytes, formatMinutes } from './amounts';

test.each([
  [1.4, '1 coin'],
  [-1, '-1 coins'],
  [-0.2, '0 coins'],
  ['many', '0 coins'],
  [null, '0 coins'],
  ['1500', `${(1500).toLocaleString()} coins`],
])('%s is %s', (amount, text) => expect(coins(amount)).toBe(text));

test.each([
  ['large', '0 B'],
  [1023, '1023 B'],
  [1536, '2 KB'],
  [1_048_575, '1024 KB'],
  [1_048_576, '1.0 MB'],
  [10_485_760, '10 MB'],
])('%s bytes are %s', (size, text) => expect(formatBytes(size)).toBe(text));

// 59.5 rounds to 60 first, hence "1 h".
test.each([
  [-5, '0 min'],
  [59.4, '59 min'],
  [59.5, '1 h'],
  [95, '1 h 35 min'],
  [1500, '25 h'],
])('%s minutes are %s', (minutes, text) => expect(formatMinutes(minutes)).toBe(text));
