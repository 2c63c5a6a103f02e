import { createContext, type ReactNode, useContext, useRef, useState } from 'react';
import type { MessageRow } from '@/queries/chat/messages';

/** How a bubble reaches back into the chat around it. */
export interface ChatNavHandlers {
  jumpTo: (messageId: string) => void;
  searchHashtag: (tag: string) => void;
  openVideoAt: (message: Pick<MessageRow, 'media_url' | 'sender_id'>, seconds: number) => void;
  showEditHistory: (message: MessageRow) => void;
}

const ChatNavContext = createContext<ChatNavHandlers | null>(null);

/** Hands down one record for good, so that rows stay as they are when the screen makes new handlers. */
export function ChatNavProvider({ handlers, children }: { handlers: ChatNavHandlers; children: ReactNode }) {
  const newest = useRef(handlers);
  newest.current = handlers;
  const [stable] = useState<ChatNavHandlers>(() => ({
    jumpTo: (messageId) => newest.current.jumpTo(messageId),
    searchHashtag: (tag) => newest.current.searchHashtag(tag),
    openVideoAt: (message, seconds) => newest.current.openVideoAt(message, seconds),
    showEditHistory: (message) => newest.current.showEditHistory(message),
  }));
  return <ChatNavContext.Provider value={stable}>{children}</ChatNavContext.Provider>;
}

/** `null` outside a chat: names, tags and quotes are then plain text. */
export const useChatNav = (): ChatNavHandlers | null => useContext(ChatNavContext);
