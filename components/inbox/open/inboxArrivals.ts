import { getOpenChat } from '@/lib/chat/chatEvents';
import type { InboxItem } from '@/queries/chat/conversations';
import type { LiveMessage } from '@/queries/inbox/inbox';
import { type Arrival, countMessage, idOf, takeMessage } from './inboxModel';
import type { InboxRun } from './inboxRun';
import type { ChatList } from './inboxStore';
import { noteMessages } from './lastMessages';

const SHOW_EVERY_MS = 250;
/** Longer than any request takes. */
const KEPT_MS = 30_000;

/** Brings live messages to their rows without asking the backend. `onUnlisted`: one came for a chat without a row. */
export function inboxArrivals(run: InboxRun, onUnlisted: () => void) {
  /** The latest ones by id, in the order they came. */
  const latest = new Map<string, Arrival & { at: number }>();
  /** Those of them that the list doesn't show yet. */
  const pending: Arrival[] = [];
  let shownAt = 0;

  function take(message: LiveMessage) {
    if (!run.isOpen() || latest.has(message.id)) return;
    const now = Date.now();
    for (const [id, { at }] of latest) {
      if (at > now - KEPT_MS) break;
      latest.delete(id);
    }
    const counts = message.sender_id !== run.get().me && getOpenChat() !== message.conversation_id;
    const arrival = { message, counts, at: now };
    latest.set(message.id, arrival);
    pending.push(arrival);
    // One message shows at once. When many come, each would be gone before anybody had read it.
    const wait = shownAt + SHOW_EVERY_MS - now;
    if (wait <= 0) showPending();
    else run.after('show', wait, showPending);
  }

  function showPending() {
    const fresh = pending.splice(0);
    if (!run.isOpen() || !fresh.length) return;
    shownAt = Date.now();
    noteMessages(fresh.map(({ message }) => message));
    const { main, archive, states } = run.get();
    run.set({
      main: withRows(main, fresh.reduce(takeMessage, main.rows)),
      archive: withRows(archive, fresh.reduce(takeMessage, archive.rows)),
      states: fresh.reduce(countMessage, states),
    });
    const listed = new Set([...main.rows, ...archive.rows].map(idOf));
    if (fresh.some(({ message }) => !listed.has(message.conversation_id))) onUnlisted();
  }

  return {
    take,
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
