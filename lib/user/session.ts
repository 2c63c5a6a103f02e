import type { Session, User } from '@supabase/supabase-js';
import { useSyncExternalStore } from 'react';
import { isOnline, onConnectivityChange } from '@/lib/backend/connectivity';
import { SESSION_KEY, supabase } from '@/lib/backend/supabase';
import { owesSecondFactor } from '@/lib/user/mfaGate';
import { onUserChange, setStoreUser } from '@/lib/user/userStore';
import * as kv from '@/platform/kv';

export type AuthUser = User;
export type StoredSession = Session;

/** The account service may want to renew the session first; on a bad line that takes longer than a screen can wait. */
const PATIENCE_MS = 1500;

let userId: string | null = null;
/** An answer of the account service is newer than whatever a read of the phone still brings. */
let heardFromService = false;

/** The session as the account service left it on this phone. */
export async function readStoredSession(): Promise<StoredSession | null> {
  try {
    const stored = JSON.parse((await kv.getItem(SESSION_KEY)) ?? 'null');
    const session = stored?.currentSession ?? stored;
    return session?.user?.id && session.refresh_token ? session : null;
  } catch {
    return null;
  }
}

/** Whose app it is. A sign-in that owes its second factor is nobody's yet, so nothing loads and nothing shows. */
const personOf = (session: Session | null): AuthUser | null =>
  session && !owesSecondFactor(session) ? session.user : null;

/** The signed-in person's id, from memory or the phone, never from the network. */
export async function myUserId(): Promise<string | null> {
  if (userId || heardFromService) return userId;
  const stored = await readStoredSession();
  if (!heardFromService && !userId) {
    userId = personOf(stored)?.id ?? null;
    setStoreUser(userId);
  }
  return userId;
}

/** The same without waiting, as far as it is known by now. */
export const peekMyUserId = (): string | null => userId;

/** The same for a component, drawn again when somebody else comes or the person leaves. */
export const useMyUserId = (): string | null =>
  useSyncExternalStore(onUserChange, peekMyUserId, peekMyUserId);

export const getSession = () => supabase.auth.getSession();

/** The signed-in person. Without a network it is the one of the stored session, so that the app opens. */
export async function getCurrentUser(): Promise<{ data: { user: AuthUser | null }; error: Error | null }> {
  const asked = supabase.auth.getSession().catch((error: Error) => ({ data: { session: null }, error }));
  const late = new Promise<null>((resolve) => setTimeout(resolve, PATIENCE_MS, null));
  const answer = await Promise.race([asked, late]);
  if (answer?.data.session) return { data: { user: personOf(answer.data.session) }, error: null };
  if (answer && !answer.error) return { data: { user: null }, error: null };
  const stored = await readStoredSession();
  if (stored) return { data: { user: personOf(stored) }, error: null };
  const { data, error } = await asked;
  return { data: { user: personOf(data.session) }, error };
}

supabase.auth.onAuthStateChange((event, session) => {
  if (!session && event !== 'SIGNED_OUT') return;
  heardFromService = true;
  userId = personOf(session)?.id ?? null;
  setStoreUser(userId);
});
myUserId();

// A renewal that failed without a network is not tried again by itself for a long time.
onConnectivityChange(() => {
  if (isOnline()) supabase.auth.startAutoRefresh().catch(() => {});
});
