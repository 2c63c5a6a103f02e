/*
 * Opens the creator screen and hands it the route's optional tab as the first one.
 */
import { useLocalSearchParams } from 'expo-router';
import { CreatorScreen } from '@/components/commerce/creators/CreatorScreen';

export default function CreatorRoute() {
  const { tab } = useLocalSearchParams<{ tab?: string }>();
  return <CreatorScreen firstTab={tab} />;
}
