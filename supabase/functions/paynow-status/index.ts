import { caller } from '../_shared/clients.ts';
import { findPayment, settlePayment } from '../_shared/paynow.ts';
import { json, Refusal, serve } from '../_shared/serve.ts';
import { fieldsOf } from '../_shared/topUps.ts';

/** How the caller's mobile-money payment stands. "paid" is only said once the money is in the wallet. */
export default serve(async (request) => {
  const { id } = await caller(request);
  const reference = String((await fieldsOf(request)).reference);
  let payment = await findPayment(reference);
  if (payment?.user_id !== id) throw new Refusal('There is no such payment.', 404);
  if (payment.status === 'pending' && payment.poll_url) {
    await settlePayment(payment, payment.poll_url);
    payment = (await findPayment(reference)) ?? payment;
  }
  return json({ status: payment.status, error: payment.problem ?? undefined });
});
