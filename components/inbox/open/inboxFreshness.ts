import type { InboxRun } from './inboxRun';

const PAUSE_MS = 500;
const LATEST_MS = 2000;
const FRESH_FOR_MS = 1500;

/** Decides when the list is read anew. Nobody sees it behind another screen, so there it waits. */
export function inboxFreshness(run: InboxRun, refresh: () => void) {
  let focused = true;
  let readAt = 0;
  let changedAt = 0;
  let waitingSince = 0;
  const isFresh = () => Date.now() - readAt <= FRESH_FOR_MS;

  return {
    isFresh,

    noteRead() {
      readAt = Date.now();
    },

    /** Something changed that only a read can tell: once it is quiet, but not much later while it never is. */
    noteChange() {
      const now = Date.now();
      changedAt = now;
      if (!focused) return;
      waitingSince ||= now;
      run.after('change', Math.min(PAUSE_MS, Math.max(0, waitingSince + LATEST_MS - now)), () => {
        waitingSince = 0;
        if (readAt <= changedAt) refresh();
      });
    },

    /** Tells whether the list has just come back into view. */
    setFocused(next: boolean): boolean {
      const isBack = next && !focused;
      focused = next;
      if (isBack && (changedAt >= readAt || !isFresh())) refresh();
      return isBack;
    },
  };
}
