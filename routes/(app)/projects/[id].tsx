/*
 * Opens a project's board; a changed id updates the prop and does not force a remount.
 */
import { useLocalSearchParams } from 'expo-router';
import { ProjectBoardScreen } from '@/components/workspace/projects/ProjectBoardScreen';

export default function ProjectBoardRoute() {
  const { id } = useLocalSearchParams<{ id: string }>();
  return <ProjectBoardScreen id={id} />;
}
