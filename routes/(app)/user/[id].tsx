/*
 * Shows the profile for the id in the address and remounts it when that id changes.
 */
import { useLocalSearchParams } from 'expo-router';
import { UserProfileScreen } from '@/components/people/profile/UserProfileScreen';

export default function UserProfileRoute() {
  const { id } = useLocalSearchParams<{ id: string }>();
  return <UserProfileScreen key={id} id={id} />;
}
