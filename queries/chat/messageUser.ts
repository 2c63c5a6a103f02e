import { made } from '@/lib/backend/result';
import { getOrCreateDM } from '@/queries/chat/conversations';
import { sendMessage } from '@/queries/chat/messages';

/** Plain words into a chat. A second try with the same `id` sends no second message. */
export const sendText = (chatId: string, me: string, text: string, id?: string) =>
  made(sendMessage(chatId, me, text, { id }));

/** Opens the chat with a person, with a first message if there is one. The id comes even when that was not sent. */
export async function messageUser(
  me: string,
  other: string,
  text?: string,
  /** The same for each try, so that a lost answer makes no second message. */
  messageId?: string,
): Promise<{ id: string | null; error: string | null }> {
  const { id, error } = await getOrCreateDM(other);
  if (error || !id) return { id: null, error: error?.message || 'Could not open the chat' };
  const sent = text ? await sendText(id, me, text, messageId) : null;
  return { id, error: sent?.error?.message ?? null };
}
