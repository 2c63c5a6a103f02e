import { MembersOnly } from '@/components/chat/MembersOnly';
import { InviteLinksScreen } from '@/components/groups/invites/InviteLinksScreen';

export default function InviteLinksRoute() {
  return (
    <MembersOnly>
      <InviteLinksScreen />
    </MembersOnly>
  );
}
