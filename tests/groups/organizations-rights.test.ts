/*
 * Checks what people in different places of an organisation can see and which of their changes are
 * refused. The database tests begin with a new organisation that has an owner, an admin, a member
 * and somebody who has not answered yet. `refusal` and `seenBy` both switch the signed-in person
 * before they act, so the order of calls decides who is asking. The last test needs no backend and
 * looks at how names become slugs.
 */
import { afterAll, expect, test, vi } from 'vitest';
import * as orgs from '@/queries/groups/organizations';
import { type Person, startBackend } from '../support/backend.ts';
import { as } from '../support/phone.ts';

// Organisations, tried as owner, admin, member, invited person and stranger.

vi.mock('@/lib/backend/supabase', () => import('../support/phone.ts'));

const backend = await startBackend();
afterAll(backend.stop);
const { anna: owner, ben: admin, stranger, sql, person } = backend;
const member = await person('member');
const invited = await person('invited');

/**
 * Gives undefined when the action went through, so it also serves as a plain way to do something
 * as somebody. A caller that drops the result learns nothing of a refusal.
 */
async function refusal(who: Person, act: () => Promise<{ error: { message: string } | null }>) {
  as(who);
  return (await act()).error?.message;
}

async function organization() {
  as(owner);
  const { id } = await orgs.createOrg(owner.id, { name: 'Chess Club', description: ' ' });
  await orgs.inviteToOrg(id, owner.id, [admin.id], 'admin');
  await orgs.inviteToOrg(id, owner.id, [invited.id, member.id]);
  // An invitation counts once it is answered. The invited person is left out here on purpose and
  // stays waiting, which makes three active people and four rows.
  for (const who of [admin, member]) await refusal(who, () => orgs.respondToOrgInvite(id, true));
  return id;
}

/**
 * `count` is undefined when the organisation is missing from the person's own list, which is
 * different from a count of 0.
 */
async function seenBy(who: Person, id: string) {
  as(who);
  return {
    card: !!(await orgs.getOrg(id)),
    count: (await orgs.listMyOrgs()).find((item) => item.id === id)?.memberCount,
    members: (await orgs.listOrgMembers(id)).map((row) => row.user?.username),
    activity: (await orgs.listOrgActivity(id)).length > 0,
  };
}

test('each sees as much as their place allows', async () => {
  const id = await organization();
  const members = ['anna', 'ben', 'member', 'invited'];
  expect(await seenBy(admin, id)).toEqual({ card: true, count: 3, members, activity: true });
  expect(await seenBy(member, id)).toEqual({ card: true, count: 3, members, activity: false });
  // Somebody invited finds the organisation in their list but sees no row except their own, and as
  // that one is not active the count is 0.
  expect(await seenBy(invited, id)).toEqual({ card: true, count: 0, members: ['invited'], activity: false });
  expect(await seenBy(stranger, id)).toEqual({ card: false, count: undefined, members: [], activity: false });
});

test('nobody becomes a member without an invitation and their own yes', async () => {
  const id = await organization();
  for (const who of [member, invited, stranger])
    expect(await refusal(who, () => orgs.inviteToOrg(id, who.id, [stranger.id]))).toBeDefined();
  expect(await refusal(stranger, () => orgs.respondToOrgInvite(id, true))).toMatch(/no longer waiting/);
  expect(await refusal(admin, () => orgs.inviteToOrg(id, admin.id, [stranger.id], 'owner'))).toBeDefined();
  const active = { org_id: id, user_id: stranger.id, status: 'active', invited_by: admin.id };
  // Goes past the query functions and writes an active membership straight to the table, so the
  // backend itself has to refuse it.
  expect((await admin.client.from('org_members').insert(active)).error).not.toBeNull();
  // The block comes last, because the refusals before it must have other reasons.
  await stranger.client.from('blocks').insert({ blocker_id: stranger.id, blocked_id: admin.id });
  expect(await refusal(admin, () => orgs.inviteToOrg(id, admin.id, [stranger.id]))).toMatch(/can't invite/);
});

test('the owner stays, and alone edits and deletes; a refusal never looks done', async () => {
  const id = await organization();
  // `as const` keeps each entry a pair, so that the person and the action have their own types
  // when taken apart below.
  const refused = [
    [admin, () => orgs.updateOrg(id, { name: 'Mine', description: '' })],
    [admin, () => orgs.deleteOrg(id)],
    [admin, () => orgs.removeOrgMember(id, owner.id)],
    [owner, () => orgs.removeOrgMember(id, owner.id)],
    [admin, () => orgs.setOrgMemberRole(id, owner.id, 'member')],
    [member, () => orgs.setOrgMemberRole(id, member.id, 'admin')],
    [member, () => orgs.removeOrgMember(id, invited.id)],
  ] as const;
  for (const [who, act] of refused) expect(await refusal(who, act), String(act)).toBeDefined();
  // Has to follow the refused attempts, which need the organisation to be there still.
  expect(await refusal(owner, () => orgs.deleteOrg(id))).toBeUndefined();
  expect((await seenBy(member, id)).card).toBe(false);
});

test('the backend tells what happened', async () => {
  const id = await organization();
  const leaver = await person('leaver');
  await refusal(admin, () => orgs.setOrgMemberRole(id, member.id, 'admin'));
  await refusal(invited, () => orgs.respondToOrgInvite(id, false));
  await refusal(admin, () => orgs.inviteToOrg(id, admin.id, [invited.id, leaver.id]));
  // The same call is logged by what it ends: an open invitation gives invite_cancelled, another's
  // membership removed, and one's own left. Deleting an account counts as left too.
  await refusal(admin, () => orgs.removeOrgMember(id, invited.id));
  await refusal(leaver, () => orgs.respondToOrgInvite(id, true));
  await refusal(admin, () => orgs.removeOrgMember(id, member.id));
  await sql('delete from auth.users where id = $1', [leaver.id]);
  await refusal(admin, () => orgs.removeOrgMember(id, admin.id));
  as(owner);
  // The log comes newest first and is turned round to be read as a story. The second line begins
  // with the admin inviting two people in one call, which makes two entries.
  expect((await orgs.listOrgActivity(id)).map((entry) => entry.action).reverse()).toEqual([
    ...['created', 'invited', 'invited', 'invited', 'joined', 'joined', 'role_changed', 'declined'],
    ...['invited', 'invited', 'invite_cancelled', 'joined', 'removed', 'left', 'left'],
  ]);
});

// An accent leaves a hyphen within the word but none at its end, and a name without Latin letters
// falls back to org. Six more characters follow in each case.
test.each([
  ['Chess Club', /^chess-club-[a-z0-9]{6}$/],
  ['résumé', /^re-sume-[a-z0-9]{6}$/],
  ['Шахматы!', /^org-[a-z0-9]{6}$/],
])('the slug of %s', (name, slug) => expect(orgs.slugify(name)).toMatch(slug));
