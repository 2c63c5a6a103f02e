import { createClient } from '@supabase/supabase-js';
import { BACKEND_KEY, BACKEND_URL } from '@/lib/backend/config';
import { friendlyError } from '@/lib/backend/friendlyError';
import { fetchWithTimeout } from '@/lib/backend/supabase';
import { getCurrentUser } from '@/lib/user/session';

const NO_PASSWORD =
  'Your account has no password. Set up a screen lock or fingerprint on this device to reset the PIN.';

/**
 * Asks the account service whether this is the signed-in person's password; answers with what is wrong, or `null`.
 * The check signs in beside the app, whose own session and its second factor stay as they are.
 */
export async function checkMyPassword(password: string): Promise<string | null> {
  const { data } = await getCurrentUser();
  const email = data.user?.email;
  if (!email) return NO_PASSWORD;
  const beside = createClient(BACKEND_URL, BACKEND_KEY, {
    auth: { persistSession: false, autoRefreshToken: false, storageKey: 'password-check' },
    global: { fetch: fetchWithTimeout as typeof fetch },
  });
  const { error } = await beside.auth.signInWithPassword({ email, password });
  if (!error) {
    await beside.auth.signOut({ scope: 'local' });
    return null;
  }
  const words = friendlyError(error.message);
  return words === error.message ? 'That password isn’t right.' : words;
}
