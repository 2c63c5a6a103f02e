import { ApiError } from './http.ts';

// The hosted service cuts a long request off. The embedded database can't be interrupted, and everybody would wait:
// so what the app never sends is refused before the database sees it.

const DEEPEST_EMBED = 3;
/** Columns, embeds and conditions together; the widest read is a person's settings. */
const MOST_PARTS = 1000;
const MOST_EMBEDS = 20;
const MOST_PATTERNS = 2;
/** A pattern may be tried at each letter of a text, so only the short columns that the app searches take a long one. */
const SEARCHED = new Set(['name', 'tag', 'title', 'description', 'category']);
const LONGEST_PATTERN = { searched: 210, other: 8 };
/** A mention is tried at each "@" only, and ends at the next. */
const MENTION = /^[%*]@([a-z0-9.-]|\\_){1,64}[%*]$/i;
const MOST_ROWS = 500;
/** An address book is the longest list. */
const LONGEST_LIST = 2000;
/** Some thousand levels overflow the stack of the embedded database, which it doesn't survive. */
const DEEPEST_JSON = 100;

/** Conditions whose cost has no bound. */
const ENDLESS = /^\$(i?regex|i?like(Any|All)|textSearch)/;

const isObject = (value: unknown): value is Record<string, unknown> => !!value && typeof value === 'object';

/** Whether a text, read as JSON, nests too deeply. Any text may be: the column that it is meant for decides. */
function nestsTooDeeply(text: string): boolean {
  if (!/^\s*[[{]/.test(text)) return false;
  let depth = 0;
  let quoted = false;
  for (let at = 0; at < text.length; at++) {
    const sign = text[at]!;
    if (sign === '"') quoted = !quoted;
    else if (quoted) at += sign === '\\' ? 1 : 0;
    else if (sign === ']' || sign === '}') depth--;
    else if ((sign === '[' || sign === '{') && ++depth > DEEPEST_JSON) return true;
  }
  return false;
}

function isTooLarge(value: unknown, level = 0): boolean {
  if (typeof value === 'string') return nestsTooDeeply(value);
  if (!isObject(value)) return false;
  const entries = Object.values(value);
  return level > DEEPEST_JSON || entries.some((entry) => isTooLarge(entry, level + 1));
}

/** The entries of an argument, which may also come as the text of a list. */
const countOf = (argument: unknown): number => {
  if (typeof argument === 'string')
    return /^[[{].*[\]}]$/s.test(argument.trim()) ? argument.split(',').length : 1;
  return Array.isArray(argument) ? argument.flat(DEEPEST_JSON).length : 1;
};

const isCheapPattern = (pattern: string, column: string) =>
  MENTION.test(pattern) || pattern.length <= LONGEST_PATTERN[SEARCHED.has(column) ? 'searched' : 'other'];

/** Whether the columns and conditions of a read are more than the app ever asks. */
function readsTooMuch(read: unknown): boolean {
  let [parts, embeds, patterns] = [0, 0, 0];
  const isRefused = (part: unknown, level: number, column = ''): boolean =>
    isObject(part) &&
    Object.entries(part).some(([key, value]) => {
      // A cast can blow a value up, and one that fails prints it while its procedure is rolled back.
      if (key === 'cast' || ENDLESS.test(key)) return true;
      if (key === '$like' || key === '$ilike') {
        return ++patterns > MOST_PATTERNS || !isCheapPattern(String(value), column);
      }
      if (key === '$in' || key === '$notIn') return countOf(value) > LONGEST_LIST;
      if (key === 'select' && (level > DEEPEST_EMBED || embeds++ > MOST_EMBEDS)) return true;
      return ++parts > MOST_PARTS || isRefused(value, 'select' in part ? level + 1 : level, key);
    });
  return isRefused(read, 0);
}

/** Whether a request, as the library has read it, asks for more than the app ever does. */
export function asksTooMuch(request: object): boolean {
  const { select, where, values, args } = request as Record<string, unknown>;
  return (
    isTooLarge({ select, where, values, args }) ||
    readsTooMuch({ select, where }) ||
    (Array.isArray(values) && values.length > MOST_ROWS) ||
    (isObject(args) && Object.values(args).some((argument) => countOf(argument) > LONGEST_LIST))
  );
}

/** Only what takes this long counts: no number of ordinary requests uses the allowance up. */
const SLOW_MS = 1000;
const ALLOWED_MS = 15_000;
const WITHIN_MS = 60_000;

/** For the slow requests that no rule foresaw: whoever has kept everybody waiting waits for a minute themselves. */
export function timeAllowance() {
  const spent = new Map<string, { ms: number; since: number }>();
  return async <T>(person: string, work: () => Promise<T>): Promise<T> => {
    for (const [who, { since }] of spent) if (Date.now() - since > WITHIN_MS) spent.delete(who);
    if ((spent.get(person)?.ms ?? 0) > ALLOWED_MS) {
      throw new ApiError(429, 'PT429', 'Too many slow requests. Try again in a minute.');
    }
    const began = Date.now();
    try {
      return await work();
    } finally {
      const ms = Date.now() - began;
      const before = spent.get(person) ?? { ms: 0, since: Date.now() };
      if (ms > SLOW_MS) spent.set(person, { ...before, ms: before.ms + ms });
    }
  };
}
