/*
 * Reads the signed-in user, then runs eight group queries side by side, and puts the answers into
 * the store with one `setState`, so the screen never draws a mix of old and new parts.
 */
import { getCurrentUser } from '@/lib/user/session';
import { getConvFeatures, getGroupBasics, getGroupSettings } from '@/queries/chat/convFeatures';
import { getInviteToken } from '@/queries/groups/invites';
import { getGroupMembers, getMemberCount, getMyMembership } from '@/queries/groups/members';
import { listMemberTags } from '@/queries/groups/memberTags';
import type { GroupStore } from './groupStore';

/** Fills the screen, or brings it up to date. What it shows stays when a later read fails. */
export async function loadGroup(group: GroupStore, isLatest: () => boolean): Promise<void> {
  const { id } = group.getState();
  const { data } = await getCurrentUser();
  // Without a user the store is left untouched.
  if (!data.user) return;
  const [basics, features, settings, members, memberCount, mine, inviteToken, tags] = await Promise.all([
    getGroupBasics(id),
    getConvFeatures(id),
    getGroupSettings(id),
    getGroupMembers(id),
    getMemberCount(id),
    getMyMembership(id),
    getInviteToken(id),
    listMemberTags(id),
  ]);
  // Asked after the last await: a slower, older load must not overwrite what a newer one has
  // stored.
  if (!isLatest()) return;
  if (basics.error || members.error) {
    if (group.getState().status === 'loading') group.setState({ status: 'failed' });
    return;
  }
  if (!basics.data || !mine) return group.setState({ status: 'gone' });
  // Later spreads win, so a field found in several answers is taken from the basics.
  group.setState({
    me: data.user.id,
    status: 'loaded',
    chat: { ...features, ...settings, ...basics.data },
    members: members.data ?? [],
    memberCount,
    myRole: mine.role,
    mutedUntil: mine.muted_until,
    inviteToken,
    tags,
  });
}
