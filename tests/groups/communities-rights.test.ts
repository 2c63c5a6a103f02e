import { afterAll, describe, expect, test, vi } from 'vitest';
import { createChannel, createGroup } from '@/queries/chat/conversations';
import * as communities from '@/queries/groups/communities';
import * as proposals from '@/queries/groups/proposals';
import { type Person, startBackend } from '../support/backend.ts';
import { as } from '../support/phone.ts';

// Communities and their votes, tried as owner, admin, member and stranger.

vi.mock('@/lib/backend/supabase', () => import('../support/phone.ts'));

const backend = await startBackend();
afterAll(backend.stop);
const { anna: owner, ben: admin, stranger, sql, person } = backend;
const member = await person('member');

function by<T>(who: Person, act: () => T): T {
  as(who);
  return act();
}

async function community(is_public = true) {
  const { id } = await by(owner, () => communities.createCommunity(owner.id, { name: ' Town ', is_public }));
  await sql(
    `insert into community_members (community_id, user_id, role) values ($1, $2, 'admin'), ($1, $3, 'member')`,
    [id, admin.id, member.id],
  );
  return id;
}

const roles = async (id: string) =>
  (await by(owner, () => communities.listMembersWithProfiles(id))).map((row) => row.role);

async function proposal(closesAt?: Date) {
  const home = await community();
  const asked = { title: 'Where?', options: [' Park ', '', 'Hall'], closesAt };
  const { id } = await by(member, () => proposals.createProposal(home, member.id, asked));
  return { home, id };
}

const vote = async (who: Person, id: string, option: number) =>
  (await by(who, () => proposals.castVote(id, who.id, option))).error?.message;

describe('a community', () => {
  test('that is private is closed to strangers, with all that hangs on it', async () => {
    const id = await community(false);
    const { data: chat } = await createGroup(owner.id, 'Board', []);
    await communities.attachConversationToCommunity(id, chat!.id);
    as(stranger);
    expect(await communities.getCommunity(id)).toBeNull();
    expect(await communities.listMembersWithProfiles(id)).toEqual([]);
    expect(await communities.listLinkedChats(id)).toEqual([]);
    expect((await communities.joinCommunity(id, stranger.id)).error).not.toBeNull();
    as(member);
    expect(await communities.listMyCommunities(member.id)).toMatchObject([{ id, name: 'Town' }]);
    expect(await communities.countCommunityMembers(id)).toBe(3);
  });

  test('is joined as a plain member, and joining again takes no role away', async () => {
    const id = await community();
    const row = { community_id: id, user_id: stranger.id, role: 'admin' };
    expect((await stranger.client.from('community_members').insert(row)).error).not.toBeNull();
    for (const who of [stranger, admin])
      expect((await by(who, () => communities.joinCommunity(id, who.id))).error).toBeNull();
    expect(await roles(id)).toEqual(['owner', 'admin', 'member', 'member']);
    const marked = await owner.client.from('communities').update({ is_verified: true }).eq('id', id);
    expect(marked.error).not.toBeNull();
  });

  test('gets its roles from the owner, whom nobody removes', async () => {
    const id = await community();
    const promote = (who: Person) =>
      by(who, () => communities.setCommunityMemberRole(id, member.id, 'admin'));
    const remove = (who: Person, whom: Person) =>
      by(who, () => communities.removeCommunityMember(id, whom.id));
    for (const who of [admin, member, stranger])
      expect((await promote(who)).error?.message).toBe('Only the owner can change roles.');
    for (const who of [owner, admin]) expect((await remove(who, owner)).error).not.toBeNull();
    expect((await promote(owner)).error).toBeNull();
    expect((await remove(admin, member)).error?.message).toBe('You can’t remove this person.');
    expect((await remove(owner, member)).error).toBeNull();
    expect(await roles(id)).toEqual(['owner', 'admin']);
  });

  test('links only what its admins run, and names it to outsiders', async () => {
    const id = await community();
    const { data: news } = await createChannel(owner.id, 'News', '', true);
    const link = (who: Person) => by(who, () => communities.attachConversationToCommunity(id, news!.id));
    for (const who of [admin, stranger]) expect((await link(who)).error).not.toBeNull();
    expect(await by(owner, () => communities.listLinkableChats(owner.id))).toContainEqual(
      expect.objectContaining({ id: news!.id }),
    );
    for (const _twice of [1, 2]) expect((await link(owner)).error).toBeNull();
    expect(await by(stranger, () => communities.listLinkedChats(id))).toMatchObject([
      { name: 'News', member_count: 1, is_member: false, joinable: true },
    ]);
    await owner.client.from('conversations').update({ subscribers_visible: false }).eq('id', news!.id);
    expect(await communities.listLinkedChats(id)).toMatchObject([{ member_count: null }]);
    const unlink = (who: Person) => by(who, () => communities.detachConversationFromCommunity(id, news!.id));
    expect((await unlink(member)).error).not.toBeNull();
    expect((await unlink(admin)).error).toBeNull();
  });

  test('has announcements by admins for members', async () => {
    const id = await community();
    const post = (who: Person) => by(who, () => communities.postAnnouncement(id, who.id, 'Fair', ' '));
    expect((await post(member)).error).not.toBeNull();
    expect((await post(admin)).error).toBeNull();
    expect(await by(stranger, () => communities.listAnnouncements(id))).toEqual([]);
    expect(await by(member, () => communities.listAnnouncements(id))).toMatchObject([{ body_md: null }]);
  });
});

describe('a proposal', () => {
  test('takes one vote of each member, also from two devices at once', async () => {
    const { id } = await proposal();
    const answers = await Promise.all([vote(member, id, 0), vote(member, id, 0)]);
    expect(answers.sort()).toEqual(['You’ve already voted on this.', undefined]);
    expect(await vote(stranger, id, 0)).toBeDefined();
    expect(await vote(admin, id, 2)).toBe('This is not one of the options.');
    await member.client.from('governance_votes').update({ option_index: 1 }).eq('proposal_id', id);
    await member.client.from('governance_votes').delete().eq('proposal_id', id);
    expect(await by(member, () => proposals.getProposal(id))).toMatchObject({
      options: ['Park', 'Hall'],
      counts: [1, 0],
      myVote: 0,
    });
    expect(await by(stranger, () => proposals.getProposal(id))).toBeNull();
  });

  test('takes no vote after its deadline, or once an admin has closed it', async () => {
    const late = await proposal(new Date(Date.now() - 1000));
    expect(await vote(member, late.id, 0)).toBe('Voting has ended.');
    const { id } = await proposal();
    expect((await by(member, () => proposals.closeProposal(id))).error).not.toBeNull();
    expect((await by(admin, () => proposals.closeProposal(id))).error).toBeNull();
    expect(await vote(member, id, 0)).toBe('Voting has ended.');
  });

  test('is counted right beyond a thousand votes', async () => {
    const { home, id } = await proposal();
    await sql(
      `insert into auth.users (id, email) select gen_random_uuid(), 'voter' || n || '@example.com' from generate_series(1, 1100) n`,
    );
    await sql(
      `insert into governance_votes (proposal_id, user_id, option_index) select $1, id, 1 from auth.users where email like 'voter%'`,
      [id],
    );
    expect(await proposals.listCommunityProposals(home)).toMatchObject([{ counts: [0, 1100], myVote: null }]);
  });

  test('and its comments are deleted by who wrote them or an admin; anybody else hears no', async () => {
    const { id } = await proposal();
    expect((await by(stranger, () => proposals.addComment(id, stranger.id, 'Hi'))).error).not.toBeNull();
    await by(owner, () => proposals.addComment(id, owner.id, ' Park! '));
    const [comment] = await by(member, () => proposals.listComments(id));
    expect(comment).toMatchObject({ body: 'Park!', users: { username: 'anna' } });
    expect((await proposals.deleteComment(comment!.id)).error).not.toBeNull();
    expect((await by(admin, () => proposals.deleteComment(comment!.id))).error).toBeNull();
    expect((await by(stranger, () => proposals.deleteProposal(id))).error).not.toBeNull();
    expect((await by(member, () => proposals.deleteProposal(id))).error).toBeNull();
  });
});
