import { parseRichText, type RichTextToken } from '@/lib/text/richText';

export const FORMAT_HINT =
  'Tip: start a line with # for a heading, - for a bullet. Use **bold** and _italic_.';

/** One line of a body. */
export interface Block {
  kind: 'heading' | 'subheading' | 'item' | 'quote' | 'plain';
  text: string;
  /** What stands before a list item. */
  marker?: string;
  /** The room above it, in points. */
  margin: number;
}

const HEADING_MARGINS: Partial<Record<Block['kind'], number>> = { heading: 14, subheading: 12 };
/** No line that a person wrote has more; each costs the phone a view. */
const MOST_SPANS = 200;

function readLine(line: string): Omit<Block, 'margin'> {
  const after = (start: RegExpExecArray) => line.slice(start[0].length);
  const heading = /^(#{1,6})\s+/.exec(line);
  if (heading) return { kind: heading[1] === '#' ? 'heading' : 'subheading', text: after(heading) };
  const item = /^\s*(?:[-*•]|(\d+)[.)])\s+/.exec(line);
  if (item) return { kind: 'item', marker: item[1] ? `${item[1]}.` : '•', text: after(item) };
  const quote = /^>\s?/.exec(line);
  return quote ? { kind: 'quote', text: after(quote) } : { kind: 'plain', text: line };
}

/** Every line that isn't blank is a block of its own; blank ones widen the step to the next. */
export function parseBody(text: string): Block[] {
  const blocks: Block[] = [];
  let gap = false;
  for (const typed of text.split('\n')) {
    const line = typed.trimEnd();
    if (line) {
      const block = readLine(line);
      blocks.push({ ...block, margin: blocks.length ? (HEADING_MARGINS[block.kind] ?? (gap ? 10 : 2)) : 0 });
    }
    gap = !line;
  }
  return blocks;
}

/** The spans of a block. Of a line with absurdly many, the rest is plain text. */
function spansOf(text: string): RichTextToken[] {
  const spans = parseRichText(text);
  if (spans.length <= MOST_SPANS) return spans;
  const rest = spans.slice(MOST_SPANS).map(({ value }) => value);
  return [...spans.slice(0, MOST_SPANS), { type: 'text', value: rest.join('') }];
}

/** The first blocks with their spans, until there are about `most` things to draw. */
export function firstBlocks(blocks: Block[], most: number): (Block & { spans: RichTextToken[] })[] {
  const taken = [];
  let pieces = 0;
  for (const block of blocks) {
    if (pieces >= most) break;
    const spans = spansOf(block.text);
    taken.push({ ...block, spans });
    pieces += 1 + spans.length;
  }
  return taken;
}

/** The beginning of a body on one line, without its markers. */
export const plainPreview = (text: string | null | undefined, length = 140): string =>
  (text ?? '')
    .replace(/\r?\n+/g, ' ')
    .replace(/[#>*_`~]/g, '')
    .replace(/\s{2,}/g, ' ')
    .trim()
    .slice(0, length);
