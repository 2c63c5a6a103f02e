import type { AuthChangeEvent, Session } from '@supabase/supabase-js';
import { latest } from '@/lib/async/latest';

/** The account service may first renew the session over the network; the app opens before that. */
const PATIENCE_MS = 1500;

type AccountService = {
  getSession(): Promise<{ data: { session: Session | null }; error: unknown }>;
  onAuthStateChange(listener: (event: AuthChangeEvent, session: Session | null) => void): {
    data: { subscription: { unsubscribe(): void } };
  };
};

type Sources = { auth: AccountService; readStored: () => Promise<Session | null> };
type Listeners = {
  /** Who is signed in, as far as known by now; `null` for nobody. */
  onSession: (session: Session | null) => void;
  onEvent: (event: AuthChangeEvent, session: Session | null) => void;
};

/**
 * Finds the session at start and follows it. Without an answer in time the one stored on the phone counts, until
 * the service has answered; what the service says later always wins over a read that began earlier.
 */
export function watchSession({ auth, readStored }: Sources, { onSession, onEvent }: Listeners): () => void {
  const reads = latest();
  let answered = false;

  const take = (session: Session | null) => {
    reads.cancel();
    onSession(session);
  };
  const takeStored = async () => {
    const isLatest = reads.start();
    const stored = await readStored();
    if (isLatest() && (stored || answered)) onSession(stored);
  };

  const patience = setTimeout(takeStored, PATIENCE_MS);
  const answer = (known: boolean, session: Session | null) => {
    clearTimeout(patience);
    answered = true;
    if (known) take(session);
    else takeStored();
  };
  auth.getSession().then(
    ({ data, error }) => answer(Boolean(data.session) || !error, data.session),
    () => answer(false, null),
  );

  const { data } = auth.onAuthStateChange((event, session) => {
    if (session || event !== 'INITIAL_SESSION') take(session);
    else takeStored();
    onEvent(event, session);
  });

  return () => {
    clearTimeout(patience);
    reads.cancel();
    data.subscription.unsubscribe();
  };
}
