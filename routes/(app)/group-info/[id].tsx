/*
 * Reads the group's id and optional title from the address; only a new id remounts the screen.
 */
import { useLocalSearchParams } from 'expo-router';
import { GroupInfoScreen } from '@/components/groups/info/GroupInfoScreen';

export default function GroupInfoRoute() {
  const { id, title } = useLocalSearchParams<{ id: string; title?: string }>();
  return <GroupInfoScreen key={id} id={id} title={title} />;
}
