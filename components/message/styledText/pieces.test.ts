/*
 * Checks how buildPieces cuts a text into words, spaces and line breaks, and when words stay whole
 * instead of falling into letters. `show` writes each word with the number of units before it.
 */
import { expect, it } from 'vitest';
import { buildPieces } from './pieces';

/** Words as their units with "|" between, lines as "/". */
const show = (text: string) =>
  buildPieces(text)
    .pieces.map((piece) =>
      piece.kind === 'br'
        ? '/'
        : piece.kind === 'space'
          ? piece.text
          : `${piece.start}:${piece.units.join('|')}`,
    )
    .join('');

// The last text has 63 graphemes with its spaces, over the limit of 60, so `start` grows by 1 per
// word.
it.each([
  ['hi you', '0:h|i 2:y|o|u'],
  ['a\r\nb\n\nc', '0:a/1:b//2:c'],
  ['a  \r\n b ', '0:a  / 1:b '],
  ['👨‍👩‍👧 e\u0301', '0:👨‍👩‍👧 1:e\u0301'],
  ['สวัสดี ครับ', '0:สวัสดี 1:ครับ'],
  [`${'ab '.repeat(20)}abc`, `${Array.from({ length: 20 }, (_, i) => `${i}:ab `).join('')}20:abc`],
])('cuts %j into what can move', (text, expected) => {
  expect(show(text)).toBe(expected);
});

it('lets letters move up to sixty of them', () => {
  expect(buildPieces('a'.repeat(60))).toMatchObject({ perLetter: true, count: 60 });
  expect(buildPieces('a'.repeat(61))).toMatchObject({ perLetter: false, count: 1 });
});
