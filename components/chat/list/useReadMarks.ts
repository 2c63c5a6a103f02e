import { useEffect, useState } from 'react';
import { noteSeen } from '@/components/chat/list/seenMarks';
import { type ChatMessage, type ChatStore, mutedHere, useChatStore } from '@/components/chat/open/chatStore';
import type { ChatSession } from '@/components/chat/open/openChat';
import { markReadUpTo } from '@/queries/chat/conversations';

const PAUSE_MS = 800;

/** How many messages of others came after that time and stand in the list. */
function countNewer(messages: ChatMessage[], time: string, isCounted: (message: ChatMessage) => boolean) {
  let count = 0;
  for (let at = messages.length - 1; at >= 0 && messages[at]!.created_at > time; at--)
    if (isCounted(messages[at]!)) count++;
  return count;
}

/** Follows how far the person has read: one mark at most every 800 ms, with the newest message seen until then. */
function readMarks(chat: ChatStore, inView: () => boolean) {
  let visible: ChatMessage[] = [];
  let newestSeen = '';
  let upTo = '';
  let isWaiting = false;

  function track() {
    const state = chat.getState();
    const { conversationId, me, messages, hiddenIds, readTracking, readSettings } = state;
    let newest = '';
    for (const { created_at: at } of visible) if (at > newest) newest = at;
    if (readTracking === 'pending' || !newest) return;
    noteSeen(conversationId, newest);
    if (readTracking === 'off') return;
    if (newest > newestSeen) newestSeen = newest;
    const muted = mutedHere(state);
    const newCount = countNewer(
      messages,
      newestSeen,
      ({ id, sender_id: by }) => by !== me && !hiddenIds.has(id) && !muted.has(by ?? ''),
    );
    if (newCount !== state.newCount) chat.setState({ newCount });
    if (!me || !readSettings.onFocus || !inView() || newest <= upTo) return;
    upTo = newest;
    if (isWaiting) return;
    isWaiting = true;
    setTimeout(
      () => {
        isWaiting = false;
        // Somebody may have made the chat unread again meanwhile.
        if (chat.getState().readTracking === 'tracking') markReadUpTo(me, conversationId, upTo);
      },
      PAUSE_MS + readSettings.delaySeconds * 1000,
    );
  }

  return {
    track,
    show(messages: ChatMessage[]) {
      visible = messages;
      track();
    },
  };
}

/** Takes the messages on screen whenever they change. */
export function useReadMarks(session: ChatSession | null): (visible: ChatMessage[]) => void {
  const chat = useChatStore();
  const [live] = useState<{ session: ChatSession | null }>({ session });
  live.session = session;
  const [marks] = useState(() => readMarks(chat, () => live.session?.inView() ?? false));
  // What is on screen already counts once the list has found its place.
  useEffect(
    () => chat.subscribe((now, before) => now.readTracking !== before.readTracking && marks.track()),
    [chat, marks],
  );
  return marks.show;
}
