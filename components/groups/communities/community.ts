import {
  type CommunityRow,
  countCommunityMembers,
  getCommunity,
  getMyCommunityRole,
  isCommunityAdmin,
} from '@/queries/groups/communities';

/** A community, and what I am in it. */
export interface Community extends CommunityRow {
  me: string;
  memberCount: number;
  isOwner: boolean;
  isAdmin: boolean;
  isMember: boolean;
}

/** All that is loaded of one community begins like this, so that it can be read again together. */
export const communityKey = (id: string, ...part: string[]) => ['community', id, ...part];

export async function readCommunity(id: string, me: string): Promise<Community | null> {
  // The role is asked for by itself: the list of members ends long before a large community does.
  const [community, role] = await Promise.all([getCommunity(id), getMyCommunityRole(id, me)]);
  if (!community) return null;
  const isOwner = community.owner_id === me;
  return {
    ...community,
    me,
    memberCount: await countCommunityMembers(id),
    isOwner,
    isAdmin: isCommunityAdmin(role, isOwner),
    isMember: isOwner || !!role,
  };
}
