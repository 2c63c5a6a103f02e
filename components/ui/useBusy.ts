import { useRef, useState } from 'react';
import { showAlert } from '@/lib/feedback/alerts';

/** Runs one request of a form at a time: further taps do nothing until it has ended. */
export function useBusy(): [boolean, (work: () => Promise<void>) => Promise<void>] {
  const [busy, setBusy] = useState(false);
  const running = useRef(false); // a second tap may come before the button is drawn as busy
  const run = async (work: () => Promise<void>) => {
    if (running.current) return;
    running.current = true;
    setBusy(true);
    try {
      await work();
    } catch (error) {
      showAlert('Error', error instanceof Error ? error.message : String(error));
    } finally {
      running.current = false;
      setBusy(false);
    }
  };
  return [busy, run];
}
