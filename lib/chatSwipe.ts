import { useEffect, useSyncExternalStore } from 'react';
import { getItem, setItem } from '@/platform/kv';

// What a swipe over a chat in the list offers: a habit of the hand that holds this phone, whoever is signed in.

export const CHAT_SWIPE_OPTIONS = [
  { value: 'archive', label: 'Archive' },
  { value: 'pin', label: 'Pin' },
  { value: 'mute', label: 'Mute' },
  { value: 'read', label: 'Mark as read or unread' },
  { value: 'delete', label: 'Delete' },
  { value: 'none', label: 'Nothing' },
] as const;

export type ChatSwipeKind = (typeof CHAT_SWIPE_OPTIONS)[number]['value'];

export interface ChatSwipe {
  /** For a swipe to the left. */
  left: ChatSwipeKind;
  right: ChatSwipeKind;
}

const KEY = 'zelko:chatListSwipe:v1';
const DEFAULT: ChatSwipe = { left: 'archive', right: 'pin' };

let current = DEFAULT;
let wasLoaded = false;
const listeners = new Set<() => void>();

const peek = () => current;
function subscribe(listener: () => void) {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

function show(next: ChatSwipe) {
  current = next;
  for (const listener of [...listeners]) listener();
}

/** Takes what is one of the choices; the rest keeps its default. */
export function parseChatSwipe(text: string | null): ChatSwipe {
  try {
    const stored = JSON.parse(text ?? '{}');
    const known = (kind: unknown): kind is ChatSwipeKind =>
      CHAT_SWIPE_OPTIONS.some(({ value }) => value === kind);
    return {
      left: known(stored.left) ? stored.left : DEFAULT.left,
      right: known(stored.right) ? stored.right : DEFAULT.right,
    };
  } catch {
    return DEFAULT;
  }
}

async function load() {
  if (wasLoaded) return;
  wasLoaded = true;
  const before = current;
  const text = await getItem(KEY).catch(() => null);
  // A choice made meanwhile is newer.
  if (text && current === before) show(parseChatSwipe(text));
}

export function useChatSwipe(): ChatSwipe {
  useEffect(() => void load(), []);
  return useSyncExternalStore(subscribe, peek, peek);
}

export function setChatSwipe(change: Partial<ChatSwipe>): void {
  show({ ...current, ...change });
  setItem(KEY, JSON.stringify(current)).catch(() => {});
}
