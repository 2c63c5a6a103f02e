import { isActive } from '@/platform/appState';
import { isChatClosed } from '@/services/chat/chatExtras';
import type { ChatMessage, ChatState, ChatStore } from './chatStore';

/** One stay in a chat. Its parts change the chat through this, so that nothing lands after it has ended. */
export interface Visit {
  readonly id: string;
  readonly chat: ChatStore;
  readonly isOver: boolean;
  get(): ChatState;
  set(patch: Partial<ChatState>): void;
  setMessages(change: (messages: ChatMessage[]) => ChatMessage[]): void;
  /** Whether the chat is in front of the person right now. */
  inView(): boolean;
  /** Names what is to be stopped at the end. */
  atEnd(...stops: (() => void)[]): void;
  after(milliseconds: number, work: () => void): void;
  end(): void;
}

export function beginVisit(chat: ChatStore): Visit {
  const stops: (() => void)[] = [];
  const visit = {
    id: chat.getState().conversationId,
    chat,
    isOver: false,
    get: chat.getState,
    set(patch: Partial<ChatState>) {
      if (!visit.isOver && Object.keys(patch).length) chat.setState(patch);
    },
    setMessages(change: (messages: ChatMessage[]) => ChatMessage[]) {
      const messages = change(visit.get().messages);
      if (messages !== visit.get().messages) visit.set({ messages });
    },
    inView: (): boolean => !visit.isOver && visit.get().focused && isActive() && !isChatClosed(visit.id),
    atEnd: (...more: (() => void)[]) => void stops.push(...more),
    after(milliseconds: number, work: () => void) {
      const timer = setTimeout(() => visit.isOver || work(), milliseconds);
      stops.push(() => clearTimeout(timer));
    },
    end() {
      visit.isOver = true;
      for (const stop of stops.splice(0)) stop();
    },
  };
  return visit;
}
