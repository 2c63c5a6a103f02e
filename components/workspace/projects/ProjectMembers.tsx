/*
 * Lists the members of a project and offers what the viewer's role allows: owners and admins can
 * add and remove people, only the owner can change roles, and all but the owner can leave. Changes
 * to others are written with `load` as the thing to reload, so the list follows the stored state.
 * Leaving is different: on success it closes the sheet and navigates away from the board.
 */
import { useState } from 'react';
import { Button } from '@/components/ui/Button';
import { Pill } from '@/components/ui/display/Pill';
import { SheetBody } from '@/components/ui/FormSheet';
import { useWrite } from '@/components/ui/load/useWrite';
import { PeoplePicker } from '@/components/ui/pickers/PeoplePicker';
import { Row } from '@/components/ui/Row';
import { Face } from '@/components/workspace/common/Face';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { leave } from '@/lib/navigation/leave';
import { useMyUserId } from '@/lib/user/session';
import type { UserBrief } from '@/queries/people/people';
import {
  addProjectMember,
  type ProjectMemberRow,
  type ProjectRole,
  removeProjectMember,
  setMemberRole,
} from '@/queries/workspace/projects';
import type { BoardProps } from './board';

const ROLE_WORDS = { owner: 'Owner', admin: 'Admin', member: 'Member' };

/** Who belongs to a project, and the ways in and out. */
export function ProjectMembers({
  board,
  load,
  people,
  myRole,
  onClose,
}: BoardProps & { myRole: ProjectRole; onClose: () => void }) {
  const { project, members } = board;
  // Assumes a signed-in user; the id is used both to leave and to keep one's own row from opening
  // the menu.
  const me = useMyUserId()!;
  const { write } = useWrite();
  const [isPicking, setPicking] = useState(false);
  const manages = myRole !== 'member';

  // Opens the menu for one member. The rows call it only for a manager tapping somebody else who
  // is not the owner, so it does not check this again.
  function manage({ user_id: id, role }: ProjectMemberRow) {
    // The role offered is the opposite of the current one: an admin can become a member and a
    // member an admin. Ownership cannot be given here.
    const other = role === 'admin' ? 'member' : 'admin';
    const changeRole = {
      text: other === 'admin' ? 'Make admin' : 'Make member',
      // Keyed by the member's id, as removing and adding are, so each write is tied to the person
      // it concerns.
      onPress: () =>
        write('Could not change the role', () => setMemberRole(project.id, id, other), {
          key: id,
          reload: load,
        }),
    };
    const remove = () =>
      write('Could not remove them', () => removeProjectMember(project.id, id), { key: id, reload: load });
    // An admin gets the same menu without the role change.
    showAlert(people.nameOf(id), ROLE_WORDS[role], [
      ...(myRole === 'owner' ? [changeRole] : []),
      { text: 'Remove from project', style: 'destructive', onPress: remove },
      { text: 'Cancel', style: 'cancel' },
    ]);
  }

  function add({ id }: UserBrief) {
    // The picker closes before the write starts, so a failure is reported over the member list.
    setPicking(false);
    write('Could not add them', () => addProjectMember(project.id, id), { key: id, reload: load });
  }

  async function confirmLeave() {
    if (!(await confirmDestructive('Leave this project?', 'You will no longer see its board.', 'Leave')))
      return;
    // Leaving is the removal of oneself. If it fails, the sheet stays open and the members are
    // read again.
    if (!(await write('Could not leave', () => removeProjectMember(project.id, me)))) return load.reload();
    onClose();
    leave('/projects');
  }

  // The owner has no way to leave here, so the project is not left without one.
  const buttons = (
    <>
      {manages && <Button label="Add a person" icon="person-add-outline" onPress={() => setPicking(true)} />}
      {myRole !== 'owner' && (
        <Button label="Leave project" kind="danger" icon="exit-outline" onPress={confirmLeave} />
      )}
    </>
  );
  return (
    <SheetBody title="Members" padded={false} footer={buttons} onClose={onClose}>
      {members.map((member) => (
        <Row
          key={member.user_id}
          oneLine
          leading={<Face person={people.get(member.user_id)} size={36} />}
          title={people.nameOf(member.user_id)}
          accessibilityLabel={`${people.nameOf(member.user_id)}, ${ROLE_WORDS[member.role]}`}
          accessory={
            <Pill label={ROLE_WORDS[member.role]} tone={member.role === 'member' ? 'muted' : 'accent'} />
          }
          onPress={
            manages && member.role !== 'owner' && member.user_id !== me ? () => manage(member) : undefined
          }
        />
      ))}
      <PeoplePicker
        visible={isPicking}
        title="Add to project"
        excludeIds={members.map(({ user_id }) => user_id)}
        onPick={add}
        onClose={() => setPicking(false)}
      />
    </SheetBody>
  );
}
