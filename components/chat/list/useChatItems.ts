/*
 * Gathers the messages, outbox and filters of the open chat with its uploads, and builds the rows
 * from them again when one of these inputs changes. The previous result stays in a ref across
 * renders, so that each build can be compared with the one before.
 */
import { useMemo, useRef } from 'react';
import { type PendingUpload, useUploads } from '@/components/chat/attachments/uploads';
import { type ChatMessage, mutedHere, useChat } from '@/components/chat/open/chatStore';
import type { OutboxItem } from '@/services/chat/outbox';
import { buildChatList, type ChatListItem, keepItems } from './chatList';

export type ChatItem = ChatListItem<ChatMessage, PendingUpload, OutboxItem>;

/** The rows of the open chat, the newest last. Rows that stay the same keep their object. */
export function useChatItems(): ChatItem[] {
  const messages = useChat((chat) => chat.messages);
  const uploads = useUploads(useChat((chat) => chat.conversationId));
  const outbox = useChat((chat) => chat.outbox);
  const me = useChat((chat) => chat.me);
  const hiddenIds = useChat((chat) => chat.hiddenIds);
  const mutedSenders = useChat(mutedHere);
  const unreadSince = useChat((chat) => chat.unread?.since);
  const hasOlder = useChat((chat) => chat.hasOlder);
  const held = useRef<ChatItem[]>([]);
  return useMemo(() => {
    const list = { messages, uploads, outbox, me, hiddenIds, mutedSenders, hasOlder, unreadSince };
    // Must get the list of the last build: from it come the row objects that are kept. The first
    // build starts from an empty array and has nothing to reuse.
    held.current = keepItems(held.current, buildChatList(list));
    return held.current;
  }, [messages, uploads, outbox, me, hiddenIds, mutedSenders, hasOlder, unreadSince]);
}
