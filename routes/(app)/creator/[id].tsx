/*
 * Shows the creator page of the route's id, keyed so that no state outlives a change of id.
 */
import { useLocalSearchParams } from 'expo-router';
import { CreatorPageScreen } from '@/components/commerce/creators/CreatorPageScreen';

export default function CreatorPageRoute() {
  const { id } = useLocalSearchParams<{ id: string }>();
  return <CreatorPageScreen key={id} id={id} />;
}
