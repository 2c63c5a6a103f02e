/*
 * Lists who viewed one story; a different storyId remounts the list, so no state carries over.
 */
import { useLocalSearchParams } from 'expo-router';
import { StoryViewersScreen } from '@/components/people/stories/viewers/StoryViewersScreen';

export default function StoryViewersRoute() {
  const { storyId } = useLocalSearchParams<{ storyId: string }>();
  return <StoryViewersScreen key={storyId} storyId={storyId} />;
}
