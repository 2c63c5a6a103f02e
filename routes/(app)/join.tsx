import { JoinScreen } from '@/components/invites/JoinScreen';

export default function JoinRoute() {
  return <JoinScreen />;
}
