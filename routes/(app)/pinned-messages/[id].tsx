import { useLocalSearchParams } from 'expo-router';
import { ChatLock } from '@/components/chat/lock/ChatLock';
import { PinnedMessagesScreen } from '@/components/chat/pins/PinnedMessagesScreen';

export default function PinnedMessagesRoute() {
  const { id, title } = useLocalSearchParams<{ id: string; title?: string }>();
  return (
    <ChatLock key={id} conversationId={id} title={title}>
      <PinnedMessagesScreen />
    </ChatLock>
  );
}
