/*
 * Runs one small local server that plays both payment providers and remembers what it was asked to
 * collect. The backend finds it through stubbed environment variables, which take effect only once
 * a test gives the keys. Requests fill the two maps; tests then edit the entries, and both polls
 * and mobile notices are built from the entry as it stands at that moment. Notices are signed as
 * the real ones would be, with the option of another key.
 */
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import Stripe from 'stripe';
import { vi } from 'vitest';

const WEBHOOK_SECRET = 'whsec_stand_in';
const KEY = 'stand-in-key';

/**
 * The values are joined in the order the fields were added, without names or separators, and the
 * key is put at the end. Order therefore matters: the same fields arranged differently give
 * another hash.
 */
const hashOf = (fields: Record<string, string>, key: string) =>
  createHash('sha512')
    .update(Object.values(fields).join('') + key)
    .digest('hex')
    .toUpperCase();

const signed = (fields: Record<string, string>, key: string) =>
  String(new URLSearchParams({ ...fields, hash: hashOf(fields, key) }));

/** Both payment providers on this machine, as far as a top-up meets them. The backend is pointed at them. */
export async function startProviders(backendUrl: string) {
  /** What each was asked to collect, by our reference. */
  const checkouts = new Map<string, Record<string, string>>();
  // Each entry holds the fields as sent plus a status. Tests change the entry itself, and the next
  // poll or notice tells the new state.
  const payments = new Map<string, Record<string, string>>();
  /** Another key makes every answer a forgery. */
  const gateway = { key: KEY };

  // Looked up afresh on each call. An unknown reference gives an empty amount and status instead
  // of failing.
  const stateOf = (reference: string) => {
    const { amount = '', status = '' } = payments.get(reference) ?? {};
    return { reference, amount, paynowreference: '4711', pollurl: `${url}/poll/${reference}`, status };
  };

  // The hash is taken out of the fields, so that what remains, in the order sent, is exactly what
  // it has to cover.
  function answer(path: string, { hash, ...fields }: Record<string, string>): string {
    if (path === '/v1/checkout/sessions') {
      checkouts.set(fields['metadata[top_up]']!, fields);
      return JSON.stringify({ id: 'cs_1', object: 'checkout.session', url: `${url}/pay` });
    }
    if (path === '/interface/remotetransaction') {
      // Compared with the fixed key, not with the gateway's changeable one: a test that swaps the
      // latter spoils the answers but not the acceptance of requests.
      if (hash !== hashOf(fields, KEY)) return 'status=Error&error=Invalid+Hash.+Should+start+with+AB12';
      // One agreed number plays the customer without money; nothing is recorded for it.
      if (fields.phone === '0770000000') return 'status=Error&error=Insufficient+balance';
      payments.set(fields.reference!, { ...fields, status: 'Sent' });
      const { pollurl } = stateOf(fields.reference!);
      return signed({ status: 'Ok', instructions: 'Dial *151# & enter your PIN', pollurl }, gateway.key);
    }
    // Any other path, the checkout page among them, gets a plain text so that a browser has
    // something to show.
    return path.startsWith('/poll/') ? signed(stateOf(path.slice('/poll/'.length)), gateway.key) : 'Pay here';
  }

  // Port 0 lets the system choose a free one, so test files can run side by side. The port is
  // known only once the server listens, which is why the address is built after that.
  const server = createServer(async (request, reply) => {
    reply.end(answer(request.url ?? '', Object.fromEntries(new URLSearchParams(await text(request)))));
  }).listen(0, '127.0.0.1');
  await once(server, 'listening');
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;

  const settings = {
    STRIPE_SECRET_KEY: 'sk_test_stand_in',
    STRIPE_WEBHOOK_SECRET: WEBHOOK_SECRET,
    STRIPE_API_URL: url,
    PAYNOW_INTEGRATION_ID: '1',
    PAYNOW_INTEGRATION_KEY: KEY,
    PAYNOW_URL: url,
  };

  return {
    checkouts,
    payments,
    gateway,
    // Kept apart from the start, so that a test can first see how the app behaves without keys.
    giveKeys() {
      for (const [name, value] of Object.entries(settings)) vi.stubEnv(name, value);
    },
    /** The gateway's notice that a payment has changed. */
    reportMobile: (reference: string, key = KEY) =>
      fetch(payments.get(reference)!.resulturl!, { method: 'POST', body: signed(stateOf(reference), key) }),
    /** The card provider's notice that a checkout has ended. */
    reportCard(reference: string, session: object, { type = 'completed', secret = WEBHOOK_SECRET } = {}) {
      // The test's fields come last and may replace these. The metadata leads the backend from the
      // notice back to its own payment.
      const object = { object: 'checkout.session', metadata: { top_up: reference }, ...session };
      const payload = JSON.stringify({ object: 'event', type: `checkout.session.${type}`, data: { object } });
      // The signature covers the exact text of the payload, so the same string has to be sent as
      // the body; serializing it again could break the match.
      const headers = { 'stripe-signature': Stripe.webhooks.generateTestHeaderString({ payload, secret }) };
      return fetch(`${backendUrl}/functions/v1/stripe-webhook`, { method: 'POST', headers, body: payload });
    },
    stop() {
      vi.unstubAllEnvs();
      server.close();
    },
  };
}
