import type { GroupMember } from '@/queries/groups/members';
import type { GroupState } from './groupStore';

type Group = Pick<GroupState, 'me' | 'myRole' | 'chat' | 'members' | 'tags'>;
type Member = Pick<GroupMember, 'user_id' | 'role'>;

/** What I may do in a group. The backend decides the same way; this is about which controls show. */
export function groupRights({ me, myRole, chat, members }: Omit<Group, 'tags'>) {
  const isOwner = !!me && chat.created_by === me;
  const isAdmin = isOwner || myRole === 'admin';
  const ownerPresent = members.some(({ user_id }) => user_id === chat.created_by);
  return {
    isOwner,
    isAdmin,
    ownerPresent,
    /** Admins are the owner's matter; once the owner has left, every admin's. */
    setsRoles: isOwner || (isAdmin && !ownerPresent),
    listHidden: !isAdmin && chat.member_list_visibility !== 'everyone',
    countHidden: !isAdmin && chat.type === 'channel' && !chat.subscribers_visible,
    addsMembers:
      chat.type === 'group' &&
      (isAdmin ||
        (chat.can_add_members === 'all' && !chat.disable_member_invites && !chat.join_requires_approval)),
  };
}

/** What I may do with one of the members, who may be myself. */
export function memberRights(group: Group, { user_id, role }: Member) {
  const { isAdmin, setsRoles } = groupRights(group);
  if (user_id === group.me) {
    const isMine = !group.tags[user_id]?.admin;
    return { tag: isAdmin || (!!group.chat.member_tags_self && isMine), role: false, remove: false };
  }
  const isOwner = user_id === group.chat.created_by;
  return {
    tag: isAdmin,
    role: setsRoles && !isOwner,
    remove: !isOwner && (role === 'admin' ? setsRoles : isAdmin),
  };
}

/** The owner first, then the admins, then everybody in the order they came. */
export function inOrder(members: GroupMember[], owner: string | null): GroupMember[] {
  const rank = ({ user_id, role }: GroupMember) => (user_id === owner ? 0 : role === 'admin' ? 1 : 2);
  return [...members].sort((a, b) => rank(a) - rank(b) || (a.joined_at < b.joined_at ? -1 : 1));
}

/** What leaving means for me and for the others, in the words of the question. */
export function leaveQuestion(group: Omit<Group, 'tags'>) {
  const { isAdmin, isOwner } = groupRights(group);
  if (group.chat.type === 'channel') {
    return {
      title: 'Unsubscribe',
      message: 'You will no longer receive posts from this channel.',
      confirm: 'Unsubscribe',
    };
  }
  const isLastAdmin =
    isAdmin && !group.members.some(({ user_id, role }) => user_id !== group.me && role === 'admin');
  const message = isOwner
    ? 'You own this group. If you leave, the admins will manage it, including who is an admin.'
    : isLastAdmin
      ? 'You are the last admin. Promote someone else to admin first, or the group will be left without an admin.'
      : 'You will no longer receive messages from this group.';
  return { title: 'Leave group', message, confirm: isLastAdmin ? 'Leave anyway' : 'Leave' };
}

/** "12 members", "1 subscriber". */
export function countLabel(count: number, type: string | null): string {
  const one = type === 'channel' ? 'subscriber' : 'member';
  return `${count.toLocaleString()} ${one}${count === 1 ? '' : 's'}`;
}
