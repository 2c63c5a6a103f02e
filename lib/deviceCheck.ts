import { signOut } from '@/lib/account';
import { showAlert } from '@/lib/alerts';
import { devicePushToken } from '@/lib/notifications';
import { supabase } from '@/lib/supabase';
import { checkDeviceSession, registerThisSession } from '@/queries/deviceSessions';

let running: Promise<void> | undefined;
/** Found once, it holds for as long as the app runs. */
let pushToken: string | null = null;

/** Tells the backend that the account is used here, and leaves it when another device has ended that. */
export function checkThisSession(): Promise<void> {
  running ??= check()
    .catch(() => {})
    .finally(() => {
      running = undefined;
    });
  return running;
}

async function check() {
  const { data } = await supabase.auth.getSession();
  const userId = data.session?.user?.id;
  if (!userId) return;
  // Without the permission there is none; the next check looks again.
  pushToken ??= await devicePushToken().catch(() => null);
  const answer = await checkDeviceSession(pushToken);
  if (answer === 'unknown') await registerThisSession(userId);
  if (answer !== 'revoked') return;
  try {
    await signOut();
  } catch {
    await supabase.auth.signOut({ scope: 'local' }).catch(() => {});
  }
  showAlert(
    'Signed out',
    'This device was signed out of your account. Sign in again to keep using Vantiro here.',
  );
}
