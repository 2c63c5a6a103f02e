import { getPrefs } from '@/lib/settings/prefs';
import { userStore } from '@/lib/user/userStore';
import type { InboxItem } from '@/queries/chat/conversations';
import { findReaders } from '@/queries/inbox/inbox';

// Whether somebody has read a chat's newest message when it is mine. A message is known by its chat and its time, so
// an answer holds for as long as the app runs.

const MOST_CHECKED = 60;

export interface LastMessageMeta {
  senderId: string | null;
  system: boolean;
  read: boolean;
}

/** A chat with the time of its newest message. */
interface LastMessage {
  id: string;
  at: string;
  key: string;
}

/** The keys of messages that were read, for everybody who shows lists of chats. */
export const readMessages = userStore<ReadonlySet<string>>({ initial: () => new Set() });

const ISO = /^(\d{4}-\d\d-\d\d)[T ](\d\d:\d\d:\d\d)(?:\.(\d+))?(?:Z|[+-]00(?::?00)?)?$/;

/** A time in one form, to the microsecond: as text it compares like the time itself. */
export function timeKey(time: string): string {
  const [whole, date, clock, fraction = ''] = ISO.exec(time) ?? [];
  if (whole) return `${date}T${clock}.${fraction.slice(0, 6).padEnd(6, '0')}`;
  const parsed = new Date(time);
  return Number.isNaN(parsed.getTime()) ? time : parsed.toISOString().replace('Z', '000');
}

const keyOf = (conversationId: string, at: string) => `${conversationId}@${timeKey(at)}`;

/** The saved chat is left out: nobody else writes or reads there. */
function lastMessage({ conversation: { id, type, last_message_at: at } }: InboxItem): LastMessage | null {
  return type === 'saved' || !at ? null : { id, at, key: keyOf(id, at) };
}

/** Under what the chat's newest message is known; '' for a chat without one. */
export const keyOfLast = (item: InboxItem): string => lastMessage(item)?.key ?? '';

/** My own newest messages that nobody is known to have read, in the order of the list. */
export function awaitedReads(items: InboxItem[], me: string, read: ReadonlySet<string>): LastMessage[] {
  return items.flatMap((item) => {
    const { type, last_message_sender_id: sender } = item.conversation;
    const last = type === 'dm' || type === 'group' ? lastMessage(item) : null;
    return last && sender === me && !read.has(last.key) ? last : [];
  });
}

/** Ticks take both sides: whoever sends no receipts sees none. */
export function readsAreShown(): boolean {
  const { show_read_receipts: mine, show_others_read_receipts: others } = getPrefs();
  return mine !== false && others !== false;
}

/** Asks how far the others have read. An answer for which `wanted` says no is dropped. */
export async function checkReads(items: InboxItem[], me: string, wanted: () => boolean): Promise<void> {
  const waiting = awaitedReads(items, me, readMessages.get()).slice(0, MOST_CHECKED);
  const [first, ...others] = waiting;
  if (!first) return;
  const earliest = others.reduce((least, one) => (timeKey(one.at) < timeKey(least.at) ? one : least), first);
  const ids = waiting.map(({ id }) => id);
  const rows = await findReaders(ids, me, earliest.at).catch(() => null);
  if (!rows || !wanted()) return;
  const byChat = new Map(waiting.map((last) => [last.id, last]));
  const read = readMessages.get();
  const next = new Set(read);
  for (const { conversation_id, last_read_at } of rows) {
    const last = byChat.get(conversation_id);
    if (last && last_read_at && timeKey(last_read_at) >= timeKey(last.at)) next.add(last.key);
  }
  if (next.size > read.size) readMessages.set(next);
}
