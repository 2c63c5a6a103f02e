/*
 * Turns a signed Stripe event into a change of one top-up: credited once its session is paid,
 * ended when it expired or a delayed payment failed. The `top_up` metadata names the top-up;
 * events without it are only acknowledged.
 */
import { json, Refusal, serve } from '../_shared/serve.ts';
import { cardProvider } from '../_shared/stripe.ts';
import { creditTopUp, endTopUp } from '../_shared/topUps.ts';

/** Where the card provider tells how a checkout ended. It tells again until it gets a 200. */
export default serve(async (request) => {
  const { stripe, webhookSecret } = cardProvider();
  // The signature covers the body as it was sent, so the raw text is checked, not parsed JSON.
  const event = await stripe.webhooks
    .constructEventAsync(await request.text(), request.headers.get('stripe-signature') ?? '', webhookSecret)
    .catch(() => {
      throw new Refusal('The signature is wrong.');
    });
  const session = event.data.object;
  if (!('object' in session) || session.object !== 'checkout.session') return json({ received: true });
  const reference = session.metadata?.top_up;
  if (!reference) return json({ received: true });

  if (session.payment_status === 'paid' && session.amount_total && session.currency) {
    // An `amount_total` of 1250 is credited as 12.5.
    await creditTopUp('stripe', reference, session.amount_total / 100, session.currency);
  } else if (event.type === 'checkout.session.expired') {
    await endTopUp(reference, 'cancelled');
  } else if (event.type === 'checkout.session.async_payment_failed') {
    await endTopUp(reference, 'error', 'Payment failed');
  }
  return json({ received: true });
});
