import type { ChatStore } from './chatStore';
import type { OlderPages } from './olderPages';

/** Rows get their real heights while the first ones are drawn, so the list is aimed again and again. */
const AIMS_MS = [0, 250, 600, 1000, 1400, 1900, 2400, 2900, 3400, 3900, 4400, 4900];
const SETTLED_MS = 1400;
const NO_DIVIDER_MS = 2500;

interface UnreadAim {
  /** Brings the divider to the upper edge; false when it isn't in the list. */
  aim(): boolean;
  isVisible(): boolean;
  /** Whoever scrolls has found their own place. */
  wasDragged(): boolean;
}

/** Opens the chat where its unread messages begin. From then on, what is on screen counts as read. */
export function startAtUnread(chat: ChatStore, older: OlderPages, divider: UnreadAim): () => void {
  let stopped = false;
  let wake: ReturnType<typeof setTimeout> | undefined;
  const wait = (time: number) =>
    new Promise((resolve) => {
      wake = setTimeout(() => resolve(null), time);
    });

  async function run() {
    const { unread, messages } = chat.getState();
    const oldest = messages[0]?.created_at;
    if (unread && oldest && oldest > unread.firstAt) await older.loadUntil(unread.firstAt);
    let at = 0;
    for (const next of AIMS_MS) {
      if (next > at) await wait(next - at);
      at = next;
      if (stopped) return;
      if (divider.wasDragged() || (at >= SETTLED_MS && divider.isVisible())) break;
      if (!divider.aim() && at >= NO_DIVIDER_MS) break;
    }
    if (chat.getState().readTracking === 'pending') chat.setState({ readTracking: 'tracking' });
  }

  run();
  return () => {
    stopped = true;
    clearTimeout(wake);
  };
}
