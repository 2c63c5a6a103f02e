import { type Href, useRouter } from 'expo-router';
import { useCallback, useEffect, useRef } from 'react';
import { pageTips, privacySetupDone } from '@/lib/pageTips';
import { hasRoute } from '@/lib/routeTable';
import { peekMyUserId } from '@/lib/session';
import type { MyStart } from './openInbox';

const HOLD = 'privacy-setup';

/** Leads a new person through interests, tour and privacy, one after the other. The last one waits on this phone. */
export function useSetupSteps(): (start: MyStart) => void {
  const router = useRouter();
  const isHere = useRef(true);
  const isSettled = useRef(false);

  useEffect(() => {
    isHere.current = true;
    // No tip comes up while it isn't known whether the setup will.
    if (hasRoute('(app)/privacy-setup')) pageTips.hold(HOLD, true);
    return () => {
      isHere.current = false;
      if (!isSettled.current) pageTips.hold(HOLD, false);
    };
  }, []);

  return useCallback(
    async ({ interests, onboarded_at: onboarded }) => {
      if (isSettled.current) return;
      const leadTo = (screen: string) => {
        isSettled.current = true;
        router.replace(`/${screen}` as Href);
      };
      if (!interests?.length && hasRoute('(app)/interests')) return leadTo('interests');
      if (!onboarded && hasRoute('(app)/onboarding-tour')) return leadTo('onboarding-tour');
      const me = peekMyUserId();
      const isOpen = hasRoute('(app)/privacy-setup') && !!me && !(await privacySetupDone(me));
      if (!isHere.current || isSettled.current) return;
      isSettled.current = true;
      if (isOpen) router.push('/privacy-setup' as Href);
      else pageTips.hold(HOLD, false);
    },
    [router],
  );
}
