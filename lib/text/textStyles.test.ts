/*
 * Checks the pure helpers with tables of inputs, then the stored look through a mocked key-value
 * storage that reads and writes one map. The pure cases use the functions imported here. The last
 * two tests import the module anew, because its store lives as long as the module does and would
 * carry a look from one test into the next. Both fill the map first and import afterwards.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import {
  canStyleText,
  fontWeightFor,
  readTextLook,
  readTextStyle,
  styleNote,
  textStyleLabel,
} from './textStyles';

/**
 * `vi.mock` is moved above the imports, so the map its factory uses has to exist by then; a plain
 * constant would not be initialized yet.
 */
const phone = vi.hoisted(() => new Map<string, string>());
vi.mock('@/platform/kv', () => ({
  getItem: async (key: string) => phone.get(key) ?? null,
  setItem: async (key: string, value: string) => void phone.set(key, value),
}));

it.each([
  ['hello', true],
  ['   ', false],
  ['', false],
  ['meet tomorrow at 17:30', true],
  ['example.org is #1', true],
  ['hi @ben', false],
  ['so **bold**', false],
  ['run `ls`', false],
  ['see https://example.org', false],
  ['#holiday', false],
])('tells whether %j can take a style', (text, expected) => {
  expect(canStyleText(text)).toBe(expected);
});

// "normal" reads as null just like an unknown id, so one value means "no style".
it.each([
  [{ text_style: 'neon' }, 'neon'],
  [{ text_style: 'normal' }, null],
  [{ text_style: 'sparks-of-2031' }, null],
  [{ text_style: 7 }, null],
  [null, null],
  ['neon', null],
])('reads the style of %j', (metadata, expected) => {
  expect(readTextStyle(metadata)).toBe(expected);
});

it('takes the usual look where a message names none that is known', () => {
  expect(readTextLook({ text_weight: 'fat', text_intensity: 'strong' })).toEqual({
    weight: 'regular',
    intensity: 'strong',
  });
  expect(readTextLook(undefined)).toEqual({ weight: 'regular', intensity: 'normal' });
  expect(textStyleLabel('big')).toBe('Big & bold');
  expect(textStyleLabel('unknown')).toBe('Normal');
});

// "big" adds two steps on the weight list: light goes from 0 to 2, which is 700, while heavy would
// reach 5 and is held at the last step, 900.
it.each([
  ['light', 'big', '700'],
  ['regular', 'big', '900'],
  ['heavy', 'big', '900'],
  ['heavy', 'neon', '900'],
  ['regular', 'normal', '400'],
] as const)('draws %s text in style %s with weight %s', (weight, style, font) => {
  expect(fontWeightFor(weight, style)).toBe(font);
});

it.each([
  ['regular', 'normal', 'hi', 'Neon glow'],
  ['bold', 'strong', 'hi', 'Neon glow · Bold · Strong'],
  ['bold', 'normal', ' ', 'Neon glow · Bold · for your next message'],
  ['bold', 'normal', 'hi @ben', 'Neon glow · sends as normal text (link, mention or hashtag)'],
] as const)('tells how a %s, %s look will send %j', (weight, intensity, draft, note) => {
  expect(styleNote('neon', { weight, intensity }, draft)).toBe(note);
});

const KEY = 'zelko:textLook:v1';
beforeEach(() => {
  phone.clear();
  vi.resetModules();
});

it.each([
  ['{"weight":"bold"}', { weight: 'bold', intensity: 'normal' }],
  ['{"weight":"fat","intensity":"strong"}', { weight: 'regular', intensity: 'strong' }],
  ['no json', { weight: 'regular', intensity: 'normal' }],
  ['null', { weight: 'regular', intensity: 'normal' }],
])('reads the stored look %s', async (stored, expected) => {
  phone.set(KEY, stored);
  const { getTextLook } = await import('./textStyles');
  // The stored text comes through an async `getItem`, so this first result is ignored and the look
  // is polled until it matches.
  getTextLook();
  await vi.waitFor(() => expect(getTextLook()).toEqual(expected));
});

it('keeps a look that was chosen before the phone was read', async () => {
  phone.set(KEY, '{"weight":"bold"}');
  const { getTextLook, setTextLook } = await import('./textStyles');
  setTextLook({ weight: 'heavy' });
  // A short real wait lets a late read finish, so the stored "bold" has its chance to overwrite
  // "heavy".
  await new Promise((later) => setTimeout(later, 10));
  expect(getTextLook()).toEqual({ weight: 'heavy', intensity: 'normal' });
  expect(JSON.parse(phone.get(KEY)!)).toEqual(getTextLook());
});
