/*
 * Pins down which texts count as translatable and what a text hashes to, with the prefs and the AI
 * queries replaced by stubs.
 */
import { expect, it, vi } from 'vitest';
import { isTranslatable, textHash } from '@/services/message/translation';

vi.mock('@/queries/assistant/ai', () => ({}));
vi.mock('@/lib/settings/prefs', () => ({ getPrefs: () => ({}) }));

it.each([
  ['m', 'ok', true],
  ['m', 'a'.repeat(4000), true],
  ['m', 'a'.repeat(4001), false],
  ['m', ' x ', false],
  ['m', '12:30 !!', false],
  ['m', 'https://a.test/page', false],
  ['m', 'look: https://a.test/page', true],
  ['m', 'मुझे', true],
  ['temp-1', 'hello', false],
  ['m', null, false],
])('message %s with %.20j can be translated: %s', (id, text, expected) =>
  expect(isTranslatable(id, text)).toBe(expected),
);

// The empty text leaves the seed 5381, which is "45h" in base 36; each character multiplies by 33
// and adds its code.
it.each([
  ['', '45h'],
  ['abc', '3772q3'],
])('%j hashes to %s', (text, hash) => expect(textHash(text)).toBe(hash));
