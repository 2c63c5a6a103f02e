import { isOnline } from '@/lib/backend/connectivity';
import { shouldAutoLoadMedia } from '@/lib/backend/networkType';
import { getOpenChat } from '@/lib/chat/chatEvents';
import { ownMedia } from '@/lib/media/ownMedia';
import { getPrefs } from '@/lib/settings/prefs';
import { onUserChange } from '@/lib/user/userStore';
import { prefetchImages } from '@/platform/imageCache';
import { getMessages, type MessageRow } from '@/queries/chat/messages';
import { cacheableMessage, peekChatCache, rememberChatThread, writeChatCache } from '@/services/chat/cache';

/** From our own storage only: a sender's host would learn that the reader is there. */
const prefetchOwn = (urls: string[]) => prefetchImages(urls.map(ownMedia).filter(Boolean));

// While the list of chats shows, the newest messages of its first ones are fetched, so that they open at once.

const MOST_CHATS = 8;
const MOST_IMAGES = 6;
const PAUSE_MS = 250;
const MOST_MESSAGES = 50;

let viewer = '';
/** Chat → `last_message_at` that its cached thread is known to reach. */
const fetched = new Map<string, string>();
/** Chats that wait, with the `last_message_at` they should reach. */
const queue = new Map<string, string>();
/** Threads that have grown in memory since they were stored. */
const grown = new Set<string>();
let draining = false;

onUserChange(() => {
  viewer = '';
  fetched.clear();
  queue.clear();
  grown.clear();
});

export function prefetchThreads(
  chats: { id: string; lastMessageAt: string | null }[],
  viewerId: string,
): void {
  viewer = viewerId;
  for (const id of grown) {
    const thread = peekChatCache(id);
    if (thread) writeChatCache(id, thread);
  }
  grown.clear();
  if (!viewerId || getPrefs().low_data_mode) return;
  for (const { id, lastMessageAt } of chats.slice(0, MOST_CHATS)) {
    if (!lastMessageAt || fetched.get(id) === lastMessageAt) continue;
    const newest = peekChatCache(id)?.at(-1)?.created_at;
    if (newest && Date.parse(newest) >= Date.parse(lastMessageAt)) fetched.set(id, lastMessageAt);
    else queue.set(id, lastMessageAt);
  }
  drain();
}

/**
 * Adds a live message to its chat's thread, so that nothing has to be fetched for it. `former` is the time of the
 * message before it: a thread that doesn't reach that far would hide a gap.
 */
export function extendThread(id: string, former: string | null, message: MessageRow, viewerId: string): void {
  const thread = peekChatCache(id) ?? [];
  const newest = thread.at(-1)?.created_at ?? '';
  if (message.created_at <= newest) return;
  const isWhole = newest >= (former ?? '');
  // An open chat leaves its own thread behind when it closes.
  if (getOpenChat() === id || (!isWhole && fetched.get(id) === former))
    return void fetched.set(id, message.created_at);
  if (!isWhole) return;
  // A poll, an older quote or an unlisted sender comes with the chat's first page.
  const quoted = thread.find((other) => other.id === message.reply_to_id);
  const reply_to = quoted ? { ...quoted, reply_to: null, users: quoted.users ?? null } : null;
  const kept = cacheableMessage({ ...message, reply_to, reactions: [] }, viewerId);
  rememberChatThread(id, [...thread, kept].slice(-MOST_MESSAGES));
  grown.add(id);
  if (message.media_type === 'image' && kept.media_url && shouldAutoLoadMedia() && !getPrefs().low_data_mode)
    prefetchOwn([kept.media_url]);
}

/** What was deleted for everyone doesn't show again when its chat opens. */
export function cutFromThread(id: string, messageIds: string[]): void {
  const thread = peekChatCache(id);
  const gone = new Set<string | null>(messageIds);
  if (!thread?.some((message) => gone.has(message.id) || gone.has(message.reply_to_id))) return;
  const left = thread.filter((message) => !gone.has(message.id));
  writeChatCache(
    id,
    left.map((message) => (gone.has(message.reply_to_id) ? { ...message, reply_to: null } : message)),
  );
}

async function drain(): Promise<void> {
  if (draining) return;
  draining = true;
  for (const [id, lastMessageAt] of queue) {
    if (!isOnline()) break;
    queue.delete(id);
    // A chat that was not fetched ahead is read when it is opened.
    await fetchThread(id, lastMessageAt).catch(() => {});
  }
  draining = false;
}

async function fetchThread(id: string, lastMessageAt: string): Promise<void> {
  const me = viewer;
  const { data } = await getMessages(id);
  if (!data?.length || me !== viewer) return;
  await writeChatCache(
    id,
    data.map((message) => cacheableMessage(message, me)),
  );
  fetched.set(id, lastMessageAt);
  if (shouldAutoLoadMedia())
    prefetchOwn(
      data
        .slice(-MOST_IMAGES)
        .flatMap(
          (message) => (message.media_type === 'image' && !message.view_once && message.media_url) || [],
        ),
    );
  await new Promise((resolve) => setTimeout(resolve, PAUSE_MS));
}
