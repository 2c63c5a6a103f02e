import { router } from 'expo-router';
import { messageUser } from '@/queries/chat/messageUser';

export const openListing = (id: string) => router.push(`/market/${id}`);

export const openCreator = (id: string) => router.push(`/creator/${id}`);

export const openChat = (id: string, otherUserId: string, title: string) =>
  router.push({ pathname: '/(app)/chat/[id]', params: { id, title, otherUserId } });

/** Opens the chat with a person, after a first message if there is one. Answers with what went wrong. */
export async function chatWith(me: string, other: string, name: string, text?: string, messageId?: string) {
  const { id, error } = await messageUser(me, other, text, messageId);
  if (id && !error) openChat(id, other, name);
  return { error };
}
