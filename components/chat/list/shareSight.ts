import type { ChatState, ChatStore } from '@/components/chat/open/chatStore';
import { getOpenChat } from '@/lib/chat/chatEvents';
import { setChatFocused, setVisibleMessages } from '@/lib/look/onScreen';

/** Lets videos and moving texts know whether their message can be seen. Gives a function that ends it. */
export function shareSight(chat: ChatStore): () => void {
  const tell = ({ conversationId, focused, visibleIds }: ChatState) => {
    if (focused) setVisibleMessages(visibleIds);
    // The next chat may have come to the front before this one learns that it left it.
    const front = getOpenChat();
    if (focused || !front || front === conversationId) setChatFocused(focused);
  };
  tell(chat.getState());
  return chat.subscribe((now, before) => {
    if (now.focused !== before.focused || (now.focused && now.visibleIds !== before.visibleIds)) tell(now);
  });
}
