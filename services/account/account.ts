import type { AuthError } from '@supabase/supabase-js';
import { within } from '@/lib/async/within';
import { BACKEND_URL } from '@/lib/backend/config';
import { isOnline } from '@/lib/backend/connectivity';
import { SESSION_KEY, supabase } from '@/lib/backend/supabase';
import { getPrefs } from '@/lib/settings/prefs';
import { type AuthUser, getCurrentUser, readStoredSession, type StoredSession } from '@/lib/user/session';
import { purgeUserData } from '@/lib/user/userStore';
import { pageOrigin, platformName } from '@/platform/device';
import * as kv from '@/platform/kv';
import { getMyPhone, recordAgeRejection, saveMyPhone } from '@/queries/account/account';
import { removeThisSession } from '@/queries/account/deviceSessions';
import { resetOutbox } from '@/services/chat/outbox';
import { dropStrayPushToken, removePushToken } from '@/services/notifications/notifications';
import { pruneBackups } from '@/services/settings/backupFiles';

export { recordAgeRejection };

export const signIn = (email: string, password: string) =>
  supabase.auth.signInWithPassword({ email, password });

/** The backend makes the person's row from what is sent along; only given values are. */
export function signUp(
  email: string,
  password: string,
  username?: string,
  birthday?: string,
  termsVersion?: string,
) {
  const name = username?.trim();
  const data = {
    ...(name && { username: name }),
    ...(birthday && { birthday }),
    ...(termsVersion && { terms_version: termsVersion, terms_platform: platformName }),
  };
  return supabase.auth.signUp({
    email,
    password,
    ...(Object.keys(data).length > 0 && { options: { data } }),
  });
}

/** Leaves nothing of the person on this phone and ends its session; their other devices stay signed in. */
export async function signOut(): Promise<{ error: AuthError | null }> {
  // Also somebody who doesn't get past their second factor leaves this phone.
  const session = await readStoredSession();
  // While the session may still do it.
  const wasHeard = !session || (await takeOffAccount(session.user.id));
  await forgetPerson();
  if (!wasHeard) await dropSession(session);
  const { error } = await supabase.auth.signOut({ scope: 'local' });
  dropStrayPushToken();
  // Without a connection the backend isn't told, but this phone is signed out all the same.
  return { error: error && (await readStoredSession()) ? error : null };
}

/** Whether the backend answered before somebody who wants to leave has waited too long. */
async function takeOffAccount(userId: string): Promise<boolean> {
  const removals = Promise.all([removePushToken(userId), removeThisSession(userId)]);
  return (await within(isOnline() ? 5000 : 1000, removals)) !== null;
}

/** Before it signs out the account service renews an old session, and on a dead line tries that for half a minute. */
async function dropSession({ access_token }: StoredSession) {
  // Where the phone refuses, the service takes its long way.
  await kv.removeItem(SESSION_KEY).catch(() => {});
  // The line may be only slow.
  supabase.auth.admin.signOut(access_token, 'local').catch(() => {});
}

async function forgetPerson() {
  // Asked first: the settings go with everything else.
  const everything = getPrefs().clear_cache_on_logout;
  // Nothing may hold up a sign-out, and the purge removes the stored texts too.
  await resetOutbox().catch(() => {});
  await purgeUserData();
  if (!everything) return;
  try {
    const keys = await kv.getAllKeys();
    await kv.multiRemove(keys.filter((key) => /^(zelko|tolvek):/.test(key)));
  } catch {
    // What is personal has gone already.
  }
}

/** Sends a code by SMS, to people who have an account. */
export const sendPhoneOtp = (phone: string) =>
  supabase.auth.signInWithOtp({ phone: phone.trim(), options: { shouldCreateUser: false } });

export const verifyPhoneOtp = (phone: string, code: string) =>
  supabase.auth.verifyOtp({ phone: phone.trim(), token: code.trim(), type: 'sms' });

const RESET_KEY = 'tolvek:passwordReset';
const RESET_VALID_MS = 3_600_000;

/** Sends a mail whose link leads back into the app, where a new password can be chosen. */
export async function resetPassword(email: string) {
  const asked = JSON.stringify({ email: email.trim().toLowerCase(), at: Date.now() });
  // Without this note the mail still goes, but this phone refuses its link.
  await kv.setItem(RESET_KEY, asked).catch(() => {});
  return supabase.auth.resetPasswordForEmail(email, {
    redirectTo: platformName === 'web' ? `${pageOrigin}/` : 'ombrivane://settings/account?reset=1',
  });
}

export const isResetLink = (address: string): boolean => /#(.*&)?type=recovery(&|$)/.test(address);

/**
 * Signs in with the link of a password mail that the app was opened with. Anybody can make such a link for
 * an account of their own, so it counts only for the address that this phone asked for, and for an hour.
 */
export async function openResetLink(address: string): Promise<boolean> {
  const given = new URLSearchParams(address.split('#')[1]);
  const access_token = given.get('access_token') ?? '';
  const refresh_token = given.get('refresh_token') ?? '';
  try {
    const asked = JSON.parse((await kv.getItem(RESET_KEY)) ?? 'null');
    if (!asked || Date.now() - asked.at > RESET_VALID_MS) return false;
    const { data } = await supabase.auth.getUser(access_token);
    if (data.user?.email?.toLowerCase() !== asked.email) return false;
    await kv.removeItem(RESET_KEY);
    const { error } = await supabase.auth.setSession({ access_token, refresh_token });
    return !error;
  } catch {
    return false;
  }
}

export const updateEmail = (email: string) => supabase.auth.updateUser({ email: email.trim() });

export const updatePassword = (password: string) => supabase.auth.updateUser({ password });

export async function updatePhone(
  phone: string,
): Promise<{ data: { user: AuthUser | null }; error: { message: string } | null }> {
  const { data } = await getCurrentUser();
  if (!data.user) return { data: { user: null }, error: { message: 'Not signed in' } };
  const { error } = await saveMyPhone(data.user.id, phone.trim());
  return { data: { user: error ? null : data.user }, error };
}

/** The number in the person's profile, and the one that they have shown to be theirs. */
export async function getMyNumbers(): Promise<{ saved: string | null; confirmed: string | null }> {
  const [{ data, error }, saved] = await Promise.all([supabase.auth.getUser(), getMyPhone()]);
  if (error) throw error;
  return { saved, confirmed: data.user.phone_confirmed_at ? `+${data.user.phone}` : null };
}

export const sendPhoneConfirmation = (phone: string) => supabase.auth.updateUser({ phone });

/** With the right code the number is the account's, and stands in the profile. */
export async function confirmPhone(phone: string, code: string) {
  const checked = await supabase.auth.verifyOtp({ phone, token: code, type: 'phone_change' });
  return checked.error ? checked : updatePhone(phone);
}

/** Deletes the account for good, and with it what this phone knows of the person. */
export async function deleteAccount(): Promise<{ error: Error | null }> {
  const { data } = await supabase.auth.getSession();
  if (!data.session) return { error: new Error('Not authenticated') };
  try {
    // Without the client's time limit: deleting years of messages takes a while.
    const reply = await fetch(`${BACKEND_URL}/functions/v1/delete-account`, {
      method: 'POST',
      headers: { Authorization: `Bearer ${data.session.access_token}` },
    });
    if (!reply.ok) {
      const body = await reply.json().catch(() => null);
      return { error: new Error(body?.error || 'Failed to delete account') };
    }
  } catch (error) {
    return { error: error as Error };
  }
  await forgetPerson();
  // Backups outlast a sign-out, but not their account. Nobody is left to tell of a failure.
  await pruneBackups(data.session.user.id, 0).catch(() => {});
  // The account is gone, so only this phone's copy of the session is left to remove.
  await supabase.auth.signOut({ scope: 'local' }).catch(() => {});
  return { error: null };
}
