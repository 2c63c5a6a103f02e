import type { RealtimeChannel } from '@supabase/supabase-js';
import { unwrap } from '@/lib/backend/result';
import { closeChannel, realtimeReady, supabase } from '@/lib/backend/supabase';
import type { MessageRow } from '@/queries/chat/messages';
import { eventsOf, type LiveEvent } from '@/queries/liveEvents';

// The one subscription to all that happens in my chats. It names them: without a filter the backend would check
// each message of anybody against my rights.

/** A message as it arrives live: its row, without embedded records. */
export type FeedMessage = MessageRow & { conversation_id: string; is_system: boolean };

export interface ChatListener {
  onMessage?(message: FeedMessage): void;
  onEvent?(event: LiveEvent): void;
  /** The line stands, at first or after a break: what happened before wasn't heard. */
  onListening?(): void;
}

/** The most that one filter may name. */
const CHATS_A_CHANNEL = 100;
const RETRY_MS = 3000;
const MOST_REMEMBERED = 500;
const MOST_CAUGHT_UP = 50;

let lastChannel = 0;

/** A channel that stays open. `onListening` comes whenever rows begin to flow, which is later than the join. */
function keepChannel(listen: (channel: RealtimeChannel) => void, onListening: () => void): () => void {
  let channel: RealtimeChannel;
  let retry: ReturnType<typeof setTimeout> | undefined;
  let closed = false;
  const open = () => {
    channel = supabase.channel(`chats:${++lastChannel}`);
    listen(channel);
    channel
      .on('system', {}, ({ extension, status }) => {
        if (!closed && extension === 'postgres_changes' && status === 'ok') onListening();
      })
      .subscribe((status) => {
        // After an error the client tries again by itself, but not after the server has closed the channel.
        if (status === 'CLOSED' && !closed) retry = setTimeout(open, RETRY_MS);
      });
  };
  open();
  return () => {
    closed = true;
    clearTimeout(retry);
    closeChannel(channel);
  };
}

function openFeed(me: string) {
  const listeners = new Set<ChatListener>();
  /** My chats, a channel's worth each. One that I left stays named until the next start, and brings nothing. */
  const shares: { chats: string[]; close(): void }[] = [];
  /** Chats that I came into and don't hear yet, with the time I did. */
  const joined = new Map<string, string>();
  const heard = new Set<string>();
  let closeOwn = () => {};
  let retry: ReturnType<typeof setTimeout> | undefined;
  let closed = false;

  /** While one channel replaces another, both bring the same. */
  function tellOnce(id: string, tell: (listener: ChatListener) => void) {
    if (closed || heard.has(id)) return;
    heard.add(id);
    if (heard.size > MOST_REMEMBERED) heard.delete(heard.values().next().value!);
    for (const listener of [...listeners]) tell(listener);
  }
  const onMessage = (message: FeedMessage) => tellOnce(message.id, (one) => one.onMessage?.(message));

  function onEvent(event: LiveEvent) {
    if (event.kind === 'joined') {
      joined.set(event.detail.chat, event.detail.at);
      if (!add([event.detail.chat])) joined.delete(event.detail.chat);
    }
    tellOnce(event.id, (one) => one.onEvent?.(event));
  }

  function tellListening() {
    for (const listener of [...listeners]) listener.onListening?.();
  }

  /** The first words of a new chat are often quicker than its channel. */
  async function catchUp(chats: string[]) {
    const fresh = chats.filter((id) => joined.has(id));
    if (!fresh.length) return;
    const since = fresh.map((id) => `and(conversation_id.eq.${id},created_at.gte.${joined.get(id)})`);
    for (const id of fresh) joined.delete(id);
    const { data } = await supabase
      .from('messages')
      .select('*')
      .or(since.join())
      .order('created_at')
      .limit(MOST_CAUGHT_UP)
      .overrideTypes<FeedMessage[], { merge: false }>();
    // A failed read costs their banners: the list reads anew in any case.
    for (const message of data ?? []) onMessage(message);
  }

  /** Follows these chats too; tells whether any was new. A channel's filter is fixed, so the last one is replaced. */
  function add(ids: string[]): boolean {
    const known = new Set(shares.flatMap(({ chats }) => chats));
    const wanted = ids.filter((id) => !known.has(id));
    if (closed || !wanted.length) return false;
    while (wanted.length) {
      const former =
        (shares.at(-1)?.chats.length ?? CHATS_A_CHANNEL) < CHATS_A_CHANNEL ? shares.pop() : undefined;
      const kept = former?.chats ?? [];
      const chats = [...kept, ...wanted.splice(0, CHATS_A_CHANNEL - kept.length)];
      const messages = { table: 'messages', filter: `conversation_id=in.(${chats})` };
      let closeFormer = former?.close;
      const close = keepChannel(
        (channel) =>
          channel
            .on<FeedMessage>(
              'postgres_changes',
              { event: 'INSERT', schema: 'public', ...messages },
              (change) => onMessage(change.new),
            )
            .on<LiveEvent>('postgres_changes', eventsOf(...chats), (change) => onEvent(change.new)),
        () => {
          closeFormer?.();
          closeFormer = undefined;
          catchUp(chats);
          tellListening();
        },
      );
      shares.push({
        chats,
        close() {
          close();
          closeFormer?.();
        },
      });
    }
    return true;
  }

  /** Asked only once my own events flow, so that no new chat falls between the answer and them. */
  async function findChats() {
    clearTimeout(retry);
    try {
      if (!add(await unwrap(supabase.rpc('chats_to_follow'))) && !closed) tellListening();
    } catch {
      if (!closed) retry = setTimeout(findChats, RETRY_MS);
    }
  }

  realtimeReady().then(() => {
    if (closed) return;
    closeOwn = keepChannel(
      (channel) => channel.on<LiveEvent>('postgres_changes', eventsOf(me), (change) => onEvent(change.new)),
      findChats,
    );
  });

  return {
    me,
    listeners,
    close() {
      closed = true;
      clearTimeout(retry);
      closeOwn();
      for (const share of shares) share.close();
    },
  };
}

let current: ReturnType<typeof openFeed> | undefined;

/** Hears my chats until the returned function is called. All listeners share one subscription. */
export function followMyChats(me: string, listener: ChatListener): () => void {
  if (current?.me !== me) {
    current?.close();
    current = openFeed(me);
  }
  const feed = current;
  feed.listeners.add(listener);
  return () => {
    feed.listeners.delete(listener);
    if (feed.listeners.size || current !== feed) return;
    feed.close();
    current = undefined;
  };
}
