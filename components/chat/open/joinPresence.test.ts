/*
 * Runs the typing signal on a fake clock, which also moves Date.now().
 */
import { afterEach, expect, test, vi } from 'vitest';
import { typingSignal } from './joinPresence';

afterEach(() => vi.useRealTimers());

test('five seconds of typing are three signals, and one when it stops', () => {
  vi.useFakeTimers();
  const sent: boolean[] = [];
  const type = typingSignal((isTyping) => sent.push(isTyping));
  for (let key = 0; key < 50; key++) {
    type('a');
    vi.advanceTimersByTime(100);
  }
  // Sent at 0, 2000 and 4000 ms; the last key falls at 4900.
  expect(sent).toEqual([true, true, true]);
  vi.advanceTimersByTime(2500);
  type('');
  // The pause had already sent the false at 7400 ms, so the emptied text adds none.
  expect(sent).toEqual([true, true, true, false]);
});
