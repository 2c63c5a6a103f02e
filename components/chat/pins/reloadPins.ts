import type { ChatStore } from '@/components/chat/open/chatStore';
import { loadChatPins } from '@/queries/chat/pins';
import { rememberChatLook } from '@/services/chat/chatLook';

/** Reads the chat's pins again; a failure leaves those that are shown. */
export async function reloadPins(chat: ChatStore): Promise<void> {
  const { conversationId } = chat.getState();
  const pins = await loadChatPins(conversationId);
  if (!pins) return;
  if (JSON.stringify(pins) !== JSON.stringify(chat.getState().pins)) chat.setState({ pins });
  rememberChatLook(conversationId, { pinned: pins[0] ?? null });
}
