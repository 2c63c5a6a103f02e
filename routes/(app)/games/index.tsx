/*
 * The address holds the chosen tab: onTab writes it there, and the next render reads it back.
 */
import { router, useLocalSearchParams } from 'expo-router';
import { GamesScreen } from '@/components/games/hub/GamesScreen';

export default function GamesRoute() {
  const { tab } = useLocalSearchParams<{ tab?: string }>();
  return <GamesScreen tab={tab} onTab={(next) => router.setParams({ tab: next })} />;
}
