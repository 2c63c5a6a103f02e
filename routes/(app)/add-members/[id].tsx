/*
 * Puts the screen for adding members inside MembersOnly, which decides around it.
 */
import { MembersOnly } from '@/components/chat/MembersOnly';
import { AddMembersScreen } from '@/components/groups/AddMembersScreen';

export default function AddMembersRoute() {
  return (
    <MembersOnly>
      <AddMembersScreen />
    </MembersOnly>
  );
}
