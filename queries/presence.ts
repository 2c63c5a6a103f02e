import { supabase } from '@/lib/supabase';

/** Tells the backend whether the signed-in person is in a call. */
export const setCallStatus = (active: boolean) => supabase.rpc('set_call_status', { p_active: active });

export const updateLastSeen = (userId: string) =>
  supabase.from('users').update({ last_seen: new Date().toISOString() }).eq('id', userId);
