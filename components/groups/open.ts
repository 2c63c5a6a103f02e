import { router } from 'expo-router';
import { inboxChanged } from '@/lib/chat/chatEvents';
import { showAlert } from '@/lib/feedback/alerts';
import { light } from '@/lib/feedback/haptics';
import { joinPublicChat } from '@/queries/chat/search';

interface Chat {
  id: string;
  name: string;
  type: string;
}

export const openChat = ({ id, name, type }: Chat) =>
  router.push({ pathname: '/chat/[id]', params: { id, title: name, convType: type } });

/** Joins a public group or channel and opens it, or asks its admins where they have to agree. Throws a refusal. */
export async function joinAndOpen(chat: Chat): Promise<void> {
  const { result, error } = await joinPublicChat(chat.id);
  if (error) throw new Error(error);
  if (result === 'requested')
    return showAlert('Request sent', `An admin of the ${chat.type} will look at your request.`);
  light();
  inboxChanged();
  openChat(chat);
}
