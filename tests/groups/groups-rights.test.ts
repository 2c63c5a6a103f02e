import { afterAll, describe, expect, test } from 'vitest';
import { type Person, startBackend } from '../support/backend.ts';

// Groups and channels, tried as owner, admin, member and stranger.

const backend = await startBackend();
afterAll(backend.stop);
const { anna: owner, ben: admin, stranger, sql, person } = backend;
const member = await person('member');
const friend = await person('friend');

/** A group with its owner, an admin and a member. */
async function group(settings: object = {}, type = 'group'): Promise<string> {
  const made = await owner.client
    .from('conversations')
    .insert({ type, name: 'Book club' })
    .select('id')
    .single();
  if (!made.data) throw made.error;
  const { id } = made.data;
  const people = [owner, admin, member].map((who) => ({
    conversation_id: id,
    user_id: who.id,
    role: who === owner ? 'admin' : 'member',
  }));
  // A channel's people come one by one: its admins add them.
  const { error } = await owner.client.from('conv_members').insert(people);
  if (error) throw error;
  await setRole(owner, id, admin, 'admin');
  if (Object.keys(settings).length) await change(owner, id, settings);
  return id;
}

const change = ({ client }: Person, id: string, settings: object) =>
  client.from('conversations').update(settings).eq('id', id).select('id');
const add = ({ client }: Person, id: string, ...people: Person[]) =>
  client
    .from('conv_members')
    .insert(people.map((who) => ({ conversation_id: id, user_id: who.id, role: 'member' })))
    .select('user_id');
const remove = ({ client }: Person, id: string, who: Person) =>
  client.from('conv_members').delete({ count: 'exact' }).eq('conversation_id', id).eq('user_id', who.id);
const setRole = ({ client }: Person, id: string, who: Person, role: string) =>
  client
    .from('conv_members')
    .update({ role })
    .eq('conversation_id', id)
    .eq('user_id', who.id)
    .select('user_id');
const post = ({ client, id: sender_id }: Person, id: string, content = 'hi', more: object = {}) =>
  client.from('messages').insert({ conversation_id: id, sender_id, content, ...more });

const roles = async (id: string) =>
  Object.fromEntries(
    (
      await sql<{ username: string; role: string }>(
        'select username, role from conv_members join users on id = user_id where conversation_id = $1 order by username',
        [id],
      )
    ).map((row) => [row.username, row.role]),
  );

describe('roles', () => {
  test('nobody raises themselves, and only the owner makes admins', async () => {
    const id = await group();
    expect((await setRole(member, id, member, 'admin')).data).toEqual([]);
    expect((await setRole(admin, id, member, 'admin')).data).toEqual([]);
    expect((await setRole(admin, id, owner, 'member')).data).toEqual([]);
    expect((await setRole(stranger, id, member, 'admin')).data).toEqual([]);
    expect(await roles(id)).toEqual({ anna: 'admin', ben: 'admin', member: 'member' });
    expect((await setRole(owner, id, member, 'admin')).data).toHaveLength(1);
    expect(await roles(id)).toMatchObject({ member: 'admin' });
  });

  test('nobody comes in as an admin', async () => {
    const id = await group();
    const { error } = await admin.client
      .from('conv_members')
      .insert({ conversation_id: id, user_id: friend.id, role: 'admin' });
    expect(error).toBeTruthy();
    expect(await roles(id)).not.toHaveProperty('friend');
  });

  test('admins remove members, the owner admins, nobody the owner', async () => {
    const id = await group();
    for (const [by, who] of [
      [member, admin],
      [admin, owner],
      [member, owner],
      [stranger, member],
    ] as const)
      expect((await remove(by, id, who)).count ?? 0).toBe(0);
    expect((await remove(admin, id, member)).count).toBe(1);
    expect((await remove(owner, id, admin)).count).toBe(1);
  });

  test('when the owner has left, any admin looks after admins', async () => {
    const id = await group();
    expect((await remove(owner, id, owner)).count).toBe(1);
    expect((await setRole(admin, id, member, 'admin')).data).toHaveLength(1);
    expect((await setRole(member, id, admin, 'member')).data).toHaveLength(1);
    expect((await owner.client.from('messages').select('id').eq('conversation_id', id)).data).toEqual([]);
  });
});

describe('coming in', () => {
  test('people who do not let themselves be added are left out, the others come in', async () => {
    const id = await group();
    const shy = await person('shy');
    const wary = await person('wary');
    await shy.client.from('users').update({ who_can_add_to_groups: 'nobody' }).eq('id', shy.id);
    await wary.client.from('blocks').insert({ blocker_id: wary.id, blocked_id: owner.id });
    const { data, error } = await add(owner, id, shy, friend, wary);
    expect(error).toBeNull();
    expect(data).toEqual([{ user_id: friend.id }]);
  });

  const adders: [string, object, boolean][] = [
    ['anybody', {}, true],
    ['admins only', { can_add_members: 'admins' }, false],
    ['no invitations by members', { disable_member_invites: true }, false],
    ['approval', { join_requires_approval: true }, false],
    ['a hidden member list', { member_list_visibility: 'hidden' }, true],
  ];
  test.each(adders)('with %s, a member adding somebody works = %s', async (_, settings, allowed) => {
    const id = await group(settings);
    expect(!(await add(member, id, friend)).error).toBe(allowed);
    expect('friend' in (await roles(id))).toBe(allowed);
    expect((await add(admin, id, stranger)).error).toBeNull();
  });

  test('a stranger needs an invitation unless the group is public', async () => {
    const id = await group();
    const join = () => stranger.client.rpc('join_public_chat', { conv: id });
    expect((await join()).error).toBeTruthy();
    expect((await add(stranger, id, stranger)).error).toBeTruthy();
    await change(owner, id, { is_public: true });
    expect((await join()).data).toBe('joined');
    expect((await join()).data).toBe('member');
  });

  const closed: [string, object, RegExp][] = [
    ['full', { max_members: 3 }, /full/],
    ['for older accounts', { min_account_age_days: 7 }, /too new/],
    ['for verified numbers', { require_phone_verified: true }, /phone number/],
  ];
  test.each(closed)('a public group that is %s says so', async (_, settings, reason) => {
    const id = await group({ is_public: true, ...settings });
    const { error } = await stranger.client.rpc('join_public_chat', { conv: id });
    expect(error?.message).toMatch(reason);
    expect((await add(stranger, id, stranger)).error?.message).toMatch(reason);
  });

  test('the last place goes to one', async () => {
    const id = await group({ is_public: true, max_members: 4 });
    const tries = await Promise.all(
      [stranger, friend].map(({ client }) => client.rpc('join_public_chat', { conv: id })),
    );
    expect(tries.filter(({ data }) => data === 'joined')).toHaveLength(1);
  });

  test('the banned stay out, even when an admin adds them', async () => {
    const id = await group({ is_public: true });
    await sql('insert into user_bans (user_id, conversation_id) values ($1, $2)', [stranger.id, id]);
    expect((await stranger.client.rpc('join_public_chat', { conv: id })).error?.message).toMatch(/banned/);
    expect((await add(owner, id, stranger)).data).toEqual([]);
  });

  test('with approval an admin decides, and nobody else', async () => {
    const id = await group({ is_public: true, join_requires_approval: true });
    expect((await stranger.client.rpc('join_public_chat', { conv: id })).data).toBe('requested');
    expect((await add(stranger, id, stranger)).error?.message).toMatch(/let you in/);
    const decide = ({ client }: Person) =>
      client.from('join_requests').update({ status: 'approved' }).eq('conversation_id', id).select('status');
    expect((await decide(member)).data).toEqual([]);
    expect((await decide(stranger)).error).toBeTruthy();
    expect(await roles(id)).not.toHaveProperty('stranger');
    expect((await decide(admin)).data).toHaveLength(1);
    expect(await roles(id)).toMatchObject({ stranger: 'member' });

    // Having asked once is no leave to be fetched back later.
    await remove(stranger, id, stranger);
    await stranger.client.from('users').update({ who_can_add_to_groups: 'nobody' }).eq('id', stranger.id);
    expect((await add(admin, id, stranger)).data).toEqual([]);
    await stranger.client.from('users').update({ who_can_add_to_groups: 'everyone' }).eq('id', stranger.id);
  });
});

describe('posting', () => {
  const posters: [string, string, object, { admin: boolean; member: boolean }][] = [
    ['a group', 'group', {}, { admin: true, member: true }],
    ['a group for its admins', 'group', { admins_only_post: true }, { admin: true, member: false }],
    ['announcements', 'group', { announce_only: true }, { admin: true, member: false }],
    ['a channel', 'channel', {}, { admin: true, member: false }],
  ];
  test.each(posters)('in %s', async (_, type, settings, may) => {
    const id = await group(settings, type);
    expect(!(await post(admin, id)).error).toBe(may.admin);
    expect(!(await post(member, id)).error).toBe(may.member);
    expect((await post(stranger, id)).error).toBeTruthy();
  });

  test('slow mode holds members back, not admins', async () => {
    const id = await group({ slow_mode_seconds: 60 });
    for (const who of [member, admin, admin]) expect((await post(who, id)).error).toBeNull();
    expect((await post(member, id)).error?.message).toMatch(/Slow mode/);
  });

  test('who leaves says so in the words of the app, and can say nothing else in its name', async () => {
    const id = await group({ announce_only: true });
    const asApp = (subtype: string | null, content: string) =>
      post(member, id, content, { is_system: true, subtype });
    expect((await asApp('role', 'member is now an admin')).error).toBeTruthy();
    expect((await asApp(null, 'The group is closed')).error).toBeTruthy();
    expect((await asApp('leave', 'anna left the group')).error).toBeTruthy();
    await member.client
      .from('users')
      .update({ display_name: `${'m'.repeat(30)} has moved to` })
      .eq('id', member.id);
    await member.client.from('conv_members').delete().match({ conversation_id: id, user_id: member.id });
    await member.client.from('users').update({ display_name: 'member' }).eq('id', member.id);
    const { data } = await owner.client.from('messages').select('content').eq('conversation_id', id);
    expect(data).toEqual([{ content: `${'m'.repeat(30)} left the group` }]);
  });

  test('admins delete what members wrote, but nothing of the owner', async () => {
    const id = await group();
    for (const who of [owner, admin, member]) await post(who, id, who.username);
    const wipe = async ({ client }: Person) =>
      (await client.from('messages').delete().eq('conversation_id', id).select('content')).data?.map(
        (row) => row.content,
      );
    expect(await wipe(member)).toEqual(['member']);
    await post(member, id, 'again');
    expect((await wipe(admin))?.sort()).toEqual(['again', 'ben']);
    expect(await wipe(owner)).toEqual(['anna']);
  });

  test('a mention is marked for whom it names', async () => {
    const id = await group();
    const mentioned = async (who: Person) =>
      (await who.client.from('my_conv_members').select('last_mention_at').eq('conversation_id', id).single())
        .data?.last_mention_at;
    await post(owner, id, 'Ask @Member, or mail to x@ben');
    expect([!!(await mentioned(member)), !!(await mentioned(admin))]).toEqual([true, false]);
    await post(owner, id, '@all dinner!');
    expect(!!(await mentioned(admin))).toBe(true);
  });
});

describe('settings and pins', () => {
  test('a group is closed until an admin makes it public, by either name of the switch', async () => {
    const id = await group();
    const look = async () =>
      (await owner.client.from('conversations').select('is_public, group_visibility').eq('id', id).single())
        .data;
    expect(await look()).toEqual({ is_public: false, group_visibility: 'private' });
    await change(admin, id, { group_visibility: 'public' });
    expect(await look()).toEqual({ is_public: true, group_visibility: 'public' });
    await change(admin, id, { is_public: false });
    expect(await look()).toEqual({ is_public: false, group_visibility: 'private' });
  });

  test('members change what they are allowed to, and hear a clear no', async () => {
    const id = await group();
    expect((await change(member, id, { name: 'Mine now' })).error?.message).toMatch(/Only admins/);
    expect((await change(stranger, id, { name: 'Mine now' })).data).toEqual([]);
    await change(admin, id, { can_edit_info: 'all' });
    expect((await change(member, id, { name: 'Ours' })).error).toBeNull();
    expect((await change(member, id, { can_add_members: 'admins' })).error).toBeTruthy();
    for (const column of ['created_by', 'type', 'last_message_at'])
      expect((await change(owner, id, { [column]: null })).error).toBeTruthy();
  });

  test('the invite link is for admins', async () => {
    const id = await group();
    await change(owner, id, { invite_token: 'abcdefgh12345678' });
    const links = async ({ client }: Person) =>
      (await client.from('conversation_invites').select('invite_token').eq('conversation_id', id)).data;
    expect(await links(admin)).toEqual([{ invite_token: 'abcdefgh12345678' }]);
    expect(await links(member)).toEqual([]);
    const direct = await member.client
      .from('conversations')
      .select('invite_token' as 'id')
      .eq('id', id);
    expect(direct.error?.code).toBe('42501');
  });

  test.each([{ can_pin_messages: 'all' }, { allow_member_to_pin: true }])(
    'members pin with %o',
    async (settings) => {
      const id = await group();
      const { data } = await post(owner, id).select('id').single();
      const pin = { p_conversation_id: id, p_message_id: data!.id };
      expect((await member.client.rpc('pin_message', pin)).error).toBeTruthy();
      await change(owner, id, settings);
      expect((await member.client.rpc('pin_message', pin)).error).toBeNull();
      expect((await stranger.client.rpc('unpin_all_messages', { p_conversation_id: id })).error).toBeTruthy();
      const { data: pins } = await admin.client
        .from('pinned_messages')
        .select('message_id')
        .eq('conversation_id', id);
      expect(pins).toEqual([{ message_id: data!.id }]);
    },
  );

  test('a hidden member list shows members themselves and admins everybody', async () => {
    const id = await group({ member_list_visibility: 'hidden' });
    const list = async ({ client }: Person) =>
      (await client.from('conv_members').select('user_id').eq('conversation_id', id)).data?.length;
    expect([await list(member), await list(admin), await list(stranger)]).toEqual([1, 3, 0]);
    await change(owner, id, { member_list_visibility: 'admins_only' });
    expect([await list(member), await list(admin)]).toEqual([3, 3]);
    expect((await member.client.rpc('conversation_member_count', { conv_id: id })).data).toBe(3);
  });

  test('only the owner deletes a group for everyone', async () => {
    const id = await group();
    for (const who of [admin, member, stranger])
      expect((await who.client.rpc('delete_chat_for_everyone', { conv: id })).error).toBeTruthy();
    expect((await owner.client.rpc('delete_chat_for_everyone', { conv: id })).error).toBeNull();
  });
});

test('the directory and the search show public chats without letting anybody look inside', async () => {
  const id = await group({ is_public: true, description: 'We read slowly' }, 'channel');
  await post(owner, id, 'secret chapter');
  const find = async (q: string) =>
    (await stranger.client.rpc('search_public_chats', { q })).data?.find((hit) => hit.id === id);
  expect(await find('slowly')).toMatchObject({ member_count: 3, is_member: false, needs_approval: false });
  expect(await find('%%')).toBeUndefined();
  const { data } = await stranger.client.rpc('public_channels');
  expect(data?.find((row) => row.id === id)).toMatchObject({ subscriber_count: 3, is_subscribed: false });
  expect((await stranger.client.from('conversations').select('id').eq('id', id)).data).toEqual([]);
  await owner.client.from('users').update({ exclude_from_indexing: true }).eq('id', owner.id);
  expect(await find('slowly')).toBeUndefined();
});
