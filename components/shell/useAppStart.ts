import type { AuthChangeEvent, Session } from '@supabase/supabase-js';
import { useEffect, useState } from 'react';
import { startConnectivity } from '@/lib/connectivity';
import { installFriendlyAlerts } from '@/lib/friendlyError';
import { navigateWhenReady } from '@/lib/navigation';
import { hasSeenIntro } from '@/lib/onboarded';
import { startOutbox } from '@/lib/outbox';
import { readStoredSession } from '@/lib/session';
import { supabase } from '@/lib/supabase';
import { watchSession } from '@/lib/watchSession';

/** Shorter than this the splash would only flicker. */
const MIN_SPLASH_MS = 800;

/** Starts the app's services once and tells what the frame around the screens must know. */
export function useAppStart() {
  const [session, setSession] = useState<Session | null>();
  const [onboarded, setOnboarded] = useState<boolean>();
  const [splashShown, setSplashShown] = useState(false);

  useEffect(() => {
    startConnectivity();
    installFriendlyAlerts();
    startOutbox();
    hasSeenIntro().then(setOnboarded);
    const splash = setTimeout(() => setSplashShown(true), MIN_SPLASH_MS);

    const onEvent = (event: AuthChangeEvent) => {
      if (event === 'PASSWORD_RECOVERY') {
        navigateWhenReady({ pathname: '/(app)/settings/account', params: { reset: '1' } });
      }
    };
    const stopSession = watchSession(
      { auth: supabase.auth, readStored: readStoredSession },
      { onSession: setSession, onEvent },
    );
    return () => {
      clearTimeout(splash);
      stopSession();
    };
  }, []);

  return {
    ready: session !== undefined && onboarded !== undefined && splashShown,
    session: session ?? null,
    onboarded: onboarded ?? false,
  };
}
