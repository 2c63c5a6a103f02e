/*
 * Shows a chat's scheduled messages behind its lock and then the membership check. The header
 * options sit outside both, so the title is set whatever the gates show; a missing or empty title
 * gives 'Scheduled'.
 */
import { Stack, useLocalSearchParams } from 'expo-router';
import { ChatLock } from '@/components/chat/lock/ChatLock';
import { MembersOnly } from '@/components/chat/MembersOnly';
import { ScheduledMessagesScreen } from '@/components/interactive/scheduled/ScheduledMessagesScreen';

export default function ScheduledRoute() {
  const { id, title } = useLocalSearchParams<{ id: string; title?: string }>();
  return (
    <>
      <Stack.Screen options={{ title: title || 'Scheduled' }} />
      <ChatLock key={id} conversationId={id} title={title}>
        <MembersOnly>
          <ScheduledMessagesScreen conversationId={id} />
        </MembersOnly>
      </ChatLock>
    </>
  );
}
