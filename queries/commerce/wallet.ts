import { unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import { paymentReturnUrl } from '@/lib/navigation/links';

export interface UserWalletRow {
  user_id: string;
  balance: number;
  currency: string;
  locked_at: string | null;
  updated_at: string;
}

export interface TopUpStart {
  reference?: string;
  /** The card checkout. */
  url?: string;
  /** A page that a payer with mobile money must open. */
  redirectUrl?: string;
  instructions?: string;
  error?: string;
}

export interface TopUpStatus {
  /** "paid", "cancelled" or "error"; anything else is still open. */
  status?: string;
  error?: string;
}

/** Somebody's own money; `null` before their first top-up. */
export const getWallet = (userId: string): Promise<UserWalletRow | null> =>
  unwrap(
    supabase
      .from('user_wallets')
      .select('user_id, balance, currency, locked_at, updated_at')
      .eq('user_id', userId)
      .maybeSingle(),
  );

/** Why a payment function failed, in its own words where it has any. */
async function fnError(error: { message?: string; context?: Response }): Promise<string> {
  const reply = await error.context?.json?.().catch(() => null);
  return reply?.error || error.message || 'Payment failed';
}

async function startTopUp(name: string, request: object): Promise<TopUpStart> {
  const body = { ...request, purpose: 'wallet_topup', returnUrl: paymentReturnUrl() };
  const { data, error } = await supabase.functions.invoke(name, { body });
  return error ? { error: await fnError(error) } : data;
}

export const initiatePaynow = (request: {
  amount: number;
  method: string;
  phone: string;
  currency: string;
}) => startTopUp('paynow-initiate', request);

export const startStripeCheckout = (request: { amount: number; currency: string }) =>
  startTopUp('stripe-checkout', request);

export async function checkPaynowStatus(reference: string): Promise<TopUpStatus> {
  const { data, error } = await supabase.functions.invoke('paynow-status', { body: { reference } });
  return error ? { status: 'error', error: await fnError(error) } : data;
}

export async function checkStripeStatus(reference: string): Promise<TopUpStatus> {
  const { data, error } = await supabase
    .from('stripe_transactions')
    .select('status, problem')
    .eq('reference', reference)
    .maybeSingle();
  if (error) return { status: 'error', error: error.message };
  return { status: data?.status ?? 'pending', error: data?.problem ?? undefined };
}
