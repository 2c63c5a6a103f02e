import { BackendError } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';

/** The reply of one of the backend's functions. A refusal is thrown, in the function's own words. */
export async function invoke<Reply>(name: string, body: object = {}): Promise<Reply> {
  const { data, error, response } = await supabase.functions.invoke<Reply>(name, { body });
  if (!error) return data as Reply;
  if (!response) throw new BackendError({ message: 'Network request failed' });
  const said = await response.json().catch(() => null);
  throw new BackendError({ message: said?.error ?? error.message });
}
