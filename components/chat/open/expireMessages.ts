/*
 * Drops messages from an open chat's store once their time is over. A sweep either removes what
 * has ended or sets one timer for the nearest end, and each change of the list sweeps anew.
 */
import { serverToLocal } from '@/lib/backend/serverClock';
import type { ChatMessage, ChatStore } from './chatStore';

/**
 * A longer delay overflows setTimeout, which then fires at once.
 */
const LONGEST_TIMER = 2_147_483_647;

/** By this phone's clock. */
const endOf = (message: ChatMessage) =>
  message.expiresAtLocal ??
  (message.expires_at ? serverToLocal(message.expires_at) : Number.POSITIVE_INFINITY);

export const isStillHere = (message: ChatMessage) => endOf(message) > Date.now();

/** Messages whose time is over leave the list, also while it is looked at. */
export function expireMessages(chat: ChatStore): () => void {
  let timer: ReturnType<typeof setTimeout>;
  const sweep = () => {
    clearTimeout(timer);
    const { messages } = chat.getState();
    const now = Date.now();
    let next = Number.POSITIVE_INFINITY;
    let isOver = false;
    for (const message of messages) {
      const end = endOf(message);
      if (end <= now) isOver = true;
      else if (end < next) next = end;
    }
    // The shorter list calls the subscriber below, so a second sweep sets the timer for what is
    // left.
    if (isOver) return chat.setState({ messages: messages.filter((message) => endOf(message) > now) });
    // With 30 days left the first wait ends after about 24.8 days, and that sweep waits for the
    // rest.
    if (next < Number.POSITIVE_INFINITY) timer = setTimeout(sweep, Math.min(next - now + 30, LONGEST_TIMER));
  };
  const stop = chat.subscribe((now, before) => now.messages !== before.messages && sweep());
  sweep();
  return () => {
    clearTimeout(timer);
    stop();
  };
}
