import type { TopUpStatus } from '@/queries/commerce/wallet';

const POLL_MS = 4000;
const MOST_POLLS = 45;

interface Outcomes {
  /** Told once, also after the wait has ended: then it must leave a newer wait alone. */
  paid(wasWaiting: boolean): void;
  failed(reason: string | undefined): void;
  timedOut(): void;
}

/** Asks how a payment stands until it is settled, for three minutes at most. Answers with the way to stop. */
export function pollPayment(ask: () => Promise<TopUpStatus>, on: Outcomes): () => void {
  let polls = 0;
  let isWaiting = true;
  let isPaid = false;

  // It doesn't wait for answers, so several may be under way, and arrive after the end.
  const timer = setInterval(async () => {
    polls++;
    const { status, error } = await ask();
    const wasWaiting = isWaiting;
    if (status === 'paid' && !isPaid) {
      isPaid = true;
      stop();
      on.paid(wasWaiting);
    } else if (wasWaiting && (status === 'cancelled' || status === 'error')) {
      stop();
      on.failed(error);
    } else if (wasWaiting && polls >= MOST_POLLS) {
      stop();
      on.timedOut();
    }
  }, POLL_MS);

  function stop() {
    isWaiting = false;
    clearInterval(timer);
  }
  return stop;
}
