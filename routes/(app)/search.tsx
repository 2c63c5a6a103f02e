/*
 * Starts a search from q; a new q remounts the screen with that initial value.
 */
import { useLocalSearchParams } from 'expo-router';
import { SearchScreen } from '@/components/people/search/SearchScreen';

export default function SearchRoute() {
  const { q } = useLocalSearchParams<{ q?: string }>();
  return <SearchScreen key={q} initial={q} />;
}
