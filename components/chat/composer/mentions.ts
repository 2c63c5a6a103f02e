/** "@name" in texts: finding it, and completing it while it is being typed. */

interface MentionQuery {
  /** What was typed after the "@", in lower case. */
  query: string;
  /** Where the "@" stands. */
  start: number;
}

/** The mention that a draft ends in. An "@" inside a word, as in an e-mail address, begins none. */
export function getActiveMentionQuery(draft: string): MentionQuery | null {
  const start = draft.lastIndexOf('@');
  if (start < 0 || (start > 0 && !/\s/.test(draft[start - 1]!))) return null;
  const typed = draft.slice(start + 1);
  return /^[A-Za-z0-9_.-]*$/.test(typed) ? { query: typed.toLowerCase(), start } : null;
}

export const insertMention = (draft: string, username: string, start: number): string =>
  `${draft.slice(0, start)}@${username} `;

const escaped = (text: string) => text.replace(/[.*+?^${}()|[\]\\-]/g, '\\$&');

/** Tells whether a text calls this person, or everybody where that counts. */
export function mentionPattern(username: string, everybody: boolean): RegExp {
  return new RegExp(`(^|\\s)@(${escaped(username)}${everybody ? '|all' : ''})(?![A-Za-z0-9_])`, 'i');
}
