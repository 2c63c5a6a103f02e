/*
 * Flags and joined emoji count as one character; missing names give "?".
 */
import { expect, it } from 'vitest';
import { initialOf } from '@/lib/text/initialOf';

it.each([
  ['éva', 'É'],
  [' zoe', 'Z'],
  ['👩🏽‍🚀 Mae', '👩🏽‍🚀'],
  ['🇿🇼 Harare', '🇿🇼'],
  ['', '?'],
  [null, '?'],
])('%j begins with %s', (name, initial) => expect(initialOf(name)).toBe(initial));
