import Stripe from 'stripe';
import { caller } from '../_shared/clients.ts';
import { json, Refusal, serve } from '../_shared/serve.ts';
import { cardProvider } from '../_shared/stripe.ts';
import { beginTopUp, endTopUp, fieldsOf, readTopUp } from '../_shared/topUps.ts';

/** Makes the page on which the caller pays a top-up by card. The wallet is credited by `stripe-webhook`. */
export default serve(async (request) => {
  const { id } = await caller(request);
  const { stripe } = cardProvider();
  const topUp = readTopUp(await fieldsOf(request));
  const reference = await beginTopUp('stripe', id, topUp);
  const price = {
    currency: topUp.currency.toLowerCase(),
    unit_amount: topUp.cents,
    product_data: { name: 'Wallet top-up' },
  };
  try {
    const { url } = await stripe.checkout.sessions.create(
      {
        mode: 'payment',
        client_reference_id: reference,
        // Unlike the line above, this can't be set by whoever opens another payment link of the same account.
        metadata: { top_up: reference },
        line_items: [{ quantity: 1, price_data: price }],
        success_url: `${topUp.returnUrl}?status=success`,
        cancel_url: `${topUp.returnUrl}?status=cancel`,
      },
      { idempotencyKey: reference },
    );
    return json({ url, reference });
  } catch (error) {
    await endTopUp(reference, 'error');
    // An amount that is too small is the payer's to mend; a wrong key is none of their business.
    if (error instanceof Stripe.errors.StripeInvalidRequestError && error.code?.startsWith('amount_')) {
      throw new Refusal(error.message);
    }
    console.error('[payments] No card checkout:', (error as Error).message);
    throw new Refusal('Could not start card payment', 502);
  }
});
