import { supabase } from '@/lib/backend/supabase';

/** Records that the signed-in person agreed to a version of the legal documents. Repeating it does no harm. */
export async function sendAcceptance(version: string, build: number): Promise<boolean> {
  const { error } = await supabase.rpc('accept_terms', {
    p_version: version,
    p_platform: 'android',
    p_build: build,
  });
  return !error;
}

/** Whether the signed-in person agreed to that version; `null` when the backend gave no usable answer. */
export async function readAcceptance(version: string): Promise<boolean | null> {
  const { data, error } = await supabase.rpc('has_accepted_terms', { p_version: version });
  return !error && typeof data === 'boolean' ? data : null;
}
