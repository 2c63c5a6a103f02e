/*
 * Checks shares and winners against a fixed moment, then the title of the fault found in a set of
 * options.
 */
import { expect, test } from 'vitest';
import { faultOfOptions, resultsOf } from './voting';

const NOW = Date.parse('2026-03-05T12:00:00Z');
const OPEN = { status: 'open', closes_at: '2026-03-05T12:00:01Z' } as const;
/**
 * The deadline equals NOW, so that very moment already counts as over; OPEN has one second left.
 */
const ENDED = { status: 'open', closes_at: '2026-03-05T12:00:00Z' } as const;
const CLOSED = { status: 'closed', closes_at: null } as const;

// 57 of 200 votes is 28.5% and 143 is 71.5%; both round up, so shares can add up to 101. Three
// equal votes add up to 99.
test.each([
  ['nothing wins while voting goes on', OPEN, [2, 1], [67, 33], []],
  ['the deadline ends it', ENDED, [2, 1], [67, 33], [0]],
  ['a tie has several winners', CLOSED, [1, 1, 1], [33, 33, 33], [0, 1, 2]],
  ['halves are rounded up', CLOSED, [57, 143], [29, 72], [1]],
  ['nothing wins without votes', CLOSED, [0, 0], [0, 0], []],
])('%s', (_name, timing, counts, shares, winners) => {
  const results = resultsOf({ ...timing, counts }, NOW);
  expect(results.map(({ share }) => share)).toEqual(shares);
  expect(results.flatMap(({ won }, index) => (won ? index : []))).toEqual(winners);
});

// Blank options don't count, and repeats are found despite case and outer spaces.
test.each([
  [['Yes', ' ', ''], 'Add options'],
  [['Yes', ' yes '], 'Options repeat'],
  [['Yes', 'Yes!', '', ''], undefined],
])('the options %j', (options, title) => expect(faultOfOptions(options)?.[0]).toBe(title));
