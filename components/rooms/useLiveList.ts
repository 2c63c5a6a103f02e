import { useEffect, useId } from 'react';
import { callDock } from '@/lib/calls/callDock';
import { subscribeToLiveConversations } from '@/queries/rooms/liveChats';

/** Lets a host get in, and a burst of changes pass, before the list is read. */
const QUIET_MS = 500;

/** Reads a list of rooms or streams again when one begins or ends, and when I come back out of one. */
export function useLiveList({ reload }: { reload(): Promise<unknown> }) {
  const name = useId();
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const readSoon = () => {
      timer ??= setTimeout(() => {
        timer = undefined;
        void reload();
      }, QUIET_MS);
    };
    // A room lies above this screen, which never loses its focus.
    let wasCovered = callDock.isFullScreen();
    const stops = [
      subscribeToLiveConversations(name, readSoon),
      callDock.subscribe(() => {
        if (wasCovered && !callDock.isFullScreen()) readSoon();
        wasCovered = callDock.isFullScreen();
      }),
    ];
    return () => {
      clearTimeout(timer);
      for (const stop of stops) stop();
    };
  }, []);
}
