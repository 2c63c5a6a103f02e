import { expect, test } from 'vitest';
import { firstBlocks, parseBody, plainPreview } from './lightMarkdown';

// A marker needs a blank after it, except `>`. Trailing blanks are cut first, so "# " is left as a
// lone "#" and stays plain.
test.each([
  ['# Rules  ', 'heading', 'Rules', undefined],
  ['###### Rules', 'subheading', 'Rules', undefined],
  ['####### Rules', 'plain', '####### Rules', undefined],
  ['#Rules', 'plain', '#Rules', undefined],
  ['# ', 'plain', '#', undefined],
  ['  # Rules', 'plain', '  # Rules', undefined],
  ['  * milk', 'item', 'milk', '•'],
  ['-5 degrees', 'plain', '-5 degrees', undefined],
  ['**Bold** start', 'plain', '**Bold** start', undefined],
  ['007) Stir', 'item', 'Stir', '007.'],
  ['1.5 litres', 'plain', '1.5 litres', undefined],
  ['>Said', 'quote', 'Said', undefined],
  ['>', 'quote', '', undefined],
  [' > Said', 'plain', ' > Said', undefined],
])('%j is a %s', (line, kind, text, marker) => {
  expect(parseBody(line)).toEqual([{ kind, text, marker, margin: 0 }]);
});

test('blank lines widen the step, except above a heading and at the ends', () => {
  // In order: the first block gets 0, "b" 2, "c" 10 after blank lines, and the headings their own
  // 14 and 12.
  const margins = parseBody('\n\n# a\r\nb\n \n\nc\n\n# d\n## e\n\n').map(({ margin }) => margin);
  expect(margins).toEqual([0, 2, 10, 14, 12]);
});

test.each(['a\n', '`a` ', ' ', '1', ' _a', '**', 'http://', '\r', '> '])(
  'a body of nothing but %j is quickly read and little to draw',
  (piece) => {
    // The closing x keeps a body of mere blanks from being trimmed away to nothing.
    const body = `${piece.repeat(100_000 / piece.length)}x`;
    const start = performance.now();
    const shown = firstBlocks(parseBody(body), 2000);
    plainPreview(body);
    expect(performance.now() - start).toBeLessThan(2000);
    // The limit leaves room above 2000 because the last block is taken whole: at most 1999 pieces,
    // then one line with 201 spans.
    expect(shown.length + shown.flatMap(({ spans }) => spans).length).toBeLessThan(2300);
  },
);

test('only web addresses become links, and a crowded line loses no words', () => {
  const [line] = firstBlocks(
    parseBody('[a](javascript:alert(1)) intent://x file:///etc (https://example.org/a).'),
    9,
  );
  expect(line!.spans.filter(({ type }) => type === 'link').map(({ value }) => value)).toEqual([
    'https://example.org/a',
  ]);
  // This line has more spans than a block may keep; the surplus is joined into one plain span, so
  // the words must still add up.
  const [crowded] = firstBlocks(parseBody('**a**b'.repeat(500)), 9);
  expect(crowded!.spans.map(({ value }) => value).join('')).toBe('ab'.repeat(500));
});

test('a preview is one line without markers', () => {
  expect(plainPreview('# One\r\n\n**two** _three_')).toBe('One two three');
  expect(plainPreview('a'.repeat(300))).toHaveLength(140);
  expect(plainPreview(null)).toBe('');
});
