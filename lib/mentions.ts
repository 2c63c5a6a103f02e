/** "@name" in texts: finding it, and completing it while it is being typed. */

interface MentionQuery {
  /** What was typed after the "@", in lower case. */
  query: string;
  /** Where the "@" stands. */
  start: number;
}

/** The space before a mention, and its name. */
const MENTION_REGEX = /(^|\s)@([A-Za-z0-9_.-]{1,30})/g;

/** The mention that a draft ends in. An "@" inside a word, as in an e-mail address, begins none. */
export function getActiveMentionQuery(draft: string): MentionQuery | null {
  const start = draft.lastIndexOf('@');
  if (start < 0 || (start > 0 && !/\s/.test(draft[start - 1]!))) return null;
  const typed = draft.slice(start + 1);
  return /^[A-Za-z0-9_.-]*$/.test(typed) ? { query: typed.toLowerCase(), start } : null;
}

export const insertMention = (draft: string, username: string, start: number): string =>
  `${draft.slice(0, start)}@${username} `;

export const extractMentionedUsernames = (text: string | null | undefined): string[] => [
  ...new Set(Array.from((text ?? '').matchAll(MENTION_REGEX), (match) => match[2]!.toLowerCase())),
];

interface ContentPart {
  kind: 'text' | 'mention';
  value: string;
}

export function splitContentParts(text: string | null | undefined): ContentPart[] {
  const parts: ContentPart[] = [];
  let end = 0;
  const add = (kind: ContentPart['kind'], value: string) => value && parts.push({ kind, value });
  for (const match of (text ?? '').matchAll(MENTION_REGEX)) {
    add('text', text!.slice(end, match.index) + match[1]);
    add('mention', `@${match[2]}`);
    end = match.index + match[0].length;
  }
  add('text', (text ?? '').slice(end));
  return parts;
}

const escaped = (text: string) => text.replace(/[.*+?^${}()|[\]\\-]/g, '\\$&');

/** Tells whether a text calls this person, or everybody where that counts. */
export function mentionPattern(username: string, everybody: boolean): RegExp {
  return new RegExp(`(^|\\s)@(${escaped(username)}${everybody ? '|all' : ''})(?![A-Za-z0-9_])`, 'i');
}
