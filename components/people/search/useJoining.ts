import { router } from 'expo-router';
import { useState } from 'react';
import { useWrite } from '@/components/ui/load/useWrite';
import { showAlert } from '@/lib/feedback/alerts';
import { success } from '@/lib/feedback/haptics';
import { joinPublicChat, type PublicChatHit } from '@/queries/chat/search';

type PublicChat = Pick<PublicChatHit, 'id' | 'name' | 'type'>;

export const nameOfChat = ({ name, type }: PublicChat) => name || (type === 'group' ? 'Group' : 'Channel');

export const openChat = (chat: PublicChat) =>
  router.push({
    pathname: '/(app)/chat/[id]',
    params: { id: chat.id, title: nameOfChat(chat), convType: chat.type },
  });

/** Joins one chat at a time and opens it, and remembers where I could only ask to. */
export function useJoining() {
  const { write, busy } = useWrite();
  const [requested, setRequested] = useState<string[]>([]);
  const [joining, setJoining] = useState<string | null>(null);

  async function join(chat: PublicChat) {
    if (busy) return;
    setJoining(chat.id);
    const joined = await write(`Could not join the ${chat.type}`, () => joinPublicChat(chat.id));
    setJoining(null);
    if (!joined) return;
    if (joined.value.result === 'requested') {
      setRequested((ids) => [...ids, chat.id]);
      return showAlert('Request sent', 'An admin of the group will look at your request.');
    }
    success();
    // The list that led here is read again on the way back.
    openChat(chat);
  }

  return { join, joining, requested };
}
