export interface LegalSpan {
  s: string;
  /** Bold. */
  b?: 1;
  /** "/" and the slug of another document, or an address for the system. */
  href?: string;
}

export type LegalBlock =
  | { t: 'note' | 'p'; spans: LegalSpan[] }
  | { t: 'h2'; text: string; id: string }
  | { t: 'h3'; text: string }
  | { t: 'ul'; items: LegalSpan[][] };

export interface LegalDocument {
  slug: string;
  title: string;
  summary: string;
  blocks: LegalBlock[];
}

const anchor = (heading: string) =>
  heading
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '');

/** "plain, **bold**, [link](/privacy)" */
function spansOf(text: string): LegalSpan[] {
  const parts = text.split(/\*\*(.+?)\*\*|\[(.+?)\]\((.+?)\)/);
  const spans: LegalSpan[] = [];
  for (let at = 0; at < parts.length; at += 4) {
    const [plain, bold, label, href] = parts.slice(at, at + 4);
    if (plain) spans.push({ s: plain });
    if (bold) spans.push({ s: bold, b: 1 });
    if (label) spans.push({ s: label, href });
  }
  return spans;
}

const joinLines = (text: string) => text.trim().replace(/\s+/g, ' ');

/**
 * Reads the plain form that the documents are written in: blocks with an empty line between them, "> " for the
 * summary box, "## " for a section (numbered here), "### " for a heading inside it, "- " for the items of a list.
 * `words` stand for themselves in braces: addresses that differ from build to build.
 */
export function parseLegal(source: string, words: Record<string, string> = {}): LegalBlock[] {
  const text = source.replace(/\{(\w+)\}/g, (whole, name) => words[name] ?? whole);
  let section = 0;
  return text
    .trim()
    .split(/\n\s*\n/)
    .map((block): LegalBlock => {
      if (block.startsWith('## ')) {
        const heading = joinLines(block.slice(3));
        return { t: 'h2', text: `${++section}. ${heading}`, id: anchor(heading) };
      }
      if (block.startsWith('### ')) return { t: 'h3', text: joinLines(block.slice(4)) };
      if (block.startsWith('> ')) return { t: 'note', spans: spansOf(joinLines(block.slice(2))) };
      if (block.startsWith('- ')) {
        const items = block.slice(2).split(/\n- /);
        return { t: 'ul', items: items.map((item) => spansOf(joinLines(item))) };
      }
      return { t: 'p', spans: spansOf(joinLines(block)) };
    });
}
