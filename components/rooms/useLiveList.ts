import { useEffect, useId } from 'react';
import { subscribeToLiveConversations } from '@/queries/rooms/liveChats';

/** Lets a host get in, and a burst of changes pass, before the list is read. */
const QUIET_MS = 500;

/** Reads a list of rooms or streams again when one begins or ends. */
export function useLiveList({ reload }: { reload(): Promise<unknown> }) {
  const name = useId();
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const stop = subscribeToLiveConversations(name, () => {
      timer ??= setTimeout(() => {
        timer = undefined;
        void reload();
      }, QUIET_MS);
    });
    return () => {
      clearTimeout(timer);
      stop();
    };
  }, []);
}
