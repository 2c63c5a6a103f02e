/*
 * Two timed effects ask for what the inbox rows still lack, and a memo describes the rows from
 * `items` and the user store's `lastMessages`. Senders are asked for once `items` has stood still
 * for 200 ms. While some reads are awaited, they are checked after 400 ms and then every 45 s as
 * long as the app is active.
 */
import { useEffect, useMemo, useRef, useState } from 'react';
import {
  awaitedReads,
  checkReads,
  describeLastMessages,
  fetchSenders,
  lastMessages,
  readsAreShown,
} from '@/lib/lastMessages';
import { useUserStore } from '@/lib/userStore';
import { isActive } from '@/platform/appState';
import type { InboxItem } from '@/queries/conversations';

const LOOK_UP_AFTER_MS = 200;
const FIRST_CHECK_MS = 400;
const CHECK_EVERY_MS = 45_000;

/** Who wrote the newest message of each chat, and whether my own ones were read: asks for what isn't known yet. */
export function useLastMessageMeta(items: InboxItem[], me: string, refreshGeneration: number) {
  const known = useUserStore(lastMessages);
  const [asked] = useState(() => new Set<string>());
  const latestItems = useRef(items);
  latestItems.current = items;

  useEffect(() => {
    if (!me) return;
    const timer = setTimeout(() => fetchSenders(items, asked), LOOK_UP_AFTER_MS);
    return () => clearTimeout(timer);
  }, [items, me, asked]);

  // Joined into one string, so that new arrays with the same awaited keys don't restart the timers
  // below; `latestItems` still gives each check the current rows.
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

  return useMemo(() => describeLastMessages(items, known), [items, known]);
}
