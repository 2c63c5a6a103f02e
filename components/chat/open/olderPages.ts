import { prependOlder } from '@/components/chat/list/chatList';
import { getMessages } from '@/queries/chat/messages';
import type { ChatStore } from './chatStore';

const PAGE = 50;
/** On the way to a message each page is twice as long as the last. */
const LONG_PAGE = 200;
const LONGEST_PAGE = 1000;
const PATIENCE_MS = 4000;

export interface OlderPages {
  /** One more page of the past. */
  load(): Promise<void>;
  /** Goes back until the message of that time is there. False when a page could not be read. */
  loadUntil(time: string): Promise<boolean>;
}

/** Reads the past of an open chat, one page at a time. */
export function olderPages(chat: ChatStore): OlderPages {
  let running: Promise<void> | null = null;

  /** True when the page was full and brought something new; `null` when it could not be read. */
  async function readPage(limit: number): Promise<boolean | null> {
    const { conversationId, messages } = chat.getState();
    const before = messages[0]?.created_at;
    if (!before) return null;
    const { data } = await getMessages(conversationId, { limit, before });
    if (!data) return null;
    const held = chat.getState().messages;
    const next = prependOlder(held, data);
    const hasOlder = data.length === limit && next !== held;
    chat.setState({ messages: next, hasOlder });
    return hasOlder;
  }

  function run(work: () => Promise<unknown>): Promise<void> {
    chat.setState({ loadingOlder: true });
    const mine: Promise<void> = work()
      // `hasOlder` stays set, so the page is asked for again.
      .catch(() => {})
      .then(() => {
        if (running !== mine) return;
        running = null;
        chat.setState({ loadingOlder: false });
      });
    running = mine;
    return mine;
  }

  return {
    async load() {
      const { hasOlder, firstPageIn } = chat.getState();
      if (!running && hasOlder && firstPageIn) await run(() => readPage(PAGE));
    },
    async loadUntil(time) {
      if (running) await Promise.race([running, new Promise((resolve) => setTimeout(resolve, PATIENCE_MS))]);
      let hasFailed = false;
      await run(async () => {
        // Without a list the chat was left, and nobody waits for the rest.
        for (let size = LONG_PAGE; chat.getState().list; size = Math.min(size * 2, LONGEST_PAGE)) {
          const oldest = chat.getState().messages[0]?.created_at;
          if (!oldest || oldest <= time) return;
          const hasOlder = await readPage(size);
          hasFailed = hasOlder === null;
          if (!hasOlder) return;
        }
      });
      return !hasFailed;
    },
  };
}
