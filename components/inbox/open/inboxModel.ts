import type { LastMessageMeta } from '@/components/inbox/open/lastMessages';
import { lineStart, messageLine } from '@/lib/chat/messageLine';
import { theme } from '@/lib/look/theme';
import { type ConversationMember, getConvDisplayName, type InboxItem } from '@/queries/chat/conversations';
import type { ChatListState } from '@/queries/inbox/chatState';
import type { ChatFolder } from '@/queries/inbox/folders';
import type { LiveMessage } from '@/queries/inbox/inbox';
import type { ReadMarks } from '@/queries/liveEvents';
import { type ChatExtras, labelsForChat } from '@/services/chat/chatExtras';

// What the list of chats does with what it is told, away from the screen.

export type ListStates = ReadonlyMap<string, ChatListState>;

/** A message and whether it was unread when it came. */
export interface Arrival {
  message: LiveMessage;
  counts: boolean;
}

export const NO_STATE: ChatListState = {
  unread: 0,
  reactions: 0,
  reactionEmoji: null,
  previewHidden: false,
  preview: null,
  removed: false,
  countedTo: null,
};

export const idOf = (row: InboxItem) => row.conversation.id;

// ---------------------------------------------------------------------------------------------- what arrives

export function livePreviewText(message: LiveMessage): string {
  const isLive = message.media_type === 'location' && message.content?.includes('"live"');
  return isLive ? '📍 Live location' : lineStart(messageLine(message), 80);
}

/** Counts a message on top of the backend's numbers, unless they include it already. */
export function countMessage(states: ListStates, { message, counts }: Arrival): ListStates {
  const known = states.get(message.conversation_id);
  if (!counts && !known) return states;
  if (known?.countedTo && message.created_at <= known.countedTo) return states;
  const { unread, reactions, reactionEmoji, live, countedTo } = known ?? NO_STATE;
  return new Map(states).set(message.conversation_id, {
    ...NO_STATE,
    unread: unread + (counts ? 1 : 0),
    reactions,
    reactionEmoji,
    live,
    countedTo,
  });
}

/** Brings a message to its chat's row. The same list when there is none, or when the row is as new already. */
export function takeMessage(rows: InboxItem[], { message, counts }: Arrival): InboxItem[] {
  const row = rows.find(({ conversation }) => conversation.id === message.conversation_id);
  if (!row) return rows;
  const { last_message_at: newest } = row.conversation;
  if (newest && message.created_at <= newest) return rows;
  const moved: InboxItem = {
    ...row,
    isUnread: counts || row.marked_unread,
    newest_is_system: message.is_system,
    conversation: {
      ...row.conversation,
      last_message_at: message.created_at,
      last_message_preview: livePreviewText(message),
      last_message_sender_id: message.sender_id,
    },
  };
  const next = rows.filter((other) => other !== row);
  // A pinned chat is lifted above the other pinned ones, until the list is read anew.
  const place = next.findIndex(
    (other) => (row.pinned_at ? partOf(row) - partOf(other) : compareRows(moved, other)) <= 0,
  );
  next.splice(place < 0 ? next.length : place, 0, moved);
  return next;
}

/** Brings my own marks to a chat's row, as another device or the open chat moved them. */
export function takeMarks(rows: InboxItem[], { chat, readAt, mentionAt }: ReadMarks): InboxItem[] {
  const row = rows.find((other) => idOf(other) === chat);
  if (!row) return rows;
  const isAfterRead = (time: string | null) => time !== null && (readAt === null || time > readAt);
  const marked: InboxItem = {
    ...row,
    last_read_at: readAt,
    last_mention_at: mentionAt,
    isUnread: row.marked_unread || (row.isUnread && isAfterRead(row.conversation.last_message_at)),
    hasUnreadMention: isAfterRead(mentionAt),
  };
  return rows.map((other) => (other === row ? marked : other));
}

/** Whether the backend has counted a message that these rows know nothing of. */
export function isBehind(rows: InboxItem[], states: ListStates): boolean {
  const times = new Map(rows.map((row) => [idOf(row), row.conversation.last_message_at ?? '']));
  const newest = [...times.values()].sort().at(-1) ?? '';
  return [...states].some(
    ([id, { countedTo, removed }]) => !removed && (countedTo ?? '') > (times.get(id) ?? newest),
  );
}

/** Whether a new main list and new counts show that something has happened in the archive. */
export function hasArchiveChanged(
  archive: InboxItem[],
  main: { before: InboxItem[]; now: InboxItem[] },
  states: ListStates,
): boolean {
  const listed = new Set(main.now.map(idOf));
  const mayBeArchived = (id: string) => !listed.has(id) && states.has(id);
  const isOutdated = ({ conversation: { id, last_message_at: at } }: InboxItem) =>
    !mayBeArchived(id) || (states.get(id)?.countedTo ?? '') > (at ?? '');
  return main.before.map(idOf).some(mayBeArchived) || archive.some(isOutdated);
}

const partOf = (row: InboxItem) => (row.conversation.type === 'saved' ? 0 : row.pinned_at ? 1 : 2);

/** The saved chat, pinned ones with the latest pin first, all others by their newest message. */
function compareRows(a: InboxItem, b: InboxItem): number {
  const time = (row: InboxItem) => row.pinned_at ?? row.conversation.last_message_at ?? '';
  const [left, right] = [time(a), time(b)];
  return partOf(a) - partOf(b) || (left === right ? 0 : left > right ? -1 : 1);
}

/** Shows a change of my own before the backend has it. A chat may change from one list to the other by it. */
export function changeRow(
  lists: { main: InboxItem[]; archive: InboxItem[] },
  id: string,
  change: Partial<InboxItem>,
): { main: InboxItem[]; archive: InboxItem[] } {
  const rows = [...lists.main, ...lists.archive]
    .map((row) => (row.conversation.id === id ? { ...row, ...change } : row))
    .sort(compareRows);
  return { main: rows.filter((row) => !row.isArchived), archive: rows.filter((row) => row.isArchived) };
}

/** A page from the backend, with the messages on top that came while it was on its way. */
export const withArrivals = (rows: InboxItem[], arrivals: readonly Arrival[]): InboxItem[] =>
  arrivals.reduce(takeMessage, [...rows].sort(compareRows));

/** The new list with the old one's rows wherever nothing changed, so that only what changed is drawn again. */
export function keepSame<Row>(before: readonly Row[], next: Row[], idOf: (row: Row) => string): Row[] {
  const known = new Map(before.map((row) => [idOf(row), row]));
  const rows = next.map((row) => {
    const old = known.get(idOf(row));
    return old && isSame(old, row) ? old : row;
  });
  return rows.length === before.length && rows.every((row, index) => row === before[index])
    ? (before as Row[])
    : rows;
}

/** Whether two values say the same, as far as JSON can tell. */
export function isSame(a: unknown, b: unknown): boolean {
  if (a === b) return true;
  if (typeof a !== 'object' || typeof b !== 'object' || !a || !b) return false;
  const [left, right] = [Object.entries(a), b as Record<string, unknown>];
  return (
    Array.isArray(a) === Array.isArray(b) &&
    left.length === Object.keys(right).length &&
    left.every(([key, value]) => key in right && isSame(value, right[key]))
  );
}

// ---------------------------------------------------------------------------------------------- tabs

export const INBOX_FILTERS = ['all', 'unread', 'groups', 'dms'] as const;
export type InboxFilter = (typeof INBOX_FILTERS)[number];

/** A tab of the quick bar. */
export interface FolderTab {
  key: string;
  label: string;
  /** Unread chats; 0 shows none. */
  count: number;
  /** A folder's colour. */
  dot?: string;
  /** A label's colour. */
  tag?: string;
  onLongPress?: () => void;
}

type Notes = Pick<ChatExtras, 'links' | 'labels'>;

/** Tab → how many unread chats it holds. Muted chats ask for no attention. */
export function countTabs(rows: InboxItem[], states: ListStates, { links }: Notes): Map<string, number> {
  const counts = new Map<string, number>();
  const add = (key: string) => counts.set(key, (counts.get(key) ?? 0) + 1);
  for (const { conversation, isUnread, isMuted, folder_id } of rows) {
    const { id, type } = conversation;
    if (!isUnread || isMuted || type === 'saved' || states.get(id)?.removed) continue;
    add('all');
    add('unread');
    if (type === 'group') add('groups');
    if (type === 'dm') add('dms');
    if (folder_id) add(`folder:${folder_id}`);
    for (const label of links[id] ?? []) add(`label:${label}`);
  }
  return counts;
}

export function inboxTabs(
  folders: ChatFolder[],
  { labels }: Notes,
  counts: ReadonlyMap<string, number>,
): FolderTab[] {
  const tab = (key: string, label: string, more?: Partial<FolderTab>): FolderTab => ({
    key,
    label,
    count: counts.get(key) ?? 0,
    ...more,
  });
  return [
    tab('all', 'All'),
    tab('unread', 'Unread'),
    tab('groups', 'Groups'),
    tab('dms', 'DMs'),
    ...folders.map(({ id, emoji, name, color }) =>
      tab(`folder:${id}`, emoji ? `${emoji} ${name}` : name, { dot: color ?? undefined }),
    ),
    ...labels.map(({ id, name, color }) => tab(`label:${id}`, name, { tag: color ?? theme.purple })),
  ];
}

/** What narrows the list. */
export interface InboxView {
  base: InboxFilter;
  /** A chosen folder ("folder:…") or label ("label:…"), which stands in for the base tab. */
  place: string | null;
  searching: boolean;
  query: string;
  hideMuted: boolean;
}

/** The tab in force: a folder or label that was deleted meanwhile gives way to the base tab. */
export const activeTab = ({ base, place }: Pick<InboxView, 'base' | 'place'>, tabs: FolderTab[]): string =>
  place && tabs.some((tab) => tab.key === place) ? place : base;

/** The rows that show, in the order they have. */
export function shownRows(
  rows: InboxItem[],
  view: Pick<InboxView, 'query' | 'hideMuted'>,
  tab: string,
  { me, states, extras }: { me: string; states: ListStates; extras: Notes & Pick<ChatExtras, 'aliases'> },
): InboxItem[] {
  const text = view.query.trim().toLowerCase();
  const matches = ({ conversation }: InboxItem) =>
    getConvDisplayName(conversation, me).toLowerCase().includes(text) ||
    !!extras.aliases[conversation.id]?.toLowerCase().includes(text);

  return rows.filter((row) => {
    const { id, type } = row.conversation;
    // Its own entry in the menus leads to the saved chat; here only its name does.
    if (type === 'saved') return text !== '' && 'saved messages'.includes(text);
    if (states.get(id)?.removed) return false;
    if (text) return matches(row);
    if (view.hideMuted && row.isMuted) return false;
    if (tab.startsWith('label:')) return !!extras.links[id]?.includes(tab.slice('label:'.length));
    if (tab.startsWith('folder:')) return row.folder_id === tab.slice('folder:'.length);
    if (tab === 'unread') return row.isUnread;
    if (tab === 'groups') return type === 'group';
    if (tab === 'dms') return type === 'dm';
    return true;
  });
}

export const countUnread = (rows: InboxItem[]): number => rows.filter((row) => row.isUnread).length;

// ---------------------------------------------------------------------------------------------- one row

export const partnerOf = ({ conversation }: InboxItem, me: string): ConversationMember | undefined =>
  conversation.type === 'dm' ? conversation.conv_members.find((member) => member.user_id !== me) : undefined;

/** A chat's name in my list. */
export const chatName = ({ conversation }: InboxItem, me: string, { aliases }: Pick<ChatExtras, 'aliases'>) =>
  aliases[conversation.id] ?? getConvDisplayName(conversation, me);

/** Everything about a row that comes from the chat itself and my notes about it. */
export function describeRow(
  item: InboxItem,
  context: {
    me: string;
    state: ChatListState | undefined;
    extras: ChatExtras;
    last: LastMessageMeta | undefined;
    draft: string | undefined;
  },
) {
  const { me, state = NO_STATE, extras, last, draft } = context;
  const { id, type, conv_members: members } = item.conversation;
  const locked = extras.locked.includes(id);
  // Any chat may have a PIN for as long as this phone hasn't heard which ones do.
  const isClosed = locked || !!extras.locksUnknown;
  // A line that stands in for the newest message says nothing of its sender.
  const shown = isClosed || state.previewHidden || !last || last.system ? null : last;
  const isMine = !!shown && shown.senderId === me;
  const sender = members.find((member) => member.user_id === shown?.senderId)?.users;
  const firstName = (sender?.display_name?.trim() || sender?.username?.trim())?.split(/\s/)[0] || null;
  return {
    displayName: chatName(item, me, extras),
    unreadCount: item.isUnread ? state.unread : 0,
    reactionEmoji: state.reactions > 0 ? (state.reactionEmoji ?? '❤️') : null,
    previewOverride: extras.locksUnknown ? null : state.previewHidden ? state.preview : undefined,
    draft: isClosed ? undefined : draft,
    locked,
    labelColors: labelsForChat(extras, id)
      .map(({ color }) => color ?? theme.purple)
      .join('|'),
    senderName: type === 'group' && shown?.senderId ? (isMine ? 'You' : firstName) : null,
    tick: isMine && (type === 'dm' || type === 'group') ? (shown.read ? 'read' : 'sent') : null,
  } as const;
}

/** The route's parameters of a chat. The title is the chat's own name: the chat's screen knows the nickname. */
export function chatParams(item: InboxItem, me: string) {
  const { id, type, name } = item.conversation;
  if (type === 'saved') return { id, title: 'Saved Messages', convType: type };
  if (type === 'dm')
    return {
      id,
      title: getConvDisplayName(item.conversation, me),
      otherUserId: partnerOf(item, me)?.user_id ?? '',
    };
  return { id, title: name ?? (type === 'channel' ? 'Channel' : 'Group'), convType: type };
}

/** Somebody who is online, with whom I have a direct chat. */
export interface RailPerson {
  id: string;
  name: string;
  avatarUrl: string | null;
  onPress?: () => void;
}

export function onlinePeople(rows: InboxItem[], online: ReadonlySet<string>, me: string): RailPerson[] {
  const people = new Map<string, RailPerson>();
  for (const row of rows) {
    const partner = partnerOf(row, me);
    if (!partner || !online.has(partner.user_id) || people.has(partner.user_id)) continue;
    const { display_name, username, avatar_url } = partner.users ?? {};
    people.set(partner.user_id, {
      id: partner.user_id,
      name: display_name || username || '?',
      avatarUrl: avatar_url ?? null,
    });
  }
  return [...people.values()];
}

/** Names of the first archived chats, and how many there are. */
export function summarizeArchive(archive: InboxItem[], me: string, states: ListStates) {
  const rows = archive.filter((row) => !states.get(idOf(row))?.removed);
  return {
    count: rows.length,
    unread: countUnread(rows),
    names: rows
      .slice(0, 4)
      .map((row) => getConvDisplayName(row.conversation, me))
      .join(', '),
  };
}
