import { stopVoicesOf } from '@/components/message/bubbles/heardVoices';
import type { ChatState, ChatStore } from './chatStore';

const holds = ({ messages, hiddenIds }: ChatState, id: string) =>
  !hiddenIds.has(id) && messages.some((message) => message.id === id);

/** A voice ends when its message leaves the chat: deleted by anybody, cleared or expired. */
export const silenceDeleted = (chat: ChatStore): (() => void) =>
  chat.subscribe((now, before) => {
    if (now.messages === before.messages && now.hiddenIds === before.hiddenIds) return;
    stopVoicesOf((id) => holds(before, id) && !holds(now, id));
  });
