import { usePathname, useRouter, useSegments } from 'expo-router';
import { useEffect, useRef } from 'react';
import { useAddress } from '@/components/shell/frame/useAddress';
import { startRoute } from '@/components/shell/start/startRoute';
import { openFromOutside, sharedPath } from '@/lib/navigation/links';
import { navigateWhenReady } from '@/services/start/navigation';

/** Keeps signed-out people among the sign-in screens and signed-in ones behind them. */
export function useStartRoute(signedIn: boolean, onboarded: boolean) {
  const router = useRouter();
  const segments = useSegments() as string[];
  const path = usePathname();
  const address = useAddress();
  const first = useRef(true);
  const target = startRoute({ signedIn, onboarded, segments });

  useEffect(() => {
    // A browser opened at a shared address: the person signs in first and then gets there.
    if (first.current && !signedIn && target && path !== '/') {
      openFromOutside(sharedPath(address), navigateWhenReady);
    }
    first.current = false;
    if (target) router.replace(target);
  }, [target, router]);
}
