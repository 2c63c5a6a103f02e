import { noteSeen } from '@/components/chat/list/seenMarks';
import { oneAtATime } from '@/lib/async/oneAtATime';
import type { ChatFacts } from '@/queries/chat/chatFacts';
import { markAsRead, markReadUpTo } from '@/queries/chat/readMarks';
import { type ChatMessage, type ChatState, mutedHere } from './chatStore';
import type { Visit } from './visit';

const PAUSE_MS = 800;
const MOST_UNREAD = 1000;

/** A message of somebody else that stands in the list. */
const isNews = (chat: ChatState, { id, sender_id: by }: ChatMessage) =>
  by !== chat.me && !chat.hiddenIds.has(id) && !mutedHere(chat).has(by ?? '');

function countNewer(chat: ChatState, time: string) {
  const firstNewer = chat.messages.findLastIndex(({ created_at }) => created_at <= time) + 1;
  return chat.messages.slice(firstNewer).filter((message) => isNews(chat, message)).length;
}

/** Tells the backend how far I have read, and nothing that it has heard already. */
function markSender(visit: Visit) {
  /** The newest message that a mark covers; `null` while one is owed whatever the messages are. */
  let markedTo: string | null = null;
  let wanted = '';
  const send = oneAtATime(async () => {
    const { messages, readTracking } = visit.get();
    // Somebody may have made the chat unread again meanwhile.
    if (readTracking === 'pending' || (markedTo !== null && wanted <= markedTo)) return;
    markedTo = wanted;
    const isAll = wanted >= (messages.at(-1)?.created_at ?? '');
    const { error } = await (isAll ? markAsRead(visit.id) : markReadUpTo(visit.id, wanted));
    if (error) markedTo = null;
  });
  return {
    mark(upTo: string) {
      if (upTo > wanted) wanted = upTo;
      send();
    },
    owe() {
      markedTo = null;
    },
  };
}

/** Decides what counts as read during a visit, and counts what waits below. */
export function readMarks(visit: Visit) {
  const { mark, owe } = markSender(visit);
  let newestSeen = '';
  let seenInView = '';
  let isWaiting = false;

  function markAll() {
    const { messages, readTracking, firstPageIn } = visit.get();
    if (firstPageIn && readTracking !== 'pending' && visit.inView()) mark(messages.at(-1)?.created_at ?? '');
  }

  /** At the newest end all that has come counts as read. */
  function markAtEnd() {
    const { atBottom, readSettings } = visit.get();
    if (atBottom && readSettings.onFocus) markAll();
  }

  /** Follows the rows on screen: one mark at most every 800 ms, with the newest message seen until then. */
  function track(chat: ChatState) {
    const { messages, visibleIds, readTracking, readSettings } = chat;
    const newest = messages.findLast(({ id }) => visibleIds.includes(id))?.created_at;
    if (readTracking === 'pending' || !newest || !visit.inView()) return;
    noteSeen(visit.id, newest);
    if (readTracking === 'off') return;
    if (newest > newestSeen) newestSeen = newest;
    const newCount = countNewer(chat, newestSeen);
    if (newCount !== chat.newCount) visit.set({ newCount });
    if (!readSettings.onFocus || newest <= seenInView) return;
    seenInView = newest;
    if (isWaiting) return;
    isWaiting = true;
    // Left to fire after the visit too: it was seen.
    setTimeout(
      () => {
        isWaiting = false;
        mark(seenInView);
      },
      PAUSE_MS + readSettings.delaySeconds * 1000,
    );
  }

  visit.atEnd(
    visit.chat.subscribe((now, before) => {
      if (now.visibleIds !== before.visibleIds || now.readTracking !== before.readTracking) track(now);
      const opensAtEnd = (chat: ChatState) => chat.firstPageIn && chat.readTracking === 'off';
      if (!opensAtEnd(now) || opensAtEnd(before) || !now.readSettings.onFocus) return;
      const { delaySeconds } = now.readSettings;
      const newest = now.messages.at(-1)?.created_at ?? '';
      if (!delaySeconds) markAll();
      else if (visit.inView()) setTimeout(mark, delaySeconds * 1000, newest);
    }),
  );

  return {
    markAll,
    markAtEnd,
    /** A mark also tells that the reactions until then were seen. */
    noteReaction: owe,
    /** Opens at the first unread message, or else at the newest with everything read. */
    begin({ readTo: since, unread }: ChatFacts, hasTarget: boolean) {
      const leadsThere = since && unread && unread.count <= MOST_UNREAD && !hasTarget;
      visit.set({
        readBefore: since,
        ...(leadsThere ? { unread: { since, ...unread } } : { readTracking: 'off' }),
      });
    },
    noteArrived(messages: ChatMessage[]) {
      const chat = visit.get();
      const news = messages.filter((message) => isNews(chat, message));
      if (!chat.atBottom && news.length) visit.set({ newCount: chat.newCount + news.length });
      if (messages.length) markAtEnd();
    },
  };
}
