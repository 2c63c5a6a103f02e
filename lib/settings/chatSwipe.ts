import { phoneStore, usePhoneStore } from '@/lib/user/phoneStore';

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

const DEFAULT: ChatSwipe = { left: 'archive', right: 'pin' };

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

const store = phoneStore({ key: 'zelko:chatListSwipe:v1', initial: DEFAULT, parse: parseChatSwipe });

export const useChatSwipe = (): ChatSwipe => usePhoneStore(store);
export const setChatSwipe = (change: Partial<ChatSwipe>): void => store.set({ ...store.get(), ...change });
