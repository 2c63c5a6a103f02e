/*
 * Checks the legal texts as they come out of the parser, because a slip in their plain form raises
 * no error there and merely yields the wrong blocks. The documents are loaded once and shared by
 * the tests, which only read them. Two helpers flatten blocks into spans and texts; on these rest
 * the counts for each document, the check of links and the check of characters. The last test
 * needs the index alone. An intended change to a text usually means changing its row of counts as
 * well.
 */
import { expect, test } from 'vitest';
import { LEGAL_INDEX, type LegalBlock, type LegalSpan, legalEntry, loadLegalDocs } from '@/lib/legal';

/**
 * Awaited at the top level because the tests use the result directly; if loading fails, the whole
 * file fails before a test runs.
 */
const docs = await loadLegalDocs();

/**
 * A list holds one array of spans for each item, so one level of flattening is enough. Headings
 * have no spans and give an empty array.
 */
const spansIn = (block: LegalBlock): LegalSpan[] =>
  block.t === 'ul' ? block.items.flat() : 'spans' in block ? block.spans : [];

/**
 * Returns what a reader sees: the text of headings and the words of spans. Targets of links and
 * ids of headings are left out.
 */
const textsIn = (block: LegalBlock) =>
  'text' in block ? [block.text] : spansIn(block).map((span) => span.s);

// What each document is made of. A section that went missing, or a mark that was not understood, shows here.
test.each([
  // slug, h2, h3, p, ul, items, links to documents, e-mail links, web links
  ['terms', 22, 0, 16, 13, 73, { privacy: 5, guidelines: 2, enforcement: 4, disclaimer: 4 }, 4, 1],
  ['privacy', 12, 5, 21, 9, 59, { terms: 2, guidelines: 1 }, 3, 1],
  ['guidelines', 16, 0, 15, 11, 49, { terms: 1, enforcement: 1 }, 1, 0],
  ['enforcement', 14, 0, 16, 6, 33, { terms: 2, guidelines: 2, privacy: 2 }, 2, 0],
  ['disclaimer', 16, 0, 18, 6, 24, { terms: 2 }, 1, 0],
])('%s is complete', (slug, h2, h3, p, ul, items, links, mails, web) => {
  // An unknown slug makes find return undefined, and taking blocks from it then throws, which
  // fails the row.
  const { blocks } = docs.find((doc) => doc.slug === slug)!;
  const count = (kind: LegalBlock['t']) => blocks.filter((block) => block.t === kind).length;
  // The empty array makes flatMap drop spans without a link, so only real targets remain.
  const hrefs = blocks.flatMap(spansIn).flatMap((span) => span.href ?? []);
  // Tallies links by target: two links to "/terms" give { terms: 2 }. A target that the row
  // doesn't name adds a key of its own and so fails the comparison.
  const linked: Record<string, number> = {};
  for (const href of hrefs) {
    if (href.startsWith('/')) linked[href.slice(1)] = (linked[href.slice(1)] ?? 0) + 1;
  }
  // Compared as one object, so that a failure shows the counts that differ side by side. The order
  // of the keys in linked does not matter.
  expect({
    h2: count('h2'),
    h3: count('h3'),
    p: count('p'),
    ul: count('ul'),
    items: blocks.flatMap((block) => (block.t === 'ul' ? block.items : [])).length,
    linked,
    mails: hrefs.filter((href) => href.startsWith('mailto:')).length,
    web: hrefs.filter((href) => /^https?:.*\/legal$/.test(href)).length,
  }).toEqual({ h2, h3, p, ul, items, linked: links, mails, web });
  // Together with the next line: the summary box opens the document, and there is no second one.
  expect(blocks.map((block) => block.t).indexOf('note')).toBe(0);
  expect(count('note')).toBe(1);
});

// Goes through the parsed spans rather than the source, so the addresses put in for {contact} and
// {site} are checked too.
test('every link leads somewhere, and no document to itself', () => {
  for (const doc of docs) {
    for (const { href } of doc.blocks.flatMap(spansIn)) {
      // Plain and bold spans have no target.
      if (!href) continue;
      // A link inside the app has to name a slug from the index; the message tells which document
      // and which link failed.
      if (href.startsWith('/')) expect(legalEntry(href.slice(1)), `${doc.slug}: ${href}`).not.toBeNull();
      else expect(href).toMatch(/^(mailto:\S+@\S+|https?:\/\/\S+)$/);
      expect(href).not.toBe(`/${doc.slug}`);
    }
  }
});

// Finds marks that the parser left standing, such as an unclosed "**" or a {word} that got no
// value.
test('the texts hold no markup and no characters that a font may lack', () => {
  for (const doc of docs) {
    // The lookahead refuses leftover marks; the class then allows printable ASCII and the arrow,
    // as in "Settings → Calls". Curly quotes, long dashes, line breaks and empty texts fail.
    for (const text of doc.blocks.flatMap(textsIn)) expect(text).toMatch(/^(?!.*(\*\*|\]\(|\{|\}))[ -~→]+$/);
  }
});

test('only the five documents have an entry', () => {
  // Looking up each slug must lead back to an equal entry. If two different entries had the same
  // slug, the second lookup would return the first entry and the comparison would fail.
  expect(LEGAL_INDEX.map((entry) => legalEntry(entry.slug))).toEqual(LEGAL_INDEX);
  for (const slug of ['imprint', '', null, undefined]) expect(legalEntry(slug)).toBeNull();
});
