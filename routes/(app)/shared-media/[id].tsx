/*
 * Shows a chat's shared media inside its lock and the membership check. The screen gets no id as a
 * prop; the key on the lock remounts everything beneath.
 */
import { useLocalSearchParams } from 'expo-router';
import { ChatLock } from '@/components/chat/lock/ChatLock';
import { MembersOnly } from '@/components/chat/MembersOnly';
import { SharedMediaScreen } from '@/components/chat/sharedMedia/SharedMediaScreen';

export default function SharedMediaRoute() {
  const { id, title } = useLocalSearchParams<{ id: string; title?: string }>();
  return (
    <ChatLock key={id} conversationId={id} title={title}>
      <MembersOnly>
        <SharedMediaScreen />
      </MembersOnly>
    </ChatLock>
  );
}
