import { findPayment, isSigned, settlePayment } from '../_shared/paynow.ts';
import { json, Refusal, serve } from '../_shared/serve.ts';

/** Where the gateway tells that a payment has changed, whether or not the payer still has the app open. */
export default serve(async (request) => {
  const notice = new URLSearchParams(await request.text());
  if (!isSigned(notice)) throw new Refusal('The hash is wrong.');
  const payment = await findPayment(notice.get('reference') ?? '');
  const pollUrl = payment?.poll_url ?? notice.get('pollurl');
  // The hash covers the values run together, not where each ends: so the amount is asked for, not read here.
  if (payment && pollUrl && payment.status !== 'paid') await settlePayment(payment, pollUrl);
  return json({ received: true });
});
