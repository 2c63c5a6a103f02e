import { useRouter } from 'expo-router';
import { useEffect, useState } from 'react';
import { useAddress } from '@/components/shell/frame/useAddress';
import { openFromOutside, outsideLink } from '@/lib/navigation/links';
import { platformName } from '@/platform/device';
import { navigateWhenReady } from '@/services/start/navigation';

/**
 * A browser opens whatever address it is given, without asking the app first. Until an address that no link may
 * open has made way for the inbox, the screens stay unmounted.
 */
export function useSafeStart(): boolean {
  const router = useRouter();
  const address = useAddress();
  const [safe, setSafe] = useState(() => platformName !== 'web' || outsideLink(address) === 'open');
  useEffect(() => {
    if (safe) return;
    openFromOutside(address, navigateWhenReady);
    router.replace('/');
    setSafe(true);
  }, [safe]);
  return safe;
}
