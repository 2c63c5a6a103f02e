/*
 * Shows one drel by id; another id starts with fresh component state.
 */
import { useLocalSearchParams } from 'expo-router';
import { DrelScreen } from '@/components/games/DrelScreen';

export default function DrelRoute() {
  const { id } = useLocalSearchParams<{ id: string }>();
  return <DrelScreen key={id} id={id} />;
}
