import { useEffect, useState } from 'react';
import { callDock } from '@/lib/calls/callDock';
import {
  getAppLockConfig,
  isAuthenticating,
  noteAppLeft,
  shouldLockOnLaunch,
  shouldLockOnReturn,
} from '@/lib/user/appLock';
import { watchAppState } from '@/platform/appState';

/** Whether the app's content must be covered, and whether only the phone's owner may uncover it. */
export function useAppLock() {
  const [locked, setLocked] = useState<boolean>();
  const [away, setAway] = useState(false);

  useEffect(() => {
    shouldLockOnLaunch().then(setLocked, () => setLocked(getAppLockConfig().enabled));
    return watchAppState((phase) => {
      if (phase === 'active') {
        if (shouldLockOnReturn()) setLocked(true);
        setAway(false);
        return;
      }
      noteAppLeft();
      // A call goes on in the background, with its picture in view.
      setAway(getAppLockConfig().enabled && !isAuthenticating() && !callDock.isActive());
    });
  }, []);

  return { known: locked !== undefined, locked: locked ?? false, away, unlock: () => setLocked(false) };
}
