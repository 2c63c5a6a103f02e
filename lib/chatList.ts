import { formatDateDivider, isNewDay } from '@/lib/time';

export const UNREAD_DIVIDER_ID = 'unread-divider';
const RUN_MS = 180_000;

/** What the list needs of a message. */
export interface ListedMessage {
  id: string;
  sender_id: string | null;
  created_at: string;
  is_system?: boolean;
  media_type: string | null;
}

export type ChatListItem<Message extends ListedMessage, Pending, Queued> =
  | { kind: 'date'; id: string; label: string }
  | { kind: 'unread'; id: typeof UNREAD_DIVIDER_ID }
  /** `first` and `last` tell where a run of one sender begins and ends. */
  | { kind: 'message'; id: string; message: Message; first: boolean; last: boolean }
  | { kind: 'pending'; id: string; upload: Pending }
  | { kind: 'outbox'; id: string; item: Queued };

export interface ChatListInput<Message, Pending, Queued> {
  /** Oldest first. */
  messages: readonly Message[];
  uploads?: readonly Pending[];
  outbox?: readonly Queued[];
  me: string;
  hiddenIds?: ReadonlySet<string>;
  /** Senders whose messages stay away; the caller passes them in groups only. */
  mutedSenders?: ReadonlySet<string> | null;
  /** My read position: the first later message of somebody else gets the divider above it. */
  unreadSince?: string | null;
}

/** Two messages of one sender within three minutes stand together. */
export function sameRun(a: ListedMessage, b: ListedMessage): boolean {
  const stand = (message: ListedMessage) => !message.is_system && message.media_type !== 'call';
  return (
    a.sender_id === b.sender_id &&
    stand(a) &&
    stand(b) &&
    Math.abs(Date.parse(a.created_at) - Date.parse(b.created_at)) <= RUN_MS
  );
}

/** By the reader's own days, so that each divider has an id of its own. */
function localDay(iso: string): string {
  const date = new Date(iso);
  return `${date.getFullYear()}-${date.getMonth() + 1}-${date.getDate()}`;
}

/** The rows of a chat, oldest first. */
export function buildChatList<
  Message extends ListedMessage,
  Pending extends { id: string },
  Queued extends { id: string },
>(input: ChatListInput<Message, Pending, Queued>): ChatListItem<Message, Pending, Queued>[] {
  const { messages, uploads = [], outbox = [], me, hiddenIds, mutedSenders, unreadSince } = input;
  const items: ChatListItem<Message, Pending, Queued>[] = [];
  const since = unreadSince ? Date.parse(unreadSince) : Number.NaN;
  let dividerIsDue = !Number.isNaN(since);
  let previous: Message | null = null;

  for (const message of messages) {
    if (hiddenIds?.has(message.id)) continue;
    if (message.sender_id && mutedSenders?.has(message.sender_id)) continue;
    if (isNewDay(previous?.created_at, message.created_at)) {
      const id = `date-${localDay(message.created_at)}`;
      items.push({ kind: 'date', id, label: formatDateDivider(message.created_at) });
    }
    if (dividerIsDue && message.sender_id !== me && Date.parse(message.created_at) > since) {
      items.push({ kind: 'unread', id: UNREAD_DIVIDER_ID });
      dividerIsDue = false;
    }
    const before = items.at(-1);
    const joins = before?.kind === 'message' && sameRun(before.message, message);
    if (joins) before.last = false;
    items.push({ kind: 'message', id: message.id, message, first: !joins, last: true });
    previous = message;
  }

  const loaded = new Set(messages.map(({ id }) => id));
  for (const upload of uploads)
    if (!loaded.has(upload.id)) items.push({ kind: 'pending', id: upload.id, upload });
  for (const item of outbox) if (!loaded.has(item.id)) items.push({ kind: 'outbox', id: item.id, item });
  return items;
}

/** Puts an older page in front; rows that are there already are dropped. The same list when nothing is new. */
export function prependOlder<Message extends { id: string }>(
  messages: Message[],
  older: readonly Message[],
): Message[] {
  const known = new Set(messages.map(({ id }) => id));
  const added = older.filter(({ id }) => !known.has(id));
  return added.length ? [...added, ...messages] : messages;
}

/** Lays a newer reading of messages over those that are there; order by time, nothing twice. */
export function mergeMessages<Message extends { id: string; created_at: string }>(
  messages: readonly Message[],
  fresh: readonly Message[],
): Message[] {
  const byId = new Map(messages.map((message) => [message.id, message]));
  for (const message of fresh) byId.set(message.id, { ...byId.get(message.id), ...message });
  return [...byId.values()].sort((a, b) =>
    a.created_at < b.created_at ? -1 : a.created_at > b.created_at ? 1 : 0,
  );
}
