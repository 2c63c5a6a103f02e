/*
 * Listens for calls to the signed-in person and draws the one that rings.
 */
import type { Session } from '@supabase/supabase-js';
import { useEffect } from 'react';
import { useUserStore } from '@/lib/user/userStore';
import { incomingCall, listenForCalls } from '@/services/calls/incomingCalls';
import { IncomingCall } from './IncomingCall';

/** Rings when somebody calls the signed-in person. */
export function IncomingCallListener({ session }: { session: Session | null }) {
  const me = session?.user.id;
  const call = useUserStore(incomingCall);
  // A change of account stops the old listening before the new one starts; signed out, nothing is
  // listened for.
  useEffect(() => (me ? listenForCalls(me) : undefined), [me]);
  return call && <IncomingCall key={call.id} call={call} />;
}
