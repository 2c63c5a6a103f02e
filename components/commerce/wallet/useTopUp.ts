import { useEffect, useEffectEvent, useState } from 'react';
import { toastFailure } from '@/components/commerce/failures';
import { pollPayment } from '@/components/commerce/wallet/paymentWait';
import { useWrite } from '@/components/ui/load/useWrite';
import { openOutside } from '@/lib/navigation/links';
import { isWebLink } from '@/lib/navigation/webLinks';
import {
  checkPaynowStatus,
  checkStripeStatus,
  initiatePaynow,
  startStripeCheckout,
} from '@/queries/commerce/wallet';

export const PAYNOW_METHODS = [
  { value: 'ecocash', label: 'EcoCash', mobile: true },
  { value: 'innbucks', label: 'InnBucks', mobile: true },
  { value: 'onemoney', label: 'OneMoney', mobile: true },
  { value: 'card', label: 'Visa / Mastercard', mobile: false },
] as const;

export type PaymentMethod = (typeof PAYNOW_METHODS)[number];

interface Order {
  amount: number;
  method: PaymentMethod;
  phone: string;
  currency: string | undefined;
}

/** A payment that has begun: the page to open, what to tell the payer, and how to ask about it. */
async function start({ amount, method, phone, currency }: Order) {
  if (!method.mobile) {
    const { error, url, reference } = await startStripeCheckout({ amount, currency: currency ?? 'usd' });
    if (error || !url || !reference) throw new Error(error || 'Could not start card payment');
    const text = 'Complete the card payment in your browser, then come back.';
    return { page: url, text, ask: () => checkStripeStatus(reference) };
  }
  const { error, reference, redirectUrl, instructions } = await initiatePaynow({
    amount,
    method: method.value,
    phone,
    currency: currency ?? 'USD',
  });
  if (error || !reference) throw new Error(error || 'Could not start payment');
  const text = instructions || `Approve the payment on your phone (${method.label}).`;
  return { page: redirectUrl, text, ask: () => checkPaynowStatus(reference) };
}

// Without the page nothing is paid, and the wait says so in the end.
const openPage = (page: string) => isWebLink(page) && openOutside(page);

/** Starts a top-up and waits for its outcome. `onPaid` hears whether it was the one that is being waited for. */
export function useTopUp(onPaid: (wasWaiting: boolean) => void) {
  const { write, busy: isStarting } = useWrite();
  const [wait, setWait] = useState<Awaited<ReturnType<typeof start>> | null>(null);
  const [status, setStatus] = useState<string | null>(null);
  const tellPaid = useEffectEvent(onPaid);

  // The polls last as long as the wait, and no longer than the screen.
  useEffect(() => {
    if (!wait) return;
    const end = (text: string | null) => {
      setWait(null);
      setStatus(text);
    };
    return pollPayment(wait.ask, {
      paid(wasWaiting) {
        if (wasWaiting) end(null);
        tellPaid(wasWaiting);
      },
      failed(reason) {
        end(null);
        toastFailure(reason || 'Payment was cancelled');
      },
      timedOut: () => end('Still waiting — you can close this; your balance updates once it clears.'),
    });
  }, [wait]);

  async function pay(order: Order) {
    setStatus(null);
    const started = await write(toastFailure, () => start(order));
    if (!started) return;
    const { page, text } = started.value;
    if (page) openPage(page);
    setStatus(text);
    setWait(started.value);
  }

  function stop() {
    setWait(null);
    setStatus(null);
  }

  // A browser may refuse a window that opens so long after the tap.
  const page = wait?.page;
  return { pay, stop, status, reopenPage: page ? () => openPage(page) : null, busy: isStarting || !!wait };
}
