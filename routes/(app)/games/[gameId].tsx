/*
 * Shows one game; the key remounts the screen when another gameId comes in.
 */
import { useLocalSearchParams } from 'expo-router';
import { GameScreen } from '@/components/games/GameScreen';

export default function GameRoute() {
  const { gameId } = useLocalSearchParams<{ gameId: string }>();
  return <GameScreen key={gameId} id={gameId} />;
}
