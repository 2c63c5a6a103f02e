/*
 * Shows one playlist by id; moving to another id mounts a new screen with new state.
 */
import { useLocalSearchParams } from 'expo-router';
import { PlaylistScreen } from '@/components/everyday/music/PlaylistScreen';

export default function PlaylistRoute() {
  const { id } = useLocalSearchParams<{ id: string }>();
  return <PlaylistScreen key={id} id={id} />;
}
