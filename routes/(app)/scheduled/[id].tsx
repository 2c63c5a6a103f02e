import { Stack, useLocalSearchParams } from 'expo-router';
import { ScheduledMessagesScreen } from '@/components/interactive/scheduled/ScheduledMessagesScreen';

export default function ScheduledRoute() {
  const { id, title } = useLocalSearchParams<{ id: string; title?: string }>();
  return (
    <>
      <Stack.Screen options={{ title: title || 'Scheduled' }} />
      <ScheduledMessagesScreen key={id} conversationId={id} />
    </>
  );
}
