import { MembersOnly } from '@/components/chat/MembersOnly';
import { JoinRequestsScreen } from '@/components/groups/invites/JoinRequestsScreen';

export default function JoinRequestsRoute() {
  return (
    <MembersOnly>
      <JoinRequestsScreen />
    </MembersOnly>
  );
}
