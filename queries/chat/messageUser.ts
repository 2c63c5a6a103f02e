import { getOrCreateDM } from '@/queries/chat/conversations';
import { sendMessage } from '@/queries/chat/messages';

/** Opens the chat with a person, with a first message if there is one. The id comes even when that was not sent. */
export async function messageUser(
  me: string,
  other: string,
  text?: string,
): Promise<{ id: string | null; error: string | null }> {
  const { id, error } = await getOrCreateDM(other);
  if (error || !id) return { id: null, error: error?.message || 'Could not open the chat' };
  const sent = text ? await sendMessage(id, me, text) : null;
  return { id, error: sent?.error?.message ?? null };
}
