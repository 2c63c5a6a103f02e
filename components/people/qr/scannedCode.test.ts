/*
 * Checks how scanned text is sorted into screens, links and plain text, and when the gate takes a
 * code again.
 */
import { expect, test } from 'vitest';
import { appLink } from '@/lib/navigation/links';
import { codeGate, readCode } from './scannedCode';

// "abc" is shorter than the 8 characters an id needs, and the dots and slashes of "/../call" can't
// be part of one, so both stay plain text.
test.each([
  ['TOLVEK:USER:ABCDEF12', { kind: 'screen', path: '/user/ABCDEF12' }],
  [appLink('/user/1234'), { kind: 'screen', path: '/user/1234' }],
  ['tolvek:user:abc', { kind: 'text' }],
  ['tolvek:user:abcdef12/../call', { kind: 'text' }],
  ['HTTPS://example.org/a?b', { kind: 'link' }],
  ['https://example.org/a b', { kind: 'text' }],
  ['javascript://x', { kind: 'text' }],
])('%s', (text, code) => expect(readCode(text)).toMatchObject(code));

test('a code that stays in view rests after it was let go; another comes at once', () => {
  let time = 0;
  const gate = codeGate(() => time);
  expect([gate.take('a'), gate.take('b')]).toEqual([true, false]);
  time = 10_000;
  gate.letGo();
  // Let go at 10000, the code has rested 2499 ms here, one short of the 2500 it needs.
  time = 12_499;
  expect(gate.take('a')).toBe(false);
  time = 12_500;
  expect(gate.take('a')).toBe(true);
  gate.letGo();
  expect(gate.take('b')).toBe(true);
});
