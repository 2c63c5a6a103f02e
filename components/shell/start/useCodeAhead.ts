import { useEffect } from 'react';
import { loadLegalDocs } from '@/lib/legal';
import { ctx } from '@/lib/navigation/routeTable';
import { platformName } from '@/platform/device';

/** The first screen has the line to itself for so long. */
const AFTER_MS = 2000;

/** What is promised to work without a connection: the tabs, the settings, and the way in after signing out. */
const WORKS_OFFLINE = /^\.\/(\(auth\)\/(_layout|login)|\(app\)\/(settings\/.*|calls|communities))$/;

/** A browser fetches a screen's code when the screen opens. Some is fetched ahead, while there is a connection. */
export function useCodeAhead(signedIn: boolean): void {
  useEffect(() => {
    if (platformName !== 'web') return;
    const timer = setTimeout(async () => {
      const screens = signedIn ? ctx.keys().filter((key) => WORKS_OFFLINE.test(key)) : [];
      // What fails here is tried again by whoever opens it.
      await Promise.allSettled([loadLegalDocs(), ...screens.map(ctx)]);
    }, AFTER_MS);
    return () => clearTimeout(timer);
  }, [signedIn]);
}
