/*
 * Builds the menu for one member of a group and carries out what is picked there. `memberRights`
 * decides which entries appear; a tap on oneself skips the menu and goes straight to the tag
 * prompt. Role changes and removals go through `run`, which reads the group again afterwards,
 * while a saved tag is patched into the store directly.
 */
import type { ActionSheetAction } from '@/components/ui/ActionSheet';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { personName } from '@/lib/user/personName';
import { type GroupMember, removeMember, setMemberRole } from '@/queries/groups/members';
import { MEMBER_TAG_MAX, setMemberTag } from '@/queries/groups/memberTags';
import { closePrompt, type GroupTools } from './groupActions';
import { groupRights, memberRights } from './groupRights';
import type { GroupStore } from './groupStore';

type Member = Pick<GroupMember, 'user_id' | 'role' | 'users'>;

/**
 * Reached only with the `tag` right, so somebody who is no admin can be here just for their own
 * tag. That is why the wording for non-admins always says 'your'.
 */
function editTag(group: GroupStore, member: Member) {
  const state = group.getState();
  const { id, me } = state;
  const { isAdmin } = groupRights(state);
  const isMine = member.user_id === me;
  const tag = state.tags[member.user_id]?.tag;

  // An empty text removes the tag. On an error the prompt stays open, since `closePrompt` is not
  // reached.
  const save = async (text: string) => {
    const { error } = await setMemberTag(id, member.user_id, text);
    if (error) return showAlert(`Could not ${text ? 'set' : 'remove'} the tag`, error.message);
    // The tags are read afresh, because others may have changed while the request ran. Taking this
    // member's entry out first lets one path serve both cases: 'Chef' adds it back, '' leaves it
    // out.
    const { [member.user_id]: _former, ...others } = group.getState().tags;
    group.setState({ tags: text ? { ...others, [member.user_id]: { tag: text, admin: isAdmin } } : others });
    closePrompt(group);
  };
  group.setState({
    prompt: {
      title: isMine ? 'Your tag' : `Tag for ${personName(member.users, 'this member')}`,
      message: isAdmin
        ? `Shown next to ${isMine ? 'your' : 'their'} name in the chat. Tags from admins stand out in blue.`
        : 'Shown next to your name in the chat.',
      initialValue: tag,
      placeholder: isAdmin ? 'e.g. Moderator' : 'e.g. Designer',
      maxLength: MEMBER_TAG_MAX,
      onSubmit: save,
      clearLabel: tag && 'Remove tag',
      onClear: () => save(''),
    },
  });
}

/** What can be done about a member. */
export function openMemberActions({ group, show }: GroupTools, member: Member): void {
  const state = group.getState();
  const { id, me, chat, tags, reload } = state;
  const name = personName(member.users, 'this person');
  const rights = memberRights(state, member);
  if (member.user_id === me) {
    if (rights.tag) editTag(group, member);
    return;
  }

  // `work` is already running when it is passed in. It has to report failure through `error`; a
  // rejection would skip the reload.
  const run = async (work: Promise<{ error: { message: string } | null }>) => {
    const { error } = await work;
    if (error) showAlert('Error', error.message);
    // After a failure too: the answer may have been lost, or somebody else was quicker.
    await reload();
  };
  const isAdmin = member.role === 'admin';
  const askRemove = async () => {
    const isSure = await confirmDestructive(
      `Remove ${name}`,
      `They will no longer have access to this ${chat.type}.`,
      'Remove',
    );
    if (isSure) run(removeMember(id, member.user_id, me));
  };

  // Can stay empty, for instance when a plain member taps somebody else.
  const actions: ActionSheetAction[] = [];
  if (rights.tag) {
    const label = tags[member.user_id] ? 'Edit tag' : 'Give a tag';
    actions.push({ label, icon: 'pricetag-outline', onPress: () => editTag(group, member) });
  }
  if (rights.role) {
    actions.push({
      label: isAdmin ? 'Remove admin role' : 'Make admin',
      icon: isAdmin ? 'shield-outline' : 'shield-checkmark-outline',
      // The role is a toggle: an admin becomes 'member', anybody else 'admin'.
      onPress: () => run(setMemberRole(id, member.user_id, isAdmin ? 'member' : 'admin', me)),
    });
  }
  if (rights.remove) {
    actions.push({
      label: `Remove from ${chat.type}`,
      icon: 'person-remove-outline',
      destructive: true,
      onPress: askRemove,
    });
  }
  show({
    title: name,
    message: member.user_id === chat.created_by ? 'Group owner' : undefined,
    actions,
  });
}
