/*
 * Joins or starts the live chat of the open conversation, titled "Live chat" when the conversation
 * has no title, and shows an alert if that reports an error.
 */
import type { ChatStore } from '@/components/chat/open/chatStore';
import { showAlert } from '@/lib/feedback/alerts';
import { medium } from '@/lib/feedback/haptics';
import { joinOrStartLiveChat } from '@/services/rooms/openRoom';

export async function openGroupLiveChat(chat: ChatStore, planId?: string) {
  const { conversationId, title, isAdmin } = chat.getState();
  medium();
  const { error } = await joinOrStartLiveChat({
    conversationId,
    title: title || 'Live chat',
    isAdmin,
    planId,
  });
  if (error) showAlert('Live chat', error);
}
