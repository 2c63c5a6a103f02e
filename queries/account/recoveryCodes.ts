import { supabase } from '@/lib/backend/supabase';

type Action = { action: 'generate' } | { action: 'use'; code: string };

/** The function's own words say more than "non-2xx status code". */
async function recoveryCall(
  body: Action,
): Promise<{ data: { codes?: string[] } | null; error: string | null }> {
  const { data, error } = await supabase.functions.invoke('mfa-recovery', { body });
  if (!error) return data?.error ? { data: null, error: String(data.error) } : { data, error: null };
  const reply = await (error.context as Response | undefined)?.json?.().catch(() => null);
  return { data: null, error: reply?.error ?? error.message };
}

/** A new set of backup codes; the one before stops working. They can be read this once. */
export async function generateRecoveryCodes(): Promise<string[]> {
  const { data, error } = await recoveryCall({ action: 'generate' });
  if (error) throw new Error(error);
  return data?.codes ?? [];
}

/** `null` when they could not be counted. */
export async function recoveryCodesRemaining(userId: string): Promise<number | null> {
  const { count, error } = await supabase
    .from('mfa_recovery_codes')
    .select('id', { count: 'exact', head: true })
    .eq('user_id', userId)
    .is('used_at', null);
  return error ? null : (count ?? 0);
}

/** Takes a backup code in place of the authenticator app and turns two-step sign-in off; tells what is wrong with it. */
export const useRecoveryCode = async (code: string): Promise<string | null> =>
  (await recoveryCall({ action: 'use', code })).error;
