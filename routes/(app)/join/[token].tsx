/*
 * Passes the token in the path to the same JoinScreen that the plain join route uses.
 */
import { useLocalSearchParams } from 'expo-router';
import { JoinScreen } from '@/components/groups/invites/JoinScreen';

export default function JoinByLinkRoute() {
  const { token } = useLocalSearchParams<{ token: string }>();
  return <JoinScreen token={token} />;
}
