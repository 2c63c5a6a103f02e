/*
 * Turns the state of a search into one flat list of keyed rows, and words the text of a message
 * hit. People and chats come first, each under a heading only if there are some. The message
 * section follows once the search for the current text has been answered, with the kind chooser on
 * top.
 */
import type { MessageSearchHit, MessageSearchKind, PublicChatHit } from '@/queries/chat/search';
import type { Search } from './useSearch';

export const KINDS: { value: MessageSearchKind; label: string }[] = [
  { value: 'all', label: 'All' },
  { value: 'dm', label: 'Private chats' },
  { value: 'group', label: 'Groups' },
  { value: 'channel', label: 'Channels' },
];

export type ResultRow = { key: string } & (
  | { kind: 'heading' | 'note'; text: string }
  | { kind: 'kinds' }
  | { kind: 'person'; person: Search['people'][number] }
  | { kind: 'chat'; chat: PublicChatHit }
  | { kind: 'message'; message: MessageSearchHit }
);

const under = (text: string, rows: ResultRow[]): ResultRow[] =>
  rows.length ? [{ kind: 'heading', key: text, text }, ...rows] : [];

export function resultRows(
  search: Pick<
    Search,
    'isSearch' | 'searching' | 'awaitsMessages' | 'hasFailed' | 'people' | 'chats' | 'messages'
  >,
  kind: MessageSearchKind,
): ResultRow[] {
  const { people, chats, messages, awaitsMessages } = search;
  const above = [
    ...under(
      'People',
      people.map((person) => ({ kind: 'person', key: person.id, person })),
    ),
    ...under(
      'Groups and channels',
      chats.map((chat) => ({ kind: 'chat', key: chat.id, chat })),
    ),
  ];
  if (!search.isSearch || search.searching) return above;
  // Only `all` may end in an empty list. Under a narrower kind the chooser must stay, or one
  // couldn't switch back.
  if (!above.length && !messages.length && kind === 'all' && !awaitsMessages) return [];

  // Pages can overlap, and a repeated id would give two rows the same key. The map keeps one row
  // per message, in the place where it first appeared.
  const hits = [...new Map(messages.map((message) => [message.id, message])).values()];
  const rows = hits.map((message): ResultRow => ({ kind: 'message', key: message.id, message }));
  // "No match" is claimed only after an answer, not while messages are awaited or after a failure.
  if (!rows.length && !awaitsMessages && !search.hasFailed) {
    const where = KINDS.find(({ value }) => value === kind)?.label.toLowerCase();
    rows.push({
      kind: 'note',
      key: 'note',
      text: kind === 'all' ? 'No messages match.' : `No messages match in ${where}.`,
    });
  }
  return [...above, ...under('Messages', [{ kind: 'kinds', key: 'kinds' }, ...rows])];
}

/** A hit's text, behind the name of who wrote it where the chat doesn't say so. */
export function hitText(
  { conv_type, sender_id, sender_name, content }: MessageSearchHit,
  me: string,
): string {
  const mine = sender_id === me && (conv_type === 'group' || conv_type === 'dm');
  // In a direct message only my own lines get a name, as the chat itself tells who the other is.
  const writer = mine ? 'You' : conv_type === 'group' && sender_name;
  return `${writer ? `${writer}: ` : ''}${content ?? ''}`;
}
