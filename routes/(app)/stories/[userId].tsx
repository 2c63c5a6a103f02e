/*
 * Plays one user's stories; the key makes another userId start over with a new viewer.
 */
import { useLocalSearchParams } from 'expo-router';
import { StoryViewerScreen } from '@/components/people/stories/player/StoryViewerScreen';

export default function StoriesRoute() {
  const { userId } = useLocalSearchParams<{ userId: string }>();
  return <StoryViewerScreen key={userId} userId={userId} />;
}
