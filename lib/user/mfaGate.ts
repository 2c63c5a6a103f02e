import type { Session } from '@supabase/supabase-js';

type Level = 'aal1' | 'aal2' | null;

/** How often the sign-in has been proven, and how often the account asks for it. */
interface AssuranceLevel {
  current: Level;
  next: Level;
}

/** What the account service wrote into the token, unchecked: only the backend decides with it. */
export function claimsOf(session: Pick<Session, 'access_token'>): { aal?: Level; session_id?: string } {
  try {
    const payload = session.access_token.split('.')[1]!.replaceAll('-', '+').replaceAll('_', '/');
    return JSON.parse(atob(payload));
  } catch {
    return {};
  }
}

/** Read from the session alone, so that a lost connection opens nothing. */
function assuranceOf(session: Session): AssuranceLevel {
  const current = claimsOf(session).aal ?? 'aal1';
  const isGuarded = session.user?.factors?.some(({ status }) => status === 'verified');
  return { current, next: isGuarded ? 'aal2' : current };
}

/** The person has signed in, and hasn't yet shown their second factor. To the app nobody is there until then. */
export function owesSecondFactor(session: Session | null): boolean {
  if (!session) return false;
  const { current, next } = assuranceOf(session);
  return current === 'aal1' && next === 'aal2';
}
