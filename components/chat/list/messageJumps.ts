import type { ChatStore } from '@/components/chat/open/chatStore';
import type { OlderPages } from '@/components/chat/open/olderPages';
import { reloadPins } from '@/components/chat/pins/reloadPins';
import { toast } from '@/components/ui/Toast';
import { getMessagePlace } from '@/queries/chat/messages';

const GONE = "This message isn't available anymore";
const HIDDEN = 'You deleted this message';
const UNREACHED = 'Could not load this message. Check your connection and try again.';
const LATEST_MS = 400;

const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve));

/**
 * Brings messages into view. `show` scrolls to one that is in the list and says whether it was. One jump at a time:
 * the newest target asked for meanwhile comes next, and all wait for the chat's first page. `onTheWay` goes around
 * the search for one that isn't loaded.
 */
export function messageJumps(
  chat: ChatStore,
  older: OlderPages,
  show: (messageId: string) => boolean,
  onTheWay = (search: () => Promise<unknown>) => search(),
) {
  let queued: string | null = null;
  let running = false;

  async function fetchAndShow(id: string) {
    const row = await getMessagePlace(id);
    if (row?.isHidden) return toast(HIDDEN);
    if (!row || row.conversation_id !== chat.getState().conversationId) {
      toast(GONE);
      // It was often a pin that led here.
      return reloadPins(chat);
    }
    if (!(await older.loadUntil(row.created_at))) return toast(UNREACHED);
    // The list draws the new pages first.
    // Thousands of them may take longer than any time that one would wait, so frames count too.
    for (let frames = 0, end = Date.now() + LATEST_MS; frames < 10 || Date.now() < end; frames++) {
      await nextFrame();
      // Without a list the chat was left.
      if (show(id) || !chat.getState().list) return;
    }
    toast(GONE);
  }

  async function run(): Promise<void> {
    const id = queued;
    if (!id || running || !chat.getState().firstPageIn) return;
    queued = null;
    if (chat.getState().hiddenIds.has(id)) return toast(HIDDEN);
    if (show(id)) return;
    running = true;
    await onTheWay(() => fetchAndShow(id).catch(() => toast(UNREACHED)));
    running = false;
    return run();
  }

  return {
    jumpTo(id: string) {
      if (id) queued = id;
      run();
    },
    /** Called when the chat has loaded. */
    resume: run,
  };
}
