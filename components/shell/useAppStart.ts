import type { AuthChangeEvent, Session } from '@supabase/supabase-js';
import { router } from 'expo-router';
import { useEffect, useState } from 'react';
import { startConnectivity } from '@/lib/connectivity';
import { installFriendlyAlerts } from '@/lib/friendlyError';
import { navigateWhenReady, notificationTarget } from '@/lib/navigation';
import { startNetworkWatch } from '@/lib/networkType';
import { addNotificationResponseListener, type NotificationData } from '@/lib/notifications';
import { hasSeenIntro } from '@/lib/onboarded';
import { startOutbox } from '@/lib/outbox';
import { peekMyUserId, readStoredSession } from '@/lib/session';
import { runReturnJobs, runStartJobs } from '@/lib/startJobs';
import { supabase } from '@/lib/supabase';
import { watchSession } from '@/lib/watchSession';
import { isActive, watchAppState } from '@/platform/appState';
import { platformName } from '@/platform/device';
import { hideSplash } from '@/platform/splash';
import { purgeExpiredMessages } from '@/queries/messages';

/** Shorter than this the splash would only flicker. */
const MIN_SPLASH_MS = 800;

const openNotification = (data: NotificationData) => {
  const target = notificationTarget(data);
  if (target === 'home') {
    if (router.canDismiss()) router.dismissAll();
  } else if (target) navigateWhenReady(target);
};

/** Runs a job for the signed-in person, as the account service knows them now. */
const withUser = (job: (userId: string) => void) =>
  supabase.auth.getUser().then(
    // Nobody is there yet while a second factor is owed.
    ({ data }) => data.user && data.user.id === peekMyUserId() && job(data.user.id),
    () => {},
  );

/** A hidden page still takes messages and shows notifications, so in a browser the session stays fresh. */
function keepSessionFresh() {
  const refresh = isActive() || platformName === 'web';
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
    hasSeenIntro().then(setOnboarded);
    const splash = setTimeout(() => setSplashShown(true), MIN_SPLASH_MS);
    purgeExpiredMessages().then(undefined, () => {});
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
    return () => {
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
