/*
 * Tells a row what is known of its newest message, and keeps looking whether my own newest
 * messages have been read. The list hook starts the checks, and rows pick up the result from the
 * shared user store through readMessages.
 */
import { useEffect, useMemo, useRef } from 'react';
import {
  awaitedReads,
  checkReads,
  keyOfLast,
  type LastMessageMeta,
  readMessages,
  readsAreShown,
} from '@/components/inbox/open/lastMessages';
import { useUserStore } from '@/lib/user/userStore';
import { isActive } from '@/platform/appState';
import type { InboxItem } from '@/queries/chat/conversations';

const FIRST_CHECK_MS = 400;
const CHECK_EVERY_MS = 45_000;

/** What is known of a chat's newest message; nothing for a chat without one. */
export function useLastMessage(item: InboxItem): LastMessageMeta | undefined {
  const key = keyOfLast(item);
  // Called before the early return, since hooks must run in the same order on each render.
  const read = useUserStore(readMessages, (known) => known.has(key));
  if (!key) return undefined;
  return { senderId: item.conversation.last_message_sender_id, system: !!item.newest_is_system, read };
}

/** Finds out for a list of chats whether my own newest messages were read. */
export function useLastMessageMeta(items: InboxItem[], me: string, refreshGeneration: number): void {
  const known = useUserStore(readMessages);
  const latestItems = useRef(items);
  latestItems.current = items;

  // Joined into one string, so the effect below compares by content: a new items array with the
  // same awaited keys does not restart the timers.
  const waiting = useMemo(
    () =>
      awaitedReads(items, me, known)
        .map(({ key }) => key)
        .join(),
    [items, me, known],
  );
  useEffect(() => {
    if (!me || !waiting || !readsAreShown()) return;
    let wanted = true;
    // Reads the ref, so a later tick checks the current rows. After cleanup the callback answers
    // false, which tells a check still under way that its result is no longer wanted.
    const check = () => checkReads(latestItems.current, me, () => wanted);
    const first = setTimeout(check, FIRST_CHECK_MS);
    const regular = setInterval(() => isActive() && check(), CHECK_EVERY_MS);
    return () => {
      wanted = false;
      clearTimeout(first);
      clearInterval(regular);
    };
  }, [waiting, me, refreshGeneration]);
}
