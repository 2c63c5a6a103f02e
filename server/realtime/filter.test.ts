/*
 * Checks which rows a written filter lets through, and which filters are refused.
 */
import { expect, test } from 'vitest';
import { holds, parseFilter } from './filter.ts';

/**
 * `big` is text, as a large integer may arrive: compared as text, `7` would be greater than `10`.
 */
const row = {
  id: 12,
  name: 'a,b (c) "d"',
  big: '7',
  done: false,
  at: '2024-05-01T10:00:00.123456+00:00',
  gone: null,
};
const types: Record<string, string> = {
  id: 'int4',
  name: 'text',
  big: 'int8',
  done: 'bool',
  at: 'timestamptz',
};

/**
 * The type given to an unknown column doesn't matter, since `holds` refuses a missing value first.
 */
const fits = (filter: string) =>
  parseFilter(filter).every((condition) => holds(condition, types[condition.column] ?? 'text', row));

test.each([
  ['', true],
  ['id=eq.12', true],
  ['id=gt.9', true],
  ['id=lt.9', false],
  ['id=gte.12,id=lte.12', true],
  ['id=gte.12,id=neq.12', false],
  ['id=in.(1,12)', true],
  ['id=in.(1,2)', false],
  ['big=gt.10', false],
  ['done=eq.false', true],
  ['name=eq."a,b (c) \\"d\\""', true],
  ['name=in.(x,"a,b (c) \\"d\\"")', true],
  ['at=eq.2024-05-01T12:00:00.123456+02:00', true],
  ['at=gt.2024-05-01 10:00:00.123455Z', true],
  ['gone=eq.null', false],
  ['gone=neq.x', false],
  ['missing=eq.1', false],
])('%s', (filter, expected) => expect(fits(filter)).toBe(expected));

test.each(['id', 'id=12', 'id=like.%2', 'id=in.1,2', 'eq.1'])('refuses %s', (filter) =>
  expect(() => parseFilter(filter)).toThrow('filter'),
);

test('a filter has an end, or one line would keep the server busy for seconds', () => {
  // 60,006 characters, far over the limit of 8000, so it is refused before any splitting.
  expect(() => parseFilter(`id=eq.${'('.repeat(60_000)}`)).toThrow('too long');
});
