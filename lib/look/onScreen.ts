import { useSyncExternalStore } from 'react';

// Which messages of the open chat can be seen. Whatever moves in a bubble asks here, so that nothing plays or
// animates where nobody looks.

let visible: ReadonlySet<string> = new Set();
let focused = true;
const listeners = new Set<() => void>();

const tell = () => {
  for (const listener of [...listeners]) listener();
};

export function onScreenChange(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

/** Told by the list of messages. The same ids again, in whatever order, change nothing. */
export function setVisibleMessages(ids: readonly string[]): void {
  const next = new Set(ids);
  if (next.size === visible.size && ids.every((id) => visible.has(id))) return;
  visible = next;
  tell();
}

/** Told by the chat screen: it may be open below another screen. */
export function setChatFocused(isFocused: boolean): void {
  if (focused === isFocused) return;
  focused = isFocused;
  tell();
}

export const isOnScreen = (messageId?: string | null): boolean =>
  !!messageId && focused && visible.has(messageId);
const isFocused = () => focused;

/** Whether a message can be seen now; never true without an id. */
export function useIsOnScreen(messageId?: string | null): boolean {
  const read = () => isOnScreen(messageId);
  return useSyncExternalStore(onScreenChange, read, read);
}

export const useChatFocused = (): boolean => useSyncExternalStore(onScreenChange, isFocused, isFocused);
