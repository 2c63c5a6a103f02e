import { getOpenChat } from '@/lib/chat/chatEvents';
import type { InboxItem } from '@/queries/chat/conversations';
import type { FeedMessage } from '@/queries/inbox/chatFeed';
import type { ReadMarks } from '@/queries/liveEvents';
import { extendThread } from '@/services/chat/prefetchThreads';
import { type Arrival, countMessage, idOf, takeMarks, takeMessage } from './inboxModel';
import type { InboxRun } from './inboxRun';
import type { ChatList } from './inboxStore';

const SHOW_EVERY_MS = 250;
/** Longer than any request takes. */
const KEPT_MS = 30_000;

/** Brings live messages to their rows without asking the backend. `onUnclear`: only a read can tell what to show. */
export function inboxArrivals(run: InboxRun, onUnclear: () => void) {
  /** The latest ones by id, in the order they came. */
  const latest = new Map<string, Arrival & { at: number }>();
  /** Those of them that the list doesn't show yet. */
  const pending: Arrival[] = [];
  let shownAt = 0;

  function take(message: FeedMessage) {
    if (!run.isOpen() || latest.has(message.id)) return;
    const now = Date.now();
    for (const [id, { at }] of latest) {
      if (at > now - KEPT_MS) break;
      latest.delete(id);
    }
    const counts = message.sender_id !== run.get().me && getOpenChat() !== message.conversation_id;
    const arrival = { message, counts, at: now };
    keepForOpening(message);
    latest.set(message.id, arrival);
    pending.push(arrival);
    // One message shows at once. When many come, each would be gone before anybody had read it.
    const wait = shownAt + SHOW_EVERY_MS - now;
    if (wait <= 0) showPending();
    else run.after('show', wait, showPending);
  }

  const rowOf = (id: string) =>
    [...run.get().main.rows, ...run.get().archive.rows].find((row) => idOf(row) === id);

  function keepForOpening(message: FeedMessage) {
    const chat = rowOf(message.conversation_id)?.conversation;
    if (!chat) return;
    const former = pending.findLast((other) => other.message.conversation_id === chat.id)?.message.created_at;
    const users = chat.conv_members.find(({ user_id }) => user_id === message.sender_id)?.users;
    extendThread(chat.id, former ?? chat.last_message_at, { ...message, users }, run.get().me);
  }

  function takeReadMarks(marks: ReadMarks) {
    showPending();
    const { main, archive, states } = run.get();
    const before = rowOf(marks.chat);
    if (!before) return;
    const state = states.get(marks.chat);
    const isAllRead = (marks.readAt ?? '') >= (before.conversation.last_message_at ?? '');
    run.set({
      main: withRows(main, takeMarks(main.rows, marks)),
      archive: withRows(archive, takeMarks(archive.rows, marks)),
      ...(isAllRead &&
        state && { states: new Map(states).set(marks.chat, { ...state, unread: 0, reactions: 0 }) }),
    });
    // Read in part: how much is left only the backend can count.
    if (!isAllRead && before.isUnread && marks.readAt !== before.last_read_at) onUnclear();
  }

  function showPending() {
    const fresh = pending.splice(0);
    if (!run.isOpen() || !fresh.length) return;
    shownAt = Date.now();
    const { main, archive, states } = run.get();
    run.set({
      main: withRows(main, fresh.reduce(takeMessage, main.rows)),
      archive: withRows(archive, fresh.reduce(takeMessage, archive.rows)),
      states: fresh.reduce(countMessage, states),
    });
    const listed = new Set([...main.rows, ...archive.rows].map(idOf));
    if (fresh.some(({ message }) => !listed.has(message.conversation_id))) onUnclear();
  }

  return {
    take,
    takeReadMarks,
    /** What came since a question was sent: its answer may lack these. */
    since(time: number): Arrival[] {
      showPending();
      return [...latest.values()].filter(({ at }) => at >= time);
    },
  };
}

export type InboxArrivals = ReturnType<typeof inboxArrivals>;

const withRows = (list: ChatList, rows: InboxItem[]): ChatList =>
  rows === list.rows ? list : { ...list, rows };
