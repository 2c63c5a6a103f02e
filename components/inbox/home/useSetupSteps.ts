import { useIsFocused, useRouter } from 'expo-router';
import { useEffect, useState } from 'react';
import type { MyStart } from '@/components/inbox/open/inboxFacts';
import { pageTips, privacySetupDone, usePageTips } from '@/lib/tips/pageTips';
import { peekMyUserId } from '@/lib/user/session';
import { getMyStart } from '@/queries/inbox/inbox';

const HOLD = 'first-steps';

/** What a new person is led to next; `null` when they may stay. The privacy checkup is asked for on each phone. */
async function nextStep(start: MyStart): Promise<string | null> {
  const me = peekMyUserId();
  // The list may have read this beneath a step, which has been taken since.
  const isOwing = !!me && (!start.interests?.length || !start.onboarded_at);
  const { interests, onboarded_at: onboarded } =
    (isOwing && (await getMyStart(me).catch(() => null))) || start;
  if (!interests?.length) return 'interests';
  if (!onboarded) return 'onboarding-tour';
  const isOpen = !!me && !(await privacySetupDone(me));
  return isOpen ? 'privacy-setup' : null;
}

/**
 * Leads a new person through interests, tour and privacy, one after the other. Who came through a link sees first
 * what it led to: the steps wait until the list of chats is in view.
 */
export function useSetupSteps(): (start: MyStart) => void {
  const router = useRouter();
  const isFocused = useIsFocused();
  const [start, setStart] = useState<MyStart | null>(null);
  const [phase, setPhase] = useState<'waiting' | 'leading' | 'done'>('waiting');

  // No tip comes up while it isn't known whether a step will, nor in the moment before the step is there.
  const isHeld = isFocused && phase !== 'done';
  useEffect(() => {
    pageTips.hold(HOLD, isHeld);
    return () => pageTips.hold(HOLD, false);
  }, [isHeld]);
  // Asked for earlier, the list's own tip would come up over the step that takes its place.
  usePageTips('inbox', phase === 'done');

  useEffect(() => {
    if (phase === 'leading' && !isFocused) setPhase('done');
    if (!start || !isFocused || phase !== 'waiting') return;
    let isHere = true;
    nextStep(start).then((step) => {
      if (!isHere) return;
      setPhase(step ? 'leading' : 'done');
      if (step === 'privacy-setup') router.push('/privacy-setup');
      else if (step) router.replace(`/${step}`);
    });
    return () => {
      isHere = false;
    };
  }, [start, isFocused, phase, router]);

  return setStart;
}
