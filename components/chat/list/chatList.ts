import { getPrefs } from '@/lib/settings/prefs';
import { formatDateDivider } from '@/lib/time/time';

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

interface ChatListInput<Message, Pending, Queued> {
  /** Oldest first. */
  messages: readonly Message[];
  uploads?: readonly Pending[];
  outbox?: readonly Queued[];
  me: string;
  hiddenIds?: ReadonlySet<string>;
  /** Senders whose messages stay away; the caller passes them in groups only. */
  mutedSenders?: ReadonlySet<string> | null;
  /** There are older messages than these: nobody knows yet where the oldest day begins, so it has no divider. */
  hasOlder?: boolean;
  /** My read position: the first later message of somebody else gets the divider above it. */
  unreadSince?: string | null;
}

interface Moment {
  time: number;
  /** By the reader's own days, so that each divider has an id of its own. */
  day: string;
}

// A list of ten thousand messages is built anew with each one that comes: times and dates are worked out once.
const moments = new WeakMap<ListedMessage, Moment>();
const labels = { of: '', byDay: new Map<string, string>() };

const dayOf = (date: Date) => `${date.getFullYear()}-${date.getMonth() + 1}-${date.getDate()}`;

function momentOf(message: ListedMessage): Moment {
  let moment = moments.get(message);
  if (!moment) {
    const date = new Date(message.created_at);
    moment = { time: date.getTime(), day: dayOf(date) };
    moments.set(message, moment);
  }
  return moment;
}

/** "Yesterday" is another day tomorrow, and the form of dates is a setting. */
function labelOf(message: ListedMessage, day: string): string {
  const now = `${dayOf(new Date())} ${getPrefs().date_format}`;
  if (labels.of !== now) {
    labels.of = now;
    labels.byDay.clear();
  }
  const label = labels.byDay.get(day) ?? formatDateDivider(message.created_at);
  labels.byDay.set(day, label);
  return label;
}

/** Two messages of one sender within three minutes stand together. */
export function sameRun(a: ListedMessage, b: ListedMessage): boolean {
  const stand = (message: ListedMessage) => !message.is_system && message.media_type !== 'call';
  return (
    a.sender_id === b.sender_id &&
    stand(a) &&
    stand(b) &&
    Math.abs(momentOf(a).time - momentOf(b).time) <= RUN_MS
  );
}

/** The rows of a chat, oldest first. */
export function buildChatList<
  Message extends ListedMessage,
  Pending extends { id: string },
  Queued extends { id: string },
>(input: ChatListInput<Message, Pending, Queued>): ChatListItem<Message, Pending, Queued>[] {
  const { messages, uploads = [], outbox = [], me, hiddenIds, mutedSenders, hasOlder, unreadSince } = input;
  const items: ChatListItem<Message, Pending, Queued>[] = [];
  const since = unreadSince ? Date.parse(unreadSince) : Number.NaN;
  let dividerIsDue = !Number.isNaN(since);
  let previous: Message | null = null;

  for (const message of messages) {
    if (hiddenIds?.has(message.id)) continue;
    if (message.sender_id && mutedSenders?.has(message.sender_id)) continue;
    const { time, day } = momentOf(message);
    if (previous ? momentOf(previous).day !== day : !hasOlder)
      items.push({ kind: 'date', id: `date-${day}`, label: labelOf(message, day) });
    if (dividerIsDue && message.sender_id !== me && time > since) {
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

/** The days of the list and where each begins: the oldest has no divider while there are older messages. */
export function listedDays<Message extends ListedMessage>(
  input: Omit<ChatListInput<Message, never, never>, 'unreadSince'>,
): { label: string; itemId: string }[] {
  const items = buildChatList({ ...input, hasOlder: false });
  return items.flatMap((item, place) => {
    if (item.kind !== 'date') return [];
    const start = input.hasOlder && place === 0 ? items[1] : item;
    return [{ label: item.label, itemId: (start ?? item).id }];
  });
}

/** The new list with the old one's items wherever nothing changed, so that only what changed is drawn again. */
export function keepItems<Item extends { id: string }>(held: readonly Item[], items: Item[]): Item[] {
  const known = new Map(held.map((item) => [item.id, item]));
  return items.map((item) => {
    const old = known.get(item.id);
    const isSame = old && Object.entries(item).every(([key, value]) => old[key as keyof Item] === value);
    return isSame ? old : item;
  });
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
