import { usePathname, useRouter } from 'expo-router';
import { useEffect, useRef } from 'react';
import { closeTopBackLayer } from '@/lib/navigation/backLayers';
import { onBackPress } from '@/platform/backButton';
import { platformName } from '@/platform/device';
import { exitApp, systemToast } from '@/platform/intents';

const SECOND_PRESS_MS = 2000;

/** What the back button does when no screen takes the press itself. */
export default function BackButtonHandler() {
  const router = useRouter();
  const path = usePathname();
  const askedAt = useRef(0);

  useEffect(
    () =>
      onBackPress(() => {
        if (closeTopBackLayer()) return true;
        // The router goes back; in a browser Escape only closes things.
        if (router.canGoBack() || platformName === 'web') return false;
        if (path !== '/') {
          router.replace('/(app)/');
          return true;
        }
        if (Date.now() - askedAt.current < SECOND_PRESS_MS) exitApp();
        else {
          askedAt.current = Date.now();
          systemToast('Press back again to exit');
        }
        return true;
      }),
    [path, router],
  );

  return null;
}
