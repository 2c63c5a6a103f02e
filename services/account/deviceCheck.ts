import { supabase } from '@/lib/backend/supabase';
import { onEndedSessionSignal } from '@/lib/backend/suspension';
import { showAlert } from '@/lib/feedback/alerts';
import { claimsOf, owesSecondFactor } from '@/lib/user/mfaGate';
import { onUserChange } from '@/lib/user/userStore';
import { checkDeviceSession, registerThisSession, watchThisSession } from '@/queries/account/deviceSessions';
import { signOut } from '@/services/account/account';
import { devicePushToken } from '@/services/notifications/notifications';

/** A refused screen asks for many things at once, and one look is enough for all of them. */
const SIGNAL_PAUSE_MS = 5000;

let running: Promise<void> | undefined;
let lastSignal = 0;
/** Found once, it holds for as long as the app runs. */
let pushToken: string | null = null;
// A sign-out may have given it up.
onUserChange(() => {
  pushToken = null;
});

/** Tells the backend that the account is used here, and leaves it when another device has ended that. */
export function checkThisSession(): Promise<void> {
  // A look that fails signs nobody out; the next return to the app looks again.
  running ??= check()
    .catch(() => {})
    .finally(() => {
      running = undefined;
    });
  return running;
}

/** While somebody is signed in: another device's "sign out" reaches this one at once, not at the next return to it. */
export function followThisSession(): () => void {
  const stopWatching = watchThisSession(checkThisSession);
  const stopListening = onEndedSessionSignal(() => {
    if (Date.now() - lastSignal < SIGNAL_PAUSE_MS) return;
    lastSignal = Date.now();
    checkThisSession().then(renewSession, () => {});
  });
  return () => {
    stopWatching();
    stopListening();
  };
}

async function currentSession() {
  const { data } = await supabase.auth.getSession();
  return data.session;
}

/** Refused although it may go on: the token is behind the session. A new one tells whether the second factor is owed. */
async function renewSession() {
  const session = await currentSession();
  if (session && !owesSecondFactor(session)) await supabase.auth.refreshSession();
}

async function check() {
  const session = await currentSession();
  if (!session?.user) return;
  // Without the permission there is none; the next check looks again.
  pushToken ??= await devicePushToken().catch(() => null);
  const answer = await checkDeviceSession(pushToken);
  if (answer === 'unknown') await registerThisSession(session.user.id);
  if (answer !== 'revoked') return;
  // Somebody may have signed out and in again by themselves while the answer was on its way.
  const now = await currentSession();
  if (!now || claimsOf(now).session_id !== claimsOf(session).session_id) return;
  try {
    await signOut();
  } catch {
    // The least that must happen. Should even this fail, the backend refuses the ended session anyway.
    await supabase.auth.signOut({ scope: 'local' }).catch(() => {});
  }
  showAlert(
    'Signed out',
    'This device was signed out of your account. Sign in again to keep using Vantiro here.',
  );
}
