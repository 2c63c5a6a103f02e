/*
 * Tries the ways in which joining, leaving, banning and deleting could give somebody more than the
 * rules of a chat, community or organisation allow. The Supabase module is replaced by the phone
 * support module, so the app's query functions act for whoever `as` named last, while a person's
 * own `client` speaks for that person whatever `as` says. `sql` changes rows directly to set up
 * states such as a removal or an older date. The tests share one backend and its people but make
 * their own chats, so what one leaves behind must not be mistaken for another's.
 */
import { afterAll, expect, test, vi } from 'vitest';
import { createChannel, createGroup } from '@/queries/chat/conversations';
import * as settings from '@/queries/chat/convFeatures';
import * as communities from '@/queries/groups/communities';
import * as invites from '@/queries/groups/invites';
import { updateGroupName } from '@/queries/groups/members';
import { listMemberTags, setMemberTag, setSelfTagsAllowed } from '@/queries/groups/memberTags';
import * as orgs from '@/queries/groups/organizations';
import { type Person, startBackend } from '../support/backend.ts';
import { as } from '../support/phone.ts';

// Ways round the rules of groups, communities and organisations, by people who come, go and come again.

vi.mock('@/lib/backend/supabase', () => import('../support/phone.ts'));

const backend = await startBackend();
afterAll(backend.stop);
const { anna: owner, ben, stranger, sql, person } = backend;

/**
 * Leaves the owner signed in, so a test that goes on as somebody else has to call `as` after it.
 * If the creation fails, `data!` throws here and not at some later use of the id.
 */
async function group(...people: Person[]) {
  as(owner);
  const ids = people.map(({ id }) => id);
  return (await createGroup(owner.id, 'Board', ids)).data!.id;
}

async function channel() {
  as(owner);
  return (await createChannel(owner.id, 'News', '', true)).data!.id;
}

/**
 * `values` goes into the statement as text, so one call can set several columns, and string values
 * bring their own quotes, as in `member_list_visibility = 'hidden'`. The id alone is a parameter.
 */
const set = (id: string, values: string) => sql(`update conversations set ${values} where id = $1`, [id]);
/**
 * Deletes the membership alone and does not change who is signed in. What else a visit left, such
 * as its row in join_requests, is what some tests then look at.
 */
const remove = (id: string, who: Person) =>
  sql('delete from conv_members where conversation_id = $1 and user_id = $2', [id, who.id]);

/**
 * Reads the token back from the list. The first entry is the right one as long as a chat gets a
 * single link from here, which holds in the tests below. Leaves the owner signed in.
 */
async function link(id: string, usage_limit: number | null = null) {
  as(owner);
  const input = { name: null, expires_at: null, usage_limit, requires_approval: false };
  await invites.createInviteLink(id, owner.id, input);
  return (await invites.listInviteLinks(id))[0]!.token;
}

test('one person who comes and goes does not use a link up', async () => {
  const id = await group();
  const token = await link(id, 2);
  as(stranger);
  // With a limit of 2, both visits of the stranger have to count as one use and Ben's as the
  // second. If each join counted, Ben would be the third and turned away.
  for (const _twice of [1, 2]) {
    expect((await invites.joinByToken(token)).status).toBe('joined');
    await remove(id, stranger);
  }
  as(ben);
  expect((await invites.joinByToken(token)).status).toBe('joined');
  expect((await invites.previewInvite(token)).preview?.status).toBe('used_up');
});

// A request can be renewed through the procedure or by updating one's own row in join_requests,
// and both have to wipe what the earlier visit left there.
test.each([
  ['the procedure', (id: string) => stranger.client.rpc('join_public_chat', { conv: id })],
  [
    'the table',
    (id: string) =>
      stranger.client.from('join_requests').update({ status: 'pending' }).eq('conversation_id', id),
  ],
])(
  'asking anew through %s is not put down to the link and the day of an earlier visit',
  async (_way, ask) => {
    const id = await channel();
    await stranger.client.rpc('join_by_invite', { p_token: await link(id) });
    await remove(id, stranger);
    // The old date makes a kept one visible: `is_new` compares with 2021, which 2020-01-01 fails
    // and the date of a fresh request passes.
    await sql(`update join_requests set created_at = '2020-01-01' where conversation_id = $1`, [id]);
    // Approval is turned on after the first visit, so that the link let the stranger straight in
    // and the second attempt is the one that has to wait.
    await set(id, 'join_requires_approval = true');
    expect((await ask(id)).error).toBeNull();
    // The array with a single entry also shows that no second row was added beside the old one.
    expect(
      await sql(
        `select status, invite_link_id, created_at > '2021-01-01' as is_new from join_requests where conversation_id = $1`,
        [id],
      ),
    ).toEqual([{ status: 'pending', invite_link_id: null, is_new: true }]);
  },
);

test('who does not meet the conditions of joining cannot ask either', async () => {
  const id = await channel();
  // Approval has to be on as well: the refusal should come from the age of the account, which
  // thirty days puts out of reach for one made for this run, and not from a channel that takes no
  // requests.
  await set(id, 'join_requires_approval = true, min_account_age_days = 30');
  expect((await stranger.client.from('join_requests').insert({ conversation_id: id })).error).not.toBeNull();
});

test('subscribing from two devices at once fails on neither', async () => {
  const conv = await channel();
  // The calls start without waiting for each other, so they may overlap. The ones that find the
  // stranger already subscribed must answer without an error too.
  const answers = await Promise.all([1, 2, 3].map(() => stranger.client.rpc('join_public_chat', { conv })));
  expect(answers.map(({ error }) => error)).toEqual([null, null, null]);
});

test('tags do not give away a hidden member list, but stand beside what was written', async () => {
  const quiet = await person('quiet');
  const id = await group(ben, stranger, quiet);
  for (const who of [ben, stranger, quiet]) await setMemberTag(id, who.id, 'Tagged');
  // Ben writes and the quiet person does not. Once the list is hidden, the stranger still gets
  // their own tag and Ben's, which stands beside his message, but not the third.
  await ben.client.from('messages').insert({ conversation_id: id, sender_id: ben.id, content: 'Hello' });
  as(stranger);
  expect(Object.keys(await listMemberTags(id))).toHaveLength(3);
  await set(id, `member_list_visibility = 'hidden'`);
  expect(Object.keys(await listMemberTags(id)).sort()).toEqual([ben.id, stranger.id].sort());
  // Searches the whole answer as text, so the id of the quiet person is found in whatever field it
  // might turn up.
  expect(JSON.stringify(await stranger.client.rpc('chat_facts', { conv: id }).throwOnError())).not.toContain(
    quiet.id,
  );
});

test('a channel that hides its count hides it from who holds a link or searches', async () => {
  const id = await channel();
  const token = await link(id);
  await set(id, 'subscribers_visible = false');
  as(stranger);
  // A hidden count is null and not 0, which would read as an empty channel.
  expect((await invites.previewInvite(token)).preview).toMatchObject({ id, member_count: null });
  const { data } = await stranger.client.rpc('search_public_chats', { q: 'News' });
  // Other tests leave channels called News too, so the id picks out this one and the rest of the
  // result does not matter.
  expect(data).toContainEqual(expect.objectContaining({ id, member_count: null }));
  const suggested = await stranger.client.rpc('discover_for_you', { p_limit: 50 });
  expect(suggested.data).toContainEqual(expect.objectContaining({ id, members: null }));
});

test('no setting looks saved to somebody who was removed meanwhile', async () => {
  const id = await group(ben);
  await remove(id, ben);
  as(ben);
  // To Supabase an update that matches no row is no error. A removed member's write would
  // therefore look saved unless the query function reports it itself.
  const writes = [
    () => updateGroupName(id, 'Mine'),
    () => setSelfTagsAllowed(id, true),
    () => settings.updateConvFeatures(id, { restrict_saving: true }),
    () => settings.setGroupDescription(id, 'Mine'),
    () => settings.setInviteExpiration(id, new Date()),
    () => settings.setInviteSlug(id, 'mine'),
    () => settings.setMaxMembers(id, 2),
    () => settings.setAdminsOnlyPost(id, true),
    () => settings.setDisappearingTimer(id, 3600),
  ];
  // Soft checks carry on after a failure, and the source text of the function tells which write it
  // was.
  for (const write of writes) expect.soft((await write()).error, String(write)).not.toBeNull();
});

test('a community names a private group to outsiders only while one of its admins runs that group', async () => {
  const chat = await group(ben, stranger);
  // Ben attaches the chat as one of its admins, and he also owns the community. That double role
  // is what lets outsiders see the name.
  await sql(`update conv_members set role = 'admin' where conversation_id = $1 and user_id = $2`, [
    chat,
    ben.id,
  ]);
  as(ben);
  const { id } = await communities.createCommunity(ben.id, { name: 'Window' });
  await communities.attachConversationToCommunity(id, chat);
  as(await person('passer'));
  expect(await communities.listLinkedChats(id)).toHaveLength(1);
  // The chat stays attached, but nobody who runs the community is left in it, so the passer-by
  // gets an empty list. The stranger has been a member of the chat all along and still finds it.
  await remove(chat, ben);
  expect(await communities.listLinkedChats(id)).toEqual([]);
  as(stranger);
  expect(await communities.listLinkedChats(id)).toMatchObject([{ is_member: true }]);
});

test('a community and an organisation pass to an admin when their owner deletes the account', async () => {
  const founder = await person('founder');
  as(founder);
  const town = await communities.createCommunity(founder.id, { name: 'Town' });
  const club = await orgs.createOrg(founder.id, { name: 'Club', description: '' });
  const unshared = await orgs.createOrg(founder.id, { name: 'Plan', description: '' });
  // Ben is invited to both as admin but accepts the club alone. An unanswered invitation makes
  // nobody an heir, so his list below holds the club and not the plan.
  for (const { id } of [club, unshared]) await orgs.inviteToOrg(id, founder.id, [ben.id], 'admin');
  as(ben);
  await orgs.respondToOrgInvite(club.id, true);
  await sql(`insert into community_members (community_id, user_id, role) values ($1, $2, 'admin')`, [
    town.id,
    ben.id,
  ]);

  // Deleting the account is the whole trigger: no query function is called to hand anything over
  // before Ben turns up as owner.
  await sql('delete from auth.users where id = $1', [founder.id]);
  expect(await communities.getCommunity(town.id)).toMatchObject({ owner_id: ben.id });
  expect(await communities.getMyCommunityRole(town.id, ben.id)).toBe('owner');
  expect(await orgs.listMyOrgs()).toMatchObject([{ name: 'Club', owner_id: ben.id, role: 'owner' }]);
});

test.each([
  ['replaced', (id: string) => invites.generateInviteToken(id)],
  ['revoked', (id: string) => invites.revokeInviteToken(id)],
  ['gone with its group', (id: string) => sql('delete from conversations where id = $1', [id])],
])('old flyers lead nowhere when their link was %s', async (_how, end) => {
  // The second group belongs to the same owner, who tries to give it the old tokens so that flyers
  // already handed out would lead there.
  const [id, trap] = [await group(), await group()];
  const further = await link(id);
  const { token: main } = await invites.generateInviteToken(id);
  await end(id);
  await sql('delete from conv_invite_links where token = $1', [further]);
  for (const invite_token of [main!, further]) {
    // The answer to the update is left aside, because what counts is that the preview finds no
    // chat behind the token.
    await owner.client.from('conversations').update({ invite_token }).eq('id', trap);
    expect((await invites.previewInvite(invite_token)).preview).toBeNull();
  }
});

test.each(['member', 'admin'])(
  'a banned %s reads on and does nothing else, until the ban ends',
  async (role) => {
    // Both runs share the backend, so the friend is named after the role.
    const [id, friend] = [await group(ben), await person(`friend_of_${role}`)];
    await sql('update conv_members set role = $3 where conversation_id = $1 and user_id = $2', [
      id,
      ben.id,
      role,
    ]);
    // Opens these rights to members, so that a refusal comes from the ban and not from a right a
    // plain member lacks.
    await set(id, `member_tags_self = true, can_edit_info = 'all', allow_member_to_pin = true`);
    const { client } = ben;
    const said = { conversation_id: id, sender_id: ben.id };
    const { data } = await client
      .from('messages')
      .insert({ ...said, content: 'Hi' })
      .select('id')
      .single();
    const message_id = data!.id;
    // Kept as functions so that the same deeds can be tried twice, during the ban and after it.
    // The message they need is written before the ban begins.
    const deeds = {
      reacts: () => client.from('reactions').insert({ message_id, user_id: ben.id, emoji: '🔥' }),
      edits: () => client.from('messages').update({ content: 'Buy now' }).eq('id', message_id),
      pins: () => client.rpc('pin_message', { p_conversation_id: id, p_message_id: message_id }),
      tags: () => client.rpc('set_member_tag', { p_conv: id, p_user: ben.id, p_tag: 'Buy now' }),
      adds: () => client.from('conv_members').insert({ conversation_id: id, user_id: friend.id }),
      renames: () => client.from('conversations').update({ name: 'Buy now' }).eq('id', id),
      announces: () =>
        client.from('messages').insert({ ...said, is_system: true, content: 'Somebody joined the group' }),
      writesWiki: () =>
        client
          .from('wiki_pages')
          .insert({ conversation_id: id, author_id: ben.id, slug: 'buy', title: 'Buy now' }),
    };
    await sql('insert into user_bans (user_id, conversation_id) values ($1, $2)', [ben.id, id]);
    for (const [name, deed] of Object.entries(deeds)) expect.soft((await deed()).error, name).not.toBeNull();
    expect((await client.rpc('is_conv_admin', { conversation: id })).data).toBe(false);
    // Reading still works, and the text shows that the refused edit changed nothing.
    expect((await client.from('messages').select('content').eq('id', message_id)).data).toEqual([
      { content: 'Hi' },
    ]);

    // An end set to now has passed by the time the next statement runs, so the ban is over without
    // its row being deleted.
    await sql('update user_bans set expires_at = now() where conversation_id = $1', [id]);
    for (const [name, deed] of Object.entries(deeds)) expect.soft((await deed()).error, name).toBeNull();
  },
);

test('an owner who comes back is an admin again, and the log has the return', async () => {
  const id = await group(ben);
  const token = await link(id);
  // `link` left the owner signed in, so the join that follows is the owner's own return. Nobody
  // else ever joins this group, which is why the log must hold exactly one member_joined.
  await remove(id, owner);
  await invites.joinByToken(token);
  expect((await owner.client.rpc('chat_facts', { conv: id })).data).toMatchObject({ isAdmin: true });
  const { data } = await owner.client.rpc('group_audit_log', { p_conv: id });
  expect(data!.filter(({ action }) => action === 'member_joined')).toHaveLength(1);
});
