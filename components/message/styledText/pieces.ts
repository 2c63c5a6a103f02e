import { graphemes } from '@/lib/text/emoji';

export type Piece =
  | { kind: 'br' }
  | { kind: 'space'; text: string }
  /** `start` counts the units before the word in the whole text. */
  | { kind: 'word'; units: string[]; start: number };

export interface Pieces {
  pieces: Piece[];
  /** Units are letters; otherwise whole words. */
  perLetter: boolean;
  /** Of all units. */
  count: number;
}

/** Letters of these scripts change their shape or place beside others, and can't be drawn alone. */
const JOINED_SCRIPTS = /[\u0900-\u0EFF\u1000-\u109F\u1100-\u11FF\u1780-\u17FF\uAC00-\uD7AF]/;
const MOST_LETTERS = 60;
const PIECE = /(\r?\n)|([^\S\n]+?(?=\r?\n|\S|$))|(\S+)/g;

/** Cuts a text into what can move by itself. */
export function buildPieces(text: string): Pieces {
  const perLetter = !JOINED_SCRIPTS.test(text) && graphemes(text).length <= MOST_LETTERS;
  let count = 0;
  const pieces = Array.from(text.matchAll(PIECE), ([whole, lineBreak, space]): Piece => {
    if (lineBreak) return { kind: 'br' };
    if (space) return { kind: 'space', text: space };
    const units = perLetter ? graphemes(whole) : [whole];
    const start = count;
    count += units.length;
    return { kind: 'word', units, start };
  });
  return { pieces, perLetter, count };
}
