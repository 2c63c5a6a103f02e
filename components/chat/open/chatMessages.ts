/** How the list of an open chat takes in what arrives. Lists are oldest first; unchanged ones stay the same object. */

interface Listed {
  id: string;
  created_at: string;
}

/** By time, and those of the same time by id, as the backend pages them. */
const isBefore = (a: Listed, b: Listed) =>
  a.created_at === b.created_at ? a.id < b.id : a.created_at < b.created_at;

/** Puts a message at its place by time; one that is there already stays as it is. */
export function insertMessage<Message extends Listed>(messages: Message[], message: Message): Message[] {
  if (messages.some(({ id }) => id === message.id)) return messages;
  const position = messages.findIndex((held) => isBefore(message, held));
  return position < 0 ? [...messages, message] : messages.toSpliced(position, 0, message);
}

/** Changes one message; nothing when it isn't listed. */
export function changeMessage<Message extends Listed>(
  messages: Message[],
  id: string,
  change: (message: Message) => Message,
): Message[] {
  const position = messages.findIndex((message) => message.id === id);
  const held = messages[position];
  if (!held) return messages;
  const changed = change(held);
  return changed === held ? messages : messages.with(position, changed);
}

export function removeMessages<Message extends Listed>(
  messages: Message[],
  ids: Iterable<string>,
): Message[] {
  const gone = new Set(ids);
  const left = messages.filter(({ id }) => !gone.has(id));
  return left.length === messages.length ? messages : left;
}

/** Changes what answers show of a message, wherever they quote it; `null` takes the quote away. */
export function changeQuotes<Message extends { reply_to?: { id: string } | null }>(
  messages: Message[],
  id: string,
  change: (quote: NonNullable<Message['reply_to']>) => Message['reply_to'],
): Message[] {
  if (!messages.some(({ reply_to: quote }) => quote?.id === id)) return messages;
  return messages.map((message) =>
    message.reply_to?.id === id ? { ...message, reply_to: change(message.reply_to) } : message,
  );
}

/** Takes a fresh reading, but keeps the object of each message that reads the same, so that its row stays. */
export function reconcile<Message extends Listed>(held: Message[], incoming: Message[]): Message[] {
  if (!held.length) return incoming;
  const known = new Map(held.map((message) => [message.id, message]));
  const next = incoming.map((message) => {
    const old = known.get(message.id);
    return old && JSON.stringify(old) === JSON.stringify(message) ? old : message;
  });
  const same = next.length === held.length && next.every((message, position) => message === held[position]);
  return same ? held : next;
}

/**
 * Lays the newest page over the list. Messages that the page should hold and doesn't are gone. When the page
 * doesn't reach back to what is held, the older ones leave too: a gap in the middle would look like the whole.
 */
export function mergeLatest<Message extends Listed>(
  held: Message[],
  page: Message[],
  joined = true,
): Message[] {
  const first = page[0];
  const last = page.at(-1);
  if (!first || !last) return held;
  const inPage = new Set(page.map(({ id }) => id));
  const others = held.filter(({ id }) => !inPage.has(id));
  return reconcile(held, [
    ...(joined ? others.filter((other) => isBefore(other, first)) : []),
    ...page,
    ...others.filter((other) => isBefore(last, other)),
  ]);
}

interface Reaction {
  emoji: string;
  user_id: string;
  is_super?: boolean;
  created_at?: string;
}

/** The reactions of a message after one came, became a super one, or went. */
export function changeReactions(
  reactions: Reaction[] | undefined,
  event: 'INSERT' | 'UPDATE' | 'DELETE',
  row: Reaction,
): Reaction[] {
  const held = reactions ?? [];
  const isIt = ({ emoji, user_id }: Reaction) => emoji === row.emoji && user_id === row.user_id;
  if (event === 'DELETE') return held.filter((reaction) => !isIt(reaction));
  if (!held.some(isIt))
    return [
      ...held,
      { emoji: row.emoji, user_id: row.user_id, is_super: row.is_super === true, created_at: row.created_at },
    ];
  return row.is_super
    ? held.map((reaction) => (isIt(reaction) ? { ...reaction, is_super: true } : reaction))
    : held;
}
