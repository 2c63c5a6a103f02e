import { useEffect, useMemo, useRef, useState } from 'react';
import {
  awaitedReads,
  checkReads,
  fetchSenders,
  keyOfLast,
  type LastMessageMeta,
  lastMessages,
  readsAreShown,
} from '@/components/inbox/open/lastMessages';
import { useUserStore } from '@/lib/user/userStore';
import { isActive } from '@/platform/appState';
import type { InboxItem } from '@/queries/chat/conversations';

const LOOK_UP_AFTER_MS = 200;
const FIRST_CHECK_MS = 400;
const CHECK_EVERY_MS = 45_000;

/** What is known of a chat's newest message; nothing until somebody has told or been asked. */
export function useLastMessage(item: InboxItem): LastMessageMeta | undefined {
  const key = keyOfLast(item);
  const sender = useUserStore(lastMessages, ({ senders }) => senders.get(key));
  const read = useUserStore(lastMessages, (known) => known.read.has(key));
  return sender && { ...sender, read };
}

/** Finds out for a list of chats who wrote each newest message, and whether my own ones were read. */
export function useLastMessageMeta(items: InboxItem[], me: string, refreshGeneration: number): void {
  const known = useUserStore(lastMessages);
  const [asked] = useState(() => new Set<string>());
  const latestItems = useRef(items);
  latestItems.current = items;

  useEffect(() => {
    if (!me) return;
    const timer = setTimeout(() => fetchSenders(items, asked), LOOK_UP_AFTER_MS);
    return () => clearTimeout(timer);
  }, [items, me, asked]);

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
