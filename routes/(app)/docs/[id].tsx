/*
 * Shows the document of the route's id; without a key, a changed id reaches the same mounted
 * screen.
 */
import { useLocalSearchParams } from 'expo-router';
import { DocScreen } from '@/components/workspace/docs/DocScreen';

export default function DocRoute() {
  const { id } = useLocalSearchParams<{ id: string }>();
  return <DocScreen id={id} />;
}
