import { type Href, router } from 'expo-router';
import { messageUser } from '@/queries/chat/messageUser';

export const openProfile = (id: string) => router.push({ pathname: '/(app)/user/[id]', params: { id } });

export const openListing = (id: string) => router.push(`/market/${id}`);

export const openCreator = (id: string) => router.push(`/creator/${id}`);

export const openChat = (id: string, otherUserId: string, title: string) =>
  router.push({ pathname: '/(app)/chat/[id]', params: { id, title, otherUserId } });

/** Opens the chat with a person, after a first message if there is one. Answers with what went wrong. */
export async function chatWith(me: string, other: string, name: string, text?: string) {
  const { id, error } = await messageUser(me, other, text);
  if (id && !error) openChat(id, other, name);
  return { error };
}

/** Goes back. Who came by a link has nothing behind them, and gets to `otherwise`. */
export const leave = (otherwise: Href) => (router.canGoBack() ? router.back() : router.replace(otherwise));
