import { invoke } from '@/lib/backend/invoke';
import { BackendError, messageOf } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';

/** A new set of backup codes; the one before stops working. They can be read this once. */
export const generateRecoveryCodes = async (): Promise<string[]> =>
  (await invoke<{ codes: string[] }>('mfa-recovery', { action: 'generate' })).codes;

export async function recoveryCodesRemaining(userId: string): Promise<number> {
  const { count, error } = await supabase
    .from('mfa_recovery_codes')
    .select('id', { count: 'exact', head: true })
    .eq('user_id', userId)
    .is('used_at', null);
  if (error) throw new BackendError(error);
  return count ?? 0;
}

/** Takes a backup code in place of the authenticator app and turns two-step sign-in off; tells what is wrong with it. */
export const useRecoveryCode = (code: string): Promise<string | null> =>
  invoke('mfa-recovery', { action: 'use', code }).then(() => null, messageOf);
