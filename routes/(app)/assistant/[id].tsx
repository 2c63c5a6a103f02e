/*
 * Opens the assistant chat of the route's id, keyed so that another id mounts it anew.
 */
import { useLocalSearchParams } from 'expo-router';
import { AssistantChat } from '@/components/assistant/chats/AssistantChat';

export default function AssistantChatRoute() {
  const { id } = useLocalSearchParams<{ id: string }>();
  return <AssistantChat key={id} id={id} />;
}
