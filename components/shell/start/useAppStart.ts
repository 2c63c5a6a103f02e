import type { AuthChangeEvent, Session } from '@supabase/supabase-js';
import { router } from 'expo-router';
import { useEffect, useState } from 'react';
import { startConnectivity } from '@/lib/backend/connectivity';
import { installFriendlyAlerts } from '@/lib/backend/friendlyError';
import { startNetworkWatch } from '@/lib/backend/networkType';
import { supabase } from '@/lib/backend/supabase';
import { hasSeenIntro } from '@/lib/user/onboarded';
import { getCurrentUser, readStoredSession } from '@/lib/user/session';
import { isActive, watchAppState } from '@/platform/appState';
import { initCallForegroundService } from '@/platform/callService';
import { platformName } from '@/platform/device';
import { hideSplash, splashAge } from '@/platform/splash';
import { watchSession } from '@/services/account/watchSession';
import { startOutbox } from '@/services/chat/outbox';
import {
  addNotificationResponseListener,
  keepDroppingStrayToken,
  type NotificationData,
} from '@/services/notifications/notifications';
import { navigateWhenReady, notificationTarget } from '@/services/start/navigation';
import { runReturnJobs, runStartJobs } from '@/services/start/startJobs';

/** Shorter than this the splash would only flicker. */
const MIN_SPLASH_MS = 800;

const openNotification = (data: NotificationData) => {
  const target = notificationTarget(data);
  if (target === 'home') {
    if (router.canDismiss()) router.dismissAll();
  } else if (target) navigateWhenReady(target);
};

/** Runs a job for the signed-in person. Nobody is there yet while a second factor is owed. */
const withUser = (job: (userId: string) => void) =>
  getCurrentUser().then(({ data }) => data.user && job(data.user.id));

/** A hidden page still takes messages and shows notifications, so in a browser the session stays fresh. */
function keepSessionFresh() {
  const refresh = isActive() || platformName === 'web';
  // Without the timer, a request that finds the session old renews it.
  (refresh ? supabase.auth.startAutoRefresh() : supabase.auth.stopAutoRefresh()).catch(() => {});
}

/** Starts the app's services, once, and tells who is there. */
export function useAppStart(onAuthEvent: (event: AuthChangeEvent, session: Session | null) => void) {
  const [session, setSession] = useState<Session | null>();
  const [onboarded, setOnboarded] = useState<boolean>();
  const [splashShown, setSplashShown] = useState(false);

  useEffect(() => {
    hideSplash(); // the app's own takes its place
    startNetworkWatch();
    startConnectivity();
    installFriendlyAlerts();
    startOutbox();
    initCallForegroundService();
    hasSeenIntro().then(setOnboarded);
    const splash = setTimeout(() => setSplashShown(true), Math.max(0, MIN_SPLASH_MS - splashAge()));
    withUser(runStartJobs);

    const stopSession = watchSession(
      { auth: supabase.auth, readStored: readStoredSession },
      { onSession: setSession, onEvent: onAuthEvent },
    );
    const stopPhases = watchAppState((phase) => {
      keepSessionFresh();
      if (phase === 'active') withUser(runReturnJobs);
    });
    const taps = addNotificationResponseListener(openNotification);
    const stopDropping = keepDroppingStrayToken();
    return () => {
      stopDropping();
      clearTimeout(splash);
      stopSession();
      stopPhases();
      taps.remove();
    };
  }, []);

  return {
    known: session !== undefined && onboarded !== undefined && splashShown,
    session: session ?? null,
    onboarded: onboarded ?? false,
  };
}
