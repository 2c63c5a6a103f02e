/*
 * Edits a listing; without an id in the address, both key and prop are undefined.
 */
import { useLocalSearchParams } from 'expo-router';
import { ListingEditScreen } from '@/components/commerce/market/ListingEditScreen';

export default function ListingEditRoute() {
  const { id } = useLocalSearchParams<{ id?: string }>();
  return <ListingEditScreen key={id} id={id} />;
}
