import type { ChatStore } from '@/components/chat/open/chatStore';
import { latest } from '@/lib/async/latest';
import { loadChatPins } from '@/queries/chat/pins';
import { rememberChatLook } from '@/services/chat/chatLook';

const loads = new WeakMap<ChatStore, ReturnType<typeof latest>>();

/** Reads the chat's pins again; a failure leaves those that are shown. */
export async function reloadPins(chat: ChatStore): Promise<void> {
  const { conversationId } = chat.getState();
  const requests = loads.get(chat) ?? latest();
  loads.set(chat, requests);
  const isLatest = requests.start();
  const pins = await loadChatPins(conversationId);
  if (!pins || !isLatest()) return;
  if (JSON.stringify(pins) !== JSON.stringify(chat.getState().pins)) chat.setState({ pins });
  rememberChatLook(conversationId, { pinned: pins[0] ?? null });
}
