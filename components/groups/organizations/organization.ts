/*
 * Reads an organisation with its members and activity, then looks up the people named in that
 * activity, so that each entry gets a finished sentence and my own standing is worked out.
 */
import { getOrg, listOrgActivity, listOrgMembers } from '@/queries/groups/organizations';
import { getUsersByIds } from '@/queries/people/people';
import { activitySentence } from './activitySentence';

const USER_ID = /^[0-9a-f-]{36}$/i;

export type Organization = NonNullable<Awaited<ReturnType<typeof readOrganization>>>;

/** An organisation with as much as I may see of it, and what I am in it. */
export async function readOrganization(id: string, me: string) {
  const [org, members, entries] = await Promise.all([getOrg(id), listOrgMembers(id), listOrgActivity(id)]);
  if (!org) return null;
  const named = entries.flatMap(({ actor_id, target }) => [actor_id ?? '', target ?? '']);
  // Missing ids became '' above and fail the test, as does anything that isn't 36 hex digits and
  // hyphens.
  const people = await getUsersByIds(named.filter((one) => USER_ID.test(one)));
  const mine = members.find((member) => member.user_id === me);
  // An invitation is not yet membership: someone invited as admin gets invitedAs 'admin' but
  // canManage false.
  const isActive = mine?.status === 'active';
  return {
    ...org,
    me,
    members,
    invitedAs: mine?.status === 'invited' ? mine.role : null,
    isOwner: org.owner_id === me,
    isActive,
    canManage: isActive && mine.role !== 'member',
    activity: entries.map((entry) => ({ ...entry, sentence: activitySentence(entry, me, people) })),
  };
}
