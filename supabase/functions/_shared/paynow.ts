import { Buffer } from 'node:buffer';
import { createHash, timingSafeEqual } from 'node:crypto';
import { adminClient } from './clients.ts';
import { Refusal, setting } from './serve.ts';
import { creditTopUp, endTopUp, notSetUp } from './topUps.ts';

// The mobile-money gateway. Messages go both ways as form fields, closed by a hash of their values and our key.

const PAID = ['paid', 'awaiting delivery', 'delivered'];
const UNPAID = ['cancelled', 'failed'];

export function paynowAccount() {
  const id = setting('PAYNOW_INTEGRATION_ID');
  const key = setting('PAYNOW_INTEGRATION_KEY');
  if (!id || !key) throw notSetUp('Mobile-money payments');
  return {
    id,
    key,
    // An integration has one currency, and no message names it.
    currency: (setting('PAYNOW_CURRENCY') || 'USD').toUpperCase(),
    url: setting('PAYNOW_URL') || 'https://www.paynow.co.zw',
  };
}

export function paynowHash(message: URLSearchParams, key: string): string {
  const values = [...message].filter(([name]) => name.toLowerCase() !== 'hash').map(([, value]) => value);
  return createHash('sha512')
    .update(values.join('') + key.toLowerCase())
    .digest('hex')
    .toUpperCase();
}

export function isSigned(message: URLSearchParams): boolean {
  const given = Buffer.from((message.get('hash') ?? '').toUpperCase());
  const right = Buffer.from(paynowHash(message, paynowAccount().key));
  return given.length === right.length && timingSafeEqual(given, right);
}

/** Sends a message, or none, and gives the gateway's answer when that is really the gateway's. */
export async function askPaynow(address: string, message?: URLSearchParams): Promise<URLSearchParams> {
  const answer = await fetch(address, { method: 'POST', body: message, signal: AbortSignal.timeout(20_000) })
    .then(async (reply) => new URLSearchParams(await reply.text()))
    .catch(() => {
      throw new Refusal('The payment service can’t be reached. Try again later.', 502);
    });
  // A refusal has no hash. It moves no money either.
  if (answer.get('status')?.toLowerCase() === 'error') {
    const reason = answer.get('error') ?? '';
    // About a wrong hash it tells how the right one begins.
    throw new Refusal(!reason || /hash/i.test(reason) ? 'Payment failed' : reason.slice(0, 200), 502);
  }
  if (!isSigned(answer)) throw new Refusal('The payment service’s answer could not be verified.', 502);
  return answer;
}

export interface MobilePayment {
  reference: string;
  user_id: string | null;
  currency: string;
  status: string;
  problem: string | null;
  poll_url: string | null;
}

export async function findPayment(reference: string): Promise<MobilePayment | null> {
  const { data } = await adminClient()
    .from('top_ups')
    .select('reference, user_id, currency, status, problem, poll_url')
    .match({ reference, provider: 'paynow' })
    .maybeSingle()
    .throwOnError();
  return data;
}

/** Asks the gateway how a payment stands, and credits or ends it. */
export async function settlePayment({ reference, currency }: MobilePayment, pollUrl: string) {
  const answer = await askPaynow(pollUrl);
  if (answer.get('reference') !== reference) {
    throw new Refusal('The payment service’s answer could not be verified.', 502);
  }
  const status = answer.get('status')?.toLowerCase() ?? '';
  if (PAID.includes(status)) await creditTopUp('paynow', reference, Number(answer.get('amount')), currency);
  else if (UNPAID.includes(status)) await endTopUp(reference, 'cancelled');
}
