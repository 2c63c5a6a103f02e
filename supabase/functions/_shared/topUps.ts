import { adminClient } from './clients.ts';
import { Refusal, setting } from './serve.ts';

// What the payment providers share: reading a request for a top-up, and keeping its row.

export type Provider = 'stripe' | 'paynow';

export interface TopUp {
  /** In hundredths of the currency. */
  cents: number;
  /** In capitals. */
  currency: string;
  returnUrl: string;
}

/** All of them have hundredths. */
const CURRENCIES = ['USD', 'ZWG', 'ZAR'];
/** As much as a card payment can be. */
const MOST_CENTS = 99_999_999;
const PHONE_RETURN = 'ombrivane://payment-return';

export const notSetUp = (what: string) => new Refusal(`${what} aren’t set up on this server yet.`, 503);

const address = (name: string) => setting(name).replace(/\/+$/, '');

/** Where a provider reaches one of our functions. The embedded backend knows only its inner address by itself. */
export function functionAddress(name: string): string {
  const own = address('SUPABASE_URL');
  return `${own.startsWith('https:') ? own : address('PUBLIC_URL') || own}/functions/v1/${name}`;
}

/** A payment page with our name on it must never send anybody to a stranger's site. */
const ownReturnAddress = (wanted: unknown) =>
  wanted === PHONE_RETURN
    ? PHONE_RETURN
    : `${address('PUBLIC_URL') || address('SUPABASE_URL')}/payment-return`;

/** The fields of a request; none where it has no JSON. */
export const fieldsOf = async (request: Request): Promise<Record<string, unknown>> =>
  Object(await request.json().catch(() => null));

export function readTopUp(fields: Record<string, unknown>): TopUp {
  const cents = typeof fields.amount === 'number' ? Math.round(fields.amount * 100) : 0;
  if (cents < 1 || cents > MOST_CENTS) throw new Refusal('Enter a valid amount');
  const currency = String(fields.currency).toUpperCase();
  if (!CURRENCIES.includes(currency)) throw new Refusal('This currency isn’t supported.');
  if (fields.purpose !== 'wallet_topup') throw new Refusal('Only the wallet can be topped up.');
  return { cents, currency, returnUrl: ownReturnAddress(fields.returnUrl) };
}

/** Notes the payment and gives its reference. */
export async function beginTopUp(provider: Provider, userId: string, topUp: TopUp): Promise<string> {
  const { data, error, status } = await adminClient().rpc('begin_top_up', {
    p_user: userId,
    p_provider: provider,
    p_amount: topUp.cents / 100,
    p_currency: topUp.currency,
  });
  if (error) throw error.code?.startsWith('PT') ? new Refusal(error.message, status) : error;
  return data;
}

/** Only ever with what the provider itself has confirmed. */
export async function creditTopUp(provider: Provider, reference: string, amount: number, currency: string) {
  await adminClient()
    .rpc('credit_top_up', {
      p_provider: provider,
      p_reference: reference,
      p_amount: amount,
      p_currency: currency,
    })
    .throwOnError();
}

/** Ends a payment that nobody has paid. One that is paid stays so, in whatever order reports come. */
export async function endTopUp(reference: string, status: 'cancelled' | 'error', problem?: string) {
  await adminClient()
    .from('top_ups')
    .update({ status, problem })
    .match({ reference, status: 'pending' })
    .throwOnError();
}
