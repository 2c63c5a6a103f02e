/*
 * Shows one listing; keyed by id, so state from one never carries into another.
 */
import { useLocalSearchParams } from 'expo-router';
import { ListingScreen } from '@/components/commerce/market/ListingScreen';

export default function ListingRoute() {
  const { id } = useLocalSearchParams<{ id: string }>();
  return <ListingScreen key={id} id={id} />;
}
