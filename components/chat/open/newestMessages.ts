import { oneAtATime } from '@/lib/async/oneAtATime';
import { isOnline } from '@/lib/backend/connectivity';
import { getMessages, getMessagesSince } from '@/queries/chat/messages';
import { cacheableMessage, readChatCache, rememberChatThread, writeChatCache } from '@/services/chat/cache';
import { flushOutbox } from '@/services/chat/outbox';
import { mergeLatest, reconcile } from './chatMessages';
import type { ChatMessage, ChatState } from './chatStore';
import { replaySuperReaction } from './replaySuperReaction';
import type { Visit } from './visit';

const PAGE = 50;
const RETRY_MS = 5000;

/** What the next visit paints first. */
const threadOf = ({ messages, hiddenIds, me }: ChatState) =>
  messages
    .filter(({ id }) => !hiddenIds.has(id))
    .slice(-PAGE)
    .map((message) => cacheableMessage(message, me));

/**
 * Keeps the newest end of the list true. Gives the function that reads it: the first page, and from then on all that
 * may have been missed.
 */
export function newestMessages(
  visit: Visit,
  onMissed: (messages: ChatMessage[]) => void,
): () => Promise<void> {
  const { id } = visit;
  const keepOnPhone = () => writeChatCache(id, threadOf(visit.get()));

  readChatCache(id).then((cached) => {
    const { firstPageIn, messages } = visit.get();
    if (cached?.length && !firstPageIn && !messages.length) visit.set({ messages: cached, loaded: true });
  });
  visit.atEnd(
    visit.chat.subscribe((now, before) => now.hiddenIds !== before.hiddenIds && keepOnPhone()),
    () => visit.get().loaded && rememberChatThread(id, threadOf(visit.get())),
  );

  /** The page takes the place of what the phone had kept; only what came live meanwhile stays beside it. */
  async function readFirstPage(): Promise<boolean> {
    const kept = new Set(
      [...visit.get().messages, ...((await readChatCache(id)) ?? [])].map((message) => message.id),
    );
    const { data: page } = await getMessages(id);
    if (!page) return false;
    const newest = page.at(-1)?.created_at ?? '';
    visit.setMessages((held) =>
      reconcile(held, [
        ...page,
        ...held.filter((message) => !kept.has(message.id) && message.created_at > newest),
      ]),
    );
    visit.set({ hasOlder: page.length === PAGE, firstPageIn: true, loaded: true });
    // Without it nothing is missing but a moment's show.
    if (!visit.isOver) replaySuperReaction(visit.chat).catch(() => {});
    return true;
  }

  async function readMissed(): Promise<boolean> {
    const newest = visit.get().messages.at(-1)?.created_at ?? '';
    const { data, joined } = await getMessagesSince(id, newest);
    if (!data) return false;
    const known = new Set(visit.get().messages.map((message) => message.id));
    visit.setMessages((held) => mergeLatest(held, data, joined));
    if (!joined) visit.set({ hasOlder: true });
    onMissed(data.filter((message) => !known.has(message.id) && message.created_at > newest));
    return true;
  }

  let retry: ReturnType<typeof setTimeout> | undefined;
  visit.atEnd(() => clearTimeout(retry));
  const read: () => Promise<void> = oneAtATime(async () => {
    clearTimeout(retry);
    if (visit.isOver) return;
    const isRead = await (visit.get().firstPageIn ? readMissed() : readFirstPage());
    visit.set({ loadFailed: !isRead });
    if (!isRead) {
      // Without a line, its return is what reads again.
      if (isOnline()) retry = setTimeout(read, RETRY_MS);
      return;
    }
    if (!visit.isOver) keepOnPhone();
    // The line works: texts that wait for it need not wait for their next try, which comes anyway.
    flushOutbox().catch(() => {});
  });
  return read;
}
