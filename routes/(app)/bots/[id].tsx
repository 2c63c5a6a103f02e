/*
 * Shows the bot of the route's id; the key drops old state when that changes.
 */
import { useLocalSearchParams } from 'expo-router';
import { BotDetail } from '@/components/assistant/bots/BotDetail';

export default function BotRoute() {
  const { id } = useLocalSearchParams<{ id: string }>();
  return <BotDetail key={id} id={id} />;
}
