import { onUserChange, userKv } from '@/lib/user/userStore';
import type { MessageRow } from '@/queries/chat/messages';

// Snapshots of what screens showed last, so that they paint before the backend answers. Losing one costs
// nothing, so no read or write ever fails for its caller.

const PREFIX = 'cache:v1:';
const THREAD = 'chat:';
const INDEX = 'chat-index';
const LONGEST_VALUE = 400_000;
const MOST_THREADS = 20;

/** The threads of chats that were opened, fetched or written in this run. */
const threads = new Map<string, MessageRow[]>();
/** Chats whose stored thread was looked for already. */
const tried = new Set<string>();

function forgetThreads() {
  threads.clear();
  tried.clear();
}
onUserChange(forgetThreads);

function parse<T>(text: string | null | undefined): T | null {
  try {
    return text ? (JSON.parse(text) as T) : null;
  } catch {
    return null;
  }
}

export async function readCache<T>(key: string): Promise<T | null> {
  return parse<T>(await userKv.getItem(PREFIX + key).catch(() => null));
}

/** One value or `null` for each key, in one read. */
export async function readCacheMany<T>(keys: string[]): Promise<(T | null)[]> {
  if (!keys.length) return [];
  const entries = await userKv.multiGet(keys.map((key) => PREFIX + key)).catch(() => []);
  return keys.map((_, position) => parse<T>(entries[position]?.[1]));
}

/** Stores a value unless it is too long; the former one then stays. */
export function writeCache(key: string, value: unknown) {
  let text: string | undefined;
  try {
    text = JSON.stringify(value);
  } catch {
    // What can't be written down isn't cached.
  }
  if (text === undefined || text.length > LONGEST_VALUE) return;
  const write = () => userKv.setItem(PREFIX + key, text);
  write().catch(async () => {
    // A browser's storage is small and full at once: settings and drafts need room there too.
    const { bytes } = await chatCacheUsage();
    // What still does not fit is read from the backend next time.
    if (await trimChatCache(bytes / 2)) write().catch(() => {});
  });
}

/** The message as this phone may keep it: of view-once media only the sender's own, until it is opened. */
export function cacheableMessage<Message extends MessageRow>(message: Message, me: string): Message {
  if (!message.view_once || (message.sender_id === me && !message.viewed_at)) return message;
  return { ...message, content: null, media_url: null };
}

/** The thread in memory, for a chat's first frame. */
export const peekChatCache = (id: string): MessageRow[] | null => threads.get(id) ?? null;

/** Keeps a thread in memory only. */
export function rememberChatThread(id: string, messages: MessageRow[]) {
  threads.set(id, messages);
}

/** Brings stored threads into memory, each once. */
export async function warmChatThreads(ids: string[]): Promise<void> {
  const wanted = ids.filter((id) => !threads.has(id) && !tried.has(id));
  for (const id of wanted) tried.add(id);
  const stored = await readCacheMany<MessageRow[]>(wanted.map((id) => THREAD + id));
  wanted.forEach((id, position) => {
    const messages = stored[position];
    // A fresher thread may have come meanwhile, or another person.
    if (messages?.length && tried.has(id) && !threads.has(id)) threads.set(id, messages);
  });
}

export async function readChatCache(id: string): Promise<MessageRow[] | null> {
  const known = threads.get(id);
  if (known) return known;
  const stored = await readCache<MessageRow[]>(THREAD + id);
  if (stored && !threads.has(id)) threads.set(id, stored);
  return threads.get(id) ?? null;
}

/** Changes of the index wait for each other, else one of two quick ones would be lost. */
let indexWork: Promise<unknown> = Promise.resolve();

/** Keeps a thread in memory and on the phone, where the twenty written last stay. */
export function writeChatCache(id: string, messages: MessageRow[]): Promise<void> {
  threads.set(id, messages);
  writeCache(THREAD + id, messages);
  const work = indexWork.then(async () => {
    const index = (await readCache<string[]>(INDEX)) ?? [];
    const next = [id, ...index.filter((other) => other !== id)];
    writeCache(INDEX, next.slice(0, MOST_THREADS));
    const old = next.slice(MOST_THREADS).map((other) => PREFIX + THREAD + other);
    // Copies that stay only take room.
    if (old.length) userKv.multiRemove(old).catch(() => {});
  });
  indexWork = work;
  return work;
}

/** Every stored snapshot with the room it takes, in characters. */
async function sizes(): Promise<{ key: string; size: number }[]> {
  const entries = await userKv.multiGet(await userKv.keysWith(PREFIX));
  return entries.map(([key, value]) => ({ key, size: key.length + (value?.length ?? 0) }));
}

const total = (entries: { size: number }[]) => entries.reduce((sum, entry) => sum + entry.size, 0);
const isThread = ({ key }: { key: string }) => key.startsWith(PREFIX + THREAD);

export async function chatCacheUsage(): Promise<{ bytes: number; chats: number }> {
  try {
    const entries = await sizes();
    return { bytes: total(entries), chats: entries.filter(isThread).length };
  } catch {
    return { bytes: 0, chats: 0 };
  }
}

/** Removes the threads written longest ago until everything fits; tells how much that freed. */
export async function trimChatCache(limit: number): Promise<number> {
  try {
    const entries = await sizes();
    const index = (await readCache<string[]>(INDEX)) ?? [];
    const age = ({ key }: { key: string }) => {
      const position = index.indexOf(key.slice(PREFIX.length + THREAD.length));
      return position < 0 ? Number.POSITIVE_INFINITY : position;
    };
    let left = total(entries);
    const removed = entries
      .filter(isThread)
      .map((entry) => ({ ...entry, age: age(entry) }))
      .sort((a, b) => (a.age === b.age ? 0 : b.age - a.age))
      .filter((entry) => {
        if (left <= limit) return false;
        left -= entry.size;
        return true;
      });
    if (!removed.length) return 0;
    const keys = removed.map((entry) => entry.key);
    await userKv.multiRemove(keys);
    writeCache(
      INDEX,
      index.filter((id) => !keys.includes(PREFIX + THREAD + id)),
    );
    return total(removed);
  } catch {
    return 0;
  }
}

/** Forgets every snapshot. */
export async function clearCache(): Promise<void> {
  forgetThreads();
  try {
    await userKv.multiRemove(await userKv.keysWith(PREFIX));
  } catch {
    // What stays on the phone is replaced by the next read.
  }
}
