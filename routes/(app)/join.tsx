/*
 * Renders JoinScreen without a token, unlike the route that takes one.
 */
import { JoinScreen } from '@/components/groups/invites/JoinScreen';

export default function JoinRoute() {
  return <JoinScreen />;
}
