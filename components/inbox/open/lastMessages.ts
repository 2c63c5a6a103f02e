import { slices } from '@/lib/backend/pages';
import { getPrefs } from '@/lib/settings/prefs';
import { userStore } from '@/lib/user/userStore';
import type { InboxItem } from '@/queries/chat/conversations';
import { findLastSenders, findReaders, type LiveMessage } from '@/queries/inbox/inbox';

// Who wrote the newest message of each chat, and whether somebody has read it when it was me. A message is known by
// its chat and its time, so an answer holds for as long as the app runs.

const BATCH = 30;
const BACK_OFF_MS = 60_000;
const MOST_CHECKED = 60;

export interface LastMessageMeta {
  /** `null` when the message can't be found. */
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

interface Known {
  senders: Map<string, { senderId: string | null; system: boolean }>;
  read: ReadonlySet<string>;
}

/** What is known, for everybody who shows lists of chats. */
export const lastMessages = userStore<Known>({ initial: () => ({ senders: new Map(), read: new Set() }) });

let quietUntil = 0;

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

/** Messages that came live tell their senders by themselves. */
export function noteMessages(
  messages: Pick<LiveMessage, 'conversation_id' | 'created_at' | 'sender_id' | 'is_system'>[],
) {
  const { senders, read } = lastMessages.get();
  // The same map grows on: copying it for each message would take longer every hour.
  for (const { conversation_id, created_at, sender_id, is_system } of messages)
    senders.set(keyOf(conversation_id, created_at), { senderId: sender_id, system: !!is_system });
  lastMessages.set({ senders, read });
}

/** Under what the chat's newest message is known; '' for a chat without one. */
export const keyOfLast = (item: InboxItem): string => lastMessage(item)?.key ?? '';

/** Looks up the newest messages that nobody has told about; `asked` holds those that are being looked up. */
export async function fetchSenders(items: InboxItem[], asked: Set<string>): Promise<void> {
  if (Date.now() < quietUntil) return;
  const { senders } = lastMessages.get();
  const missing = items.flatMap((item) => lastMessage(item) ?? []);
  const wanted = missing.filter(({ key }) => !senders.has(key) && !asked.has(key));
  for (const { key } of wanted) asked.add(key);
  for (const batch of slices(wanted, BATCH)) {
    const rows = await findLastSenders(batch).catch(() => null);
    for (const { key } of batch) asked.delete(key);
    if (!rows) {
      quietUntil = Date.now() + BACK_OFF_MS;
      continue;
    }
    const found = new Map(
      rows.map((row) => [
        keyOf(row.conversation_id, row.created_at),
        { senderId: row.sender_id, system: !!row.is_system },
      ]),
    );
    const known = lastMessages.get();
    // One that can't be found is not asked for again.
    for (const { key } of batch) known.senders.set(key, found.get(key) ?? { senderId: null, system: false });
    lastMessages.set({ ...known });
  }
}

/** My own newest messages that nobody is known to have read, in the order of the list. */
export function awaitedReads(items: InboxItem[], me: string, { senders, read }: Known): LastMessage[] {
  return items.flatMap((item) => {
    const { type } = item.conversation;
    const last = type === 'dm' || type === 'group' ? lastMessage(item) : null;
    return last && senders.get(last.key)?.senderId === me && !read.has(last.key) ? last : [];
  });
}

/** Ticks take both sides: whoever sends no receipts sees none. */
export function readsAreShown(): boolean {
  const { show_read_receipts: mine, show_others_read_receipts: others } = getPrefs();
  return mine !== false && others !== false;
}

/** Asks how far the others have read. An answer for which `wanted` says no is dropped. */
export async function checkReads(items: InboxItem[], me: string, wanted: () => boolean): Promise<void> {
  const waiting = awaitedReads(items, me, lastMessages.get()).slice(0, MOST_CHECKED);
  const [first, ...others] = waiting;
  if (!first) return;
  const earliest = others.reduce((least, one) => (timeKey(one.at) < timeKey(least.at) ? one : least), first);
  const ids = waiting.map(({ id }) => id);
  const rows = await findReaders(ids, me, earliest.at).catch(() => null);
  if (!rows || !wanted()) return;
  const byChat = new Map(waiting.map((last) => [last.id, last]));
  const { senders, read } = lastMessages.get();
  const next = new Set(read);
  for (const { conversation_id, last_read_at } of rows) {
    const last = byChat.get(conversation_id);
    if (last && last_read_at && timeKey(last_read_at) >= timeKey(last.at)) next.add(last.key);
  }
  if (next.size > read.size) lastMessages.set({ senders, read: next });
}
