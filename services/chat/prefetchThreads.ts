import { isOnline } from '@/lib/backend/connectivity';
import { shouldAutoLoadMedia } from '@/lib/backend/networkType';
import { getPrefs } from '@/lib/settings/prefs';
import { onUserChange } from '@/lib/user/userStore';
import { prefetchImages } from '@/platform/imageCache';
import { getMessages } from '@/queries/chat/messages';
import { cacheableMessage, peekChatCache, writeChatCache } from '@/services/chat/cache';

// While the list of chats shows, the newest messages of its first ones are fetched, so that they open at once.

const MOST_CHATS = 8;
const MOST_IMAGES = 6;
const PAUSE_MS = 250;

let viewer = '';
/** Chat → `last_message_at` that its cached thread is known to reach. */
const fetched = new Map<string, string>();
/** Chats that wait, with the `last_message_at` they should reach. */
const queue = new Map<string, string>();
let draining = false;

onUserChange(() => {
  viewer = '';
  fetched.clear();
  queue.clear();
});

export function prefetchThreads(
  chats: { id: string; lastMessageAt: string | null }[],
  viewerId: string,
): void {
  viewer = viewerId;
  if (!viewerId || getPrefs().low_data_mode) return;
  for (const { id, lastMessageAt } of chats.slice(0, MOST_CHATS)) {
    if (!lastMessageAt || fetched.get(id) === lastMessageAt) continue;
    const newest = peekChatCache(id)?.at(-1)?.created_at;
    if (newest && Date.parse(newest) >= Date.parse(lastMessageAt)) fetched.set(id, lastMessageAt);
    else queue.set(id, lastMessageAt);
  }
  drain();
}

async function drain(): Promise<void> {
  if (draining) return;
  draining = true;
  for (const [id, lastMessageAt] of queue) {
    if (!isOnline()) break;
    queue.delete(id);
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
    prefetchImages(
      data
        .slice(-MOST_IMAGES)
        .flatMap(
          (message) => (message.media_type === 'image' && !message.view_once && message.media_url) || [],
        ),
    );
  await new Promise((resolve) => setTimeout(resolve, PAUSE_MS));
}
