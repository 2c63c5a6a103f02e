import { useLocalSearchParams } from 'expo-router';
import { CreatorScreen } from '@/components/commerce/creator/CreatorScreen';

export default function CreatorRoute() {
  const { tab } = useLocalSearchParams<{ tab?: string }>();
  return <CreatorScreen firstTab={tab} />;
}
