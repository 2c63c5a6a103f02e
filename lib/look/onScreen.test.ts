/*
 * The module keeps its state between calls, so each step of this test builds on the ones before
 * it.
 */
import { expect, it, vi } from 'vitest';
import { isOnScreen, onScreenChange, setChatFocused, setVisibleMessages } from './onScreen';

it('tells only what changes, and shows nothing of a chat that lies below another screen', () => {
  const listener = vi.fn();
  onScreenChange(listener);
  setVisibleMessages(['a', 'b']);
  // These ids collapse to the same set of two, so the listener stays at one call.
  setVisibleMessages(['b', 'a', 'a']);
  expect(listener).toHaveBeenCalledTimes(1);
  expect([isOnScreen('a'), isOnScreen('c'), isOnScreen()]).toEqual([true, false, false]);
  setChatFocused(false);
  setChatFocused(false);
  expect(listener).toHaveBeenCalledTimes(2);
  expect(isOnScreen('a')).toBe(false);
  setChatFocused(true);
  setVisibleMessages(['c']);
  expect([isOnScreen('a'), isOnScreen('c')]).toEqual([false, true]);
});
