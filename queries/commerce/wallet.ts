/*
 * Shows somebody's money and starts and follows top-ups by mobile money or card. Both ways start
 * through one helper and end in a status that the caller asks for by `reference`. Failures of
 * these calls come back as an `error` field instead of being thrown. Nothing here changes the
 * balance directly.
 */
import { invoke } from '@/lib/backend/invoke';
import { messageOf, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import { paymentReturnUrl } from '@/lib/navigation/links';

export interface UserWalletRow {
  user_id: string;
  balance: number;
  currency: string;
  locked_at: string | null;
  updated_at: string;
}

/**
 * All fields are optional, as the ways to pay fill different ones. Look at `error` first.
 */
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

/**
 * An error with an empty message still gets some text, so that `error` is never blank.
 */
const failure = (error: unknown) => ({ error: messageOf(error) || 'Payment failed' });

/**
 * The purpose and return address come after the request's own fields, so a request can't replace
 * them.
 */
const startTopUp = (name: string, request: object): Promise<TopUpStart> =>
  invoke<TopUpStart>(name, { ...request, purpose: 'wallet_topup', returnUrl: paymentReturnUrl() }).catch(
    failure,
  );

export const initiatePaynow = (request: {
  amount: number;
  method: string;
  phone: string;
  currency: string;
}) => startTopUp('paynow-initiate', request);

export const startStripeCheckout = (request: { amount: number; currency: string }) =>
  startTopUp('stripe-checkout', request);

export const checkPaynowStatus = (reference: string): Promise<TopUpStatus> =>
  invoke<TopUpStatus>('paynow-status', { reference }).catch((error) => ({
    status: 'error',
    ...failure(error),
  }));

/** Asks after the latest mobile payments that are still open, in case the gateway's notice never reached us. */
export async function settleOpenPayments(userId: string): Promise<{ anyPaid: boolean }> {
  // At most five are asked after, so a long row of abandoned payments doesn't set off as many
  // calls.
  const open = await unwrap(
    supabase
      .from('top_ups')
      .select('reference')
      .match({ user_id: userId, provider: 'paynow', status: 'pending' })
      .order('created_at', { ascending: false })
      .limit(5),
  );
  // They are asked side by side. A failed check comes back as "error" instead of rejecting, so it
  // doesn't hide another payment that was paid.
  const answers = await Promise.all(open.map(({ reference }) => checkPaynowStatus(reference)));
  return { anyPaid: answers.some(({ status }) => status === 'paid') };
}

export async function checkStripeStatus(reference: string): Promise<TopUpStatus> {
  const { data, error } = await supabase
    .from('stripe_transactions')
    .select('status, problem')
    .eq('reference', reference)
    .maybeSingle();
  // Here "error" means that the status couldn't be read, which says nothing about the payment
  // itself. A missing row counts as "pending" below.
  if (error) return { status: 'error', error: error.message };
  return { status: data?.status ?? 'pending', error: data?.problem ?? undefined };
}
