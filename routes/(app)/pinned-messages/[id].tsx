/*
 * Wraps a chat's pinned messages in two gates, the chat's lock outside and the membership check
 * inside. The key remounts both and the list for another id.
 */
import { useLocalSearchParams } from 'expo-router';
import { ChatLock } from '@/components/chat/lock/ChatLock';
import { MembersOnly } from '@/components/chat/MembersOnly';
import { PinnedMessagesScreen } from '@/components/chat/pins/PinnedMessagesScreen';

export default function PinnedMessagesRoute() {
  const { id, title } = useLocalSearchParams<{ id: string; title?: string }>();
  return (
    <ChatLock key={id} conversationId={id} title={title}>
      <MembersOnly>
        <PinnedMessagesScreen />
      </MembersOnly>
    </ChatLock>
  );
}
