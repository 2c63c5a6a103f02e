import { rememberChatLook } from '@/lib/chatLook';
import { supabase } from '@/lib/supabase';
import { whenIdle } from '@/lib/whenIdle';
import { loadChatPins, subscribeToPinChanges } from '@/queries/pins';
import type { ChatStore } from './chatStore';

/** Reads the chat's pins again; a failure leaves those that are shown. */
export async function reloadPins(chat: ChatStore): Promise<void> {
  const { conversationId } = chat.getState();
  const pins = await loadChatPins(conversationId);
  if (!pins) return;
  if (JSON.stringify(pins) !== JSON.stringify(chat.getState().pins)) chat.setState({ pins });
  rememberChatLook(conversationId, { pinned: pins[0] ?? null });
}

/** Keeps the pins current, from the first quiet moment on. */
export function followPins(chat: ChatStore): () => void {
  let open = true;
  const load = () => open && reloadPins(chat);
  whenIdle(load);
  const channel = subscribeToPinChanges(chat.getState().conversationId, load);
  return () => {
    open = false;
    supabase.removeChannel(channel).catch(() => {});
  };
}
