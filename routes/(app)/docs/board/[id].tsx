/*
 * Hands the board id from the address to the screen, without a key.
 */
import { useLocalSearchParams } from 'expo-router';
import { DocBoardScreen } from '@/components/workspace/whiteboards/DocBoardScreen';

export default function DocBoardRoute() {
  const { id } = useLocalSearchParams<{ id: string }>();
  return <DocBoardScreen id={id} />;
}
