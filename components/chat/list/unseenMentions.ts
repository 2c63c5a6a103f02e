/** Which messages that call me I haven't looked at yet, over several visits of a chat. */

const MOST_SEEN = 300;

/** Only what came after `since` counts, except for what is in `seen`. */
export interface MentionsSeenMark {
  since: string;
  seen: string[];
}

export interface Mention {
  id: string;
  created_at: string;
}

export function parseSeenMark(text: string | null): MentionsSeenMark | null {
  try {
    const { since, seen } = JSON.parse(text ?? 'null') ?? {};
    return typeof since === 'string' ? { since, seen: Array.isArray(seen) ? seen : [] } : null;
  } catch {
    return null;
  }
}

/** The oldest first. */
export const unseenOf = (
  mentions: readonly Mention[],
  mark: MentionsSeenMark,
  viewed: ReadonlySet<string>,
  hidden: ReadonlySet<string>,
): string[] =>
  mentions
    .filter(({ id }) => !mark.seen.includes(id) && !viewed.has(id) && !hidden.has(id))
    .sort((a, b) => (a.created_at < b.created_at ? -1 : 1))
    .map(({ id }) => id);

/** What the next visit begins with: time moves on only when it is certain that nothing is left to look at. */
export function nextSeenMark(
  mentions: readonly Mention[],
  mark: MentionsSeenMark,
  viewed: ReadonlySet<string>,
  isAllSeen: boolean,
  now: string,
): MentionsSeenMark {
  if (isAllSeen && mentions.length) return { since: now, seen: [] };
  const seen = new Set([...mark.seen, ...mentions.map(({ id }) => id).filter((id) => viewed.has(id))]);
  return { since: mark.since, seen: [...seen].slice(-MOST_SEEN) };
}
