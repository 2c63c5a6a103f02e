/*
 * Cuts a message into a flat list of runs: plain text, styled spans, links, names, hashtags,
 * timestamps and dates. A cursor moves from left to right and, at each position, the character
 * there decides which finder is tried. A finder returns a token with the length of source it used,
 * or null, and what no finder claims is gathered into text runs. Since the cursor jumps past each
 * token, its contents are not parsed again.
 */
import { findDateAt } from './findDateAt';

/** One run of a message text. Markers are left out of `value`; nothing is nested. */
export type RichTextToken =
  | {
      type: 'text' | 'code' | 'bold' | 'underline' | 'strike' | 'italic' | 'mention' | 'hashtag';
      value: string;
    }
  | { type: 'link'; value: string; url: string }
  | { type: 'timestamp'; value: string; seconds: number }
  | { type: 'date'; value: string; at: number; allDay: boolean };

export type RichTextOptions = {
  hashtags?: boolean;
  timestamps?: boolean;
  /** Dates are found only with a valid time to read them against. */
  dateBase?: Date | string | number | null;
};

/**
 * `length` counts source characters, marks included, so it can exceed the value's: "**hi**" has
 * the value "hi" and length 6.
 */
type Found = { token: RichTextToken; length: number };

/**
 * A cheap test of the whole text: each date form holds a digit or one of these words, so other
 * messages skip the date search.
 */
const HAS_DATE =
  /\d|today|tonight|tomorrow|tmrw|tmr|(?:mon|tues|wednes|thurs|fri|satur|sun)day|noon|midnight/i;
const SPACE = /\s/;
/**
 * After one of these characters a hashtag, timestamp or date cannot begin, as it would be in the
 * middle of a word, number or address.
 */
const JOINING = /[A-Za-z0-9_\u00C0-\u024F#@/:.-]/;
const LINK = /https?:\/\/\S+/y;
const MENTION = /@[A-Za-z0-9_.-]{1,30}/y;
const HASHTAG = /#[A-Za-z0-9_\u00C0-\u024F]{1,64}/y;
const TIMESTAMP = /(?:(\d{1,2}):(\d{1,2}):([0-5]\d)|(\d{1,2}):([0-5]\d))(?![\d:A-Za-z])/y;
const AFTER_LINK = '.,!?:;)';
const CLOSES_BEFORE = /[\s.,!?:;)]/;

function matchAt(pattern: RegExp, text: string, position: number): RegExpExecArray | null {
  pattern.lastIndex = position;
  return pattern.exec(text);
}

function findLink(text: string, p: number): Found | null {
  const match = matchAt(LINK, text, p);
  if (!match) return null;
  let end = match[0].length;
  while (AFTER_LINK.includes(match[0][end - 1]!)) end--;
  const url = match[0].slice(0, end);
  return { token: { type: 'link', value: url, url }, length: end };
}

/** A span between two equal marks; may be empty. */
function findSpan(text: string, p: number, mark: string, type: 'code' | 'bold' | 'underline'): Found | null {
  if (!text.startsWith(mark, p)) return null;
  const end = text.indexOf(mark, p + mark.length);
  if (end < 0) return null;
  return { token: { type, value: text.slice(p + mark.length, end) }, length: end + mark.length - p };
}

/** A span whose marks stand at the edges of words, so that snake_case stays as it is. */
function findWordSpan(text: string, p: number, mark: string, type: 'strike' | 'italic'): Found | null {
  const end = text.indexOf(mark, p + 1);
  // Covers both a missing closing mark (-1) and an empty span, so "~~" stays text.
  if (end < p + 2) return null;
  const after = text[end + 1];
  // Only the next mark is considered. In "_hi_there" a letter follows it, so there is no span.
  if (after !== undefined && !CLOSES_BEFORE.test(after)) return null;
  return { token: { type, value: text.slice(p + 1, end) }, length: end + 1 - p };
}

function findHashtag(text: string, p: number): Found | null {
  const value = matchAt(HASHTAG, text, p)?.[0];
  // Digits alone make no hashtag: "#123" stays text, "#1a" is one.
  if (!value || !/\D/.test(value.slice(1))) return null;
  return { token: { type: 'hashtag', value }, length: value.length };
}

function findTimestamp(text: string, p: number): Found | null {
  const match = matchAt(TIMESTAMP, text, p);
  if (!match) return null;
  const hours = Number(match[1] ?? 0);
  const minutes = Number(match[2] ?? match[4]);
  // Minutes stop at 59 only when hours are written: "1:60:00" is refused, while "90:00" gives 5400
  // seconds.
  if (match[1] !== undefined && minutes > 59) return null;
  const seconds = hours * 3600 + minutes * 60 + Number(match[3] ?? match[5]);
  return { token: { type: 'timestamp', value: match[0], seconds }, length: match[0].length };
}

function findDate(text: string, p: number, base: Date, allow24: boolean): Found | null {
  const match = findDateAt(text, p, base, allow24);
  if (!match) return null;
  const value = text.slice(p, p + match.length);
  return { token: { type: 'date', value, at: match.at, allDay: match.allDay }, length: match.length };
}

/** Cuts a message text into its runs, once from left to right, in time that grows with its length only. */
export function parseRichText(text: string, options: RichTextOptions = {}): RichTextToken[] {
  const { hashtags = false, timestamps = false, dateBase } = options;
  const base = dateBase == null ? null : new Date(dateBase);
  // An invalid base switches dates off and leaves the other runs as they are.
  const dates = base && !Number.isNaN(base.getTime()) && HAS_DATE.test(text) ? base : null;

  const findAt = (p: number): Found | null => {
    const char = text[p]!;
    const before = p > 0 ? text[p - 1]! : '';
    // The start of the text counts as a space.
    const afterSpace = !before || SPACE.test(before);
    switch (char) {
      case 'h': {
        const link = findLink(text, p);
        if (link) return link;
        break;
      }
      case '`':
        return findSpan(text, p, '`', 'code');
      case '*':
        return findSpan(text, p, '**', 'bold');
      case '~':
        return afterSpace ? findWordSpan(text, p, '~', 'strike') : null;
      case '_':
        return (
          findSpan(text, p, '__', 'underline') ?? (afterSpace ? findWordSpan(text, p, '_', 'italic') : null)
        );
      case '@': {
        const mention = afterSpace && matchAt(MENTION, text, p);
        if (mention) return { token: { type: 'mention', value: mention[0] }, length: mention[0].length };
        break;
      }
      case '#':
        return hashtags && !JOINING.test(before) ? findHashtag(text, p) : null;
    }
    if (!(timestamps || dates) || !/[A-Za-z0-9@]/.test(char) || JOINING.test(before)) return null;
    const timestamp = timestamps && char >= '0' && char <= '9' ? findTimestamp(text, p) : null;
    // A timestamp wins over a date, and with timestamps on, plain clock times are kept from the
    // dates even after "at".
    return timestamp ?? (dates && findDate(text, p, dates, !timestamps));
  };

  const tokens: RichTextToken[] = [];
  // Start of the text not yet put into a token; it is written out just before the next find, or
  // after the loop.
  let plainFrom = 0;
  let p = 0;
  while (p < text.length) {
    const found = findAt(p);
    if (!found) {
      p++;
      continue;
    }
    if (p > plainFrom) tokens.push({ type: 'text', value: text.slice(plainFrom, p) });
    tokens.push(found.token);
    // Each find is at least one character long, so the loop moves on.
    p += found.length;
    plainFrom = p;
  }
  if (plainFrom < text.length) tokens.push({ type: 'text', value: text.slice(plainFrom) });
  return tokens;
}
