import { useRouter } from 'expo-router';
import { useEffect, useState } from 'react';
import { showAlert } from '@/lib/feedback/alerts';
import { inAppPath, openFromOutside, outsideLink } from '@/lib/navigation/links';
import { pageTips } from '@/lib/tips/pageTips';
import { getAppLockConfig } from '@/lib/user/appLock';
import { watchAppState } from '@/platform/appState';
import { startAddress } from '@/platform/startAddress';
import { isResetLink, openResetLink } from '@/services/account/account';
import type { NotificationData } from '@/services/notifications/notifications';

/** An in-app path, or a route of the route table with its parameters. */
type DeepLinkTarget = string | { pathname: string; params: Record<string, string> };

/** The account page, where somebody who forgot their password chooses a new one. */
export const NEW_PASSWORD = { pathname: '/(app)/settings/account', params: { reset: '1' } };

/** Whether going back from this screen leads to that chat. */
export function isAboveChat(
  navigation: { getState(): { index: number; routes: { name: string; params?: object }[] } | undefined },
  conversationId: string,
): boolean {
  const stack = navigation.getState();
  const below = stack?.routes[stack.index - 1];
  return below?.name === 'chat/[id]' && (below.params as { id?: string })?.id === conversationId;
}

let pending: DeepLinkTarget | null = null;
const runners = new Set<() => void>();

/** Opens a target as soon as the signed-in stack is there; until then only the latest one is kept. */
export function navigateWhenReady(target: DeepLinkTarget) {
  pending = target;
  for (const run of [...runners]) run();
}

/** Lets the signed-in stack open what came before it was there, and what comes from now on. */
export function registerNavigation(push: (target: DeepLinkTarget) => void): () => void {
  const run = () => {
    const target = pending;
    pending = null;
    // After the present render: the stack that asks may not have its screens yet.
    if (target) setTimeout(() => push(target), 0);
  };
  run();
  runners.add(run);
  return () => void runners.delete(run);
}

/** Nothing opens beneath the app's lock: a tapped call or room would switch on the microphone for anybody. */
export function usePendingNavigation(isLocked: boolean) {
  const router = useRouter();
  // During a call nothing covers the app in the background, and a tap comes before the return brings the lock.
  const [mayLock, setMayLock] = useState(false);
  useEffect(() => watchAppState((phase) => setMayLock(phase !== 'active' && getAppLockConfig().enabled)), []);
  const waits = isLocked || mayLock;
  useEffect(() => {
    if (!waits) return registerNavigation((target) => router.push(target));
  }, [router, waits]);
}

async function followResetLink(address: string) {
  if (!(await openResetLink(address))) {
    return showAlert(
      'This link doesn’t work here',
      'Open it where you asked for it, or ask for a new one here.',
    );
  }
  // News and tips would come up on the way there, and cover the form.
  pageTips.hold('new-password', true);
  navigateWhenReady(NEW_PASSWORD);
}
if (isResetLink(startAddress)) followResetLink(startAddress);

/** Somebody whose mailed link does nothing any more hears why they aren't in. */
function explainSpentLink(address: string): boolean {
  const isSpent = /#(.*&)?error_code=otp_expired(&|$)/.test(address);
  if (isSpent) {
    showAlert('This link no longer works', 'It was used before or is too old. You can ask for a new one.');
  }
  return isSpent;
}
explainSpentLink(startAddress);

/** The route that a tapped notification stands for; "home" closes what lies above the inbox. */
export function notificationTarget(data: NotificationData): DeepLinkTarget | 'home' | null {
  const { kind, callId, id, userId, conversationId } = data;
  if (kind === 'call' && callId) {
    return {
      pathname: '/(app)/call/[id]',
      params: {
        id: callId,
        role: 'callee',
        type: data.type === 'video' ? 'video' : 'voice',
        otherUserId: data.callerId || '',
        otherName: data.callerName || 'Caller',
        conversationId: conversationId || '',
      },
    };
  }
  if (kind === 'live' && id) return { pathname: '/(app)/live/[id]', params: { id } };
  if (kind === 'voice_room' && id) return { pathname: '/(app)/voice-room/[id]', params: { id } };
  if ((kind === 'follow' || kind === 'profile_like') && userId) {
    return { pathname: '/(app)/user/[id]', params: { id: userId } };
  }
  if (kind === 'group_summary') return 'home';
  if (conversationId) {
    return { pathname: '/(app)/chat/[id]', params: { id: conversationId, title: 'Chat' } };
  }
  const path = typeof data.url === 'string' ? inAppPath(data.url) : null;
  return path && outsideLink(path) === 'open' ? path : null;
}

/** What the system hands to the app as a link; gives the path to show now, or `null` to stay. */
export function redirectSystemPath({ path, initial }: { path: string; initial: boolean }): string | null {
  try {
    if (explainSpentLink(path)) return initial ? '/' : null;
    if (isResetLink(path)) {
      followResetLink(path);
      return initial ? '/' : null;
    }
    const target = inAppPath(path);
    // The router would read an address that isn't ours by itself, so it is judged here all the same.
    if (outsideLink(target ?? path) !== 'open') {
      openFromOutside(target ?? path, navigateWhenReady);
      return initial ? '/' : null;
    }
    if (!target) return path;
    if (!initial || target === '/') return target;
    navigateWhenReady(target);
    return '/';
  } catch {
    return '/';
  }
}
