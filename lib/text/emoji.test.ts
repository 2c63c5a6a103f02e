/*
 * Pins down how a text is cut into emoji, letters and other runs, and how single emoji are named
 * and toned. The tables write emoji in brackets, so one list shows both the cuts and their kind.
 * Two tests go beyond tables: one measures processor time on very long input, the other compares
 * the skin tone ranges with the engine's own Unicode data.
 */
import { expect, it } from 'vitest';
import { emojiCode, emojiOnlyCount, graphemes, hasEmoji, splitEmoji, withSkinTone } from './emoji';

/** The pieces of a text, the emoji among them in brackets. */
const pieces = (text: string) => splitEmoji(text).map(({ emoji, value }) => (emoji ? `[${value}]` : value));

it.each([
  ['', []],
  ['no pictures here', ['no pictures here']],
  ['ok 👍🏽!', ['ok ', '[👍🏽]', '!']],
  ['👍👍', ['[👍]', '[👍]']],
  ['1\uFE0F\u20E3 2\u20E3 3\uFE0F', ['[1\uFE0F\u20E3]', ' ', '[2\u20E3]', ' 3\uFE0F']],
  ['© \u00A9\uFE0F', ['© ', '[\u00A9\uFE0F]']],
  ['\u263A \u263A\uFE0E', ['[\u263A]', ' \u263A\uFE0E']],
  ['🇩🇪🇫', ['[🇩🇪]', '[🇫]']],
  ['👨‍👩‍👧‍👦', ['[👨‍👩‍👧‍👦]']],
  ['👍\u200D', ['[👍]', '\u200D']],
  ['👍\u200Da', ['[👍]', '\u200Da']],
  ['🏴󠁧󠁢󠁳󠁣󠁴󠁿 🏴‍☠️', ['[🏴󠁧󠁢󠁳󠁣󠁴󠁿]', ' ', '[🏴‍☠️]']],
  ['👁️‍🗨️', ['[👁️‍🗨️]']],
  ['a\uD83D', ['a\uD83D']],
  ['\uFE0F\u20E3', ['\uFE0F\u20E3']],
  ['🏽', ['[🏽]']],
])('finds the emoji of %j', (text, expected) => {
  expect(pieces(text)).toEqual(expected);
  // Ties the yes-or-no answer to the same cuts, so the two cannot drift apart.
  expect(hasEmoji(text)).toBe(expected.some((piece) => piece.startsWith('[')));
});

it.each([
  ['e\u0301a', ['e\u0301', 'a']],
  ['a\r\nb\nc', ['a', '\r\n', 'b', '\n', 'c']],
  ['x👨‍💻y', ['x', '👨‍💻', 'y']],
  ['👍\u0301', ['👍', '\u0301']],
  ['नि', ['नि']],
])('counts the letters of %j', (text, expected) => {
  expect(graphemes(text)).toEqual(expected);
});

// The row with 70 spaces holds two emoji of two UTF-16 units each, 74 in total, which is over the
// limit of 64 and so gives 0.
it.each([
  ['👍 👍', 2],
  ['  ❤️\n', 1],
  ['👍👍👍', 3],
  ['👍👍👍👍', 0],
  ['👍 yes', 0],
  ['', 0],
  ['   ', 0],
  [null, 0],
  ['12', 0],
  [`👍${' '.repeat(70)}👍`, 0],
])('tells how many emoji %j is made of', (text, count) => {
  expect(emojiOnlyCount(text)).toBe(count);
});

it('takes hostile texts in a moment', () => {
  const long = 50_000;
  const texts = [
    '👍'.repeat(long),
    '👨\u200D'.repeat(long),
    '\u200D'.repeat(long),
    `👍${'\uFE0F'.repeat(long)}`,
    `🏴${'\u{E0067}'.repeat(long)}`,
    `a${'\u0301'.repeat(long)}`,
    '🇦'.repeat(long),
    '#\uFE0F'.repeat(long),
    '\uD83D'.repeat(long),
  ];
  const started = process.threadCpuUsage();
  for (const text of texts) {
    // The lengths must add up to the whole text: a cut that drops or repeats a character fails
    // here.
    expect(splitEmoji(text).reduce((length, { value }) => length + value.length, 0)).toBe(text.length);
    expect(graphemes(text).join('')).toBe(text);
    emojiOnlyCount(text);
  }
  // threadCpuUsage counts microseconds, so this allows 5000 ms for the nine texts together.
  expect(process.threadCpuUsage(started).user / 1000).toBeLessThan(5000);
});

it.each([
  ['❤️', '2764'],
  ['❤️‍🔥', '2764-200d-1f525'],
  ['®️', 'ae'],
  ['#️⃣', '23-20e3'],
  ['👍🏽', '1f44d-1f3fd'],
])('names the picture of %s', (emoji, code) => {
  expect(emojiCode(emoji)).toBe(code);
});

it.each([
  ['👋', 'medium', '👋🏽'],
  ['✌️', 'dark', '✌🏿'],
  ['👨‍💻', 'light', '👨🏻‍💻'],
  ['👨‍👩‍👦', 'medium', '👨‍👩‍👦'],
  ['❤️', 'medium', '❤️'],
  ['👋🏿', 'light', '👋🏿'],
  ['👋', 'default', '👋'],
  ['👋', 'toString', '👋'],
  ['👋', null, '👋'],
  ['custom:12', 'medium', 'custom:12'],
])('gives %s the skin tone %s', (emoji, tone, expected) => {
  expect(withSkinTone(emoji, tone)).toBe(expected);
});

it('knows all that can have a skin tone', () => {
  // The upper bound lies just past U+1FAFF, so the last toned range, up to U+1FAF8, is covered.
  for (let code = 0x2000; code < 0x1fb00; code++) {
    const char = String.fromCodePoint(code);
    // An emoji that takes no tone comes back unchanged, which is what this comparison relies on.
    const takesTone = withSkinTone(char, 'dark') !== char;
    if (takesTone !== /\p{Emoji_Modifier_Base}/u.test(char)) expect.fail(`${char} U+${code.toString(16)}`);
  }
});
