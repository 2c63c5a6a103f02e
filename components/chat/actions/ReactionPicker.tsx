/*
 * Opens the full emoji picker for the message named in the chat's sheet state and toggles the
 * chosen reaction on it.
 */
import { lazy, Suspense, useRef } from 'react';
import { type ChatMessage, useChat, useChatStore } from '@/components/chat/open/chatStore';
import { toggleReaction } from './toggleReaction';

// Most chats are left without a look at all emoji.
const EmojiPicker = lazy(async () => ({
  default: (await import('@/components/message/emoji/EmojiPicker')).EmojiPicker,
}));

/** All emoji, to react to a message with. */
export function ReactionPicker() {
  const chat = useChatStore();
  const me = useChat((state) => state.me);
  const sheet = useChat((state) => state.sheet);
  const isOpen = sheet?.kind === 'emoji';
  // Keeps the last message after the sheet state is cleared, so the picker stays mounted with
  // visible false instead of vanishing at once.
  const message = useRef<ChatMessage | null>(null);
  if (isOpen) message.current = sheet.message;
  if (!message.current) return null;

  const pick = (emoji: string) => {
    const { id } = message.current!;
    // Looked up afresh, as its reactions may have changed since the sheet opened.
    const now = chat.getState().messages.find((held) => held.id === id);
    const mine = now?.reactions?.some((row) => row.emoji === emoji && row.user_id === me) ?? false;
    toggleReaction(chat, id, emoji, mine);
  };
  return (
    <Suspense fallback={null}>
      <EmojiPicker
        visible={isOpen}
        userId={me}
        onPick={pick}
        onClose={() => chat.getState().sheet === sheet && chat.setState({ sheet: null })}
      />
    </Suspense>
  );
}
