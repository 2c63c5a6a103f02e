/*
 * Calls the backend directly as different people and checks what each may do with invite links,
 * join requests, tags and member rows. Every test makes its own group, in which owner, admin and
 * member are already in and the stranger is not, so tests do not disturb each other's membership.
 * Helpers mostly hand back the raw answer instead of throwing, because a refusal is often the
 * expected result. A refusal shows up either as an error or as an empty list of touched rows, and
 * the tests tell the two apart.
 */
import { afterAll, describe, expect, test } from 'vitest';
import { type Person, startBackend } from '../support/backend.ts';

// Invite links and member tags, tried as owner, admin, member and stranger.

const backend = await startBackend();
afterAll(backend.stop);
const { anna: owner, ben: admin, stranger, sql, person } = backend;
const member = await person('member');
/**
 * Shared beginning of the main tokens. The first eight characters of the group's id are added to
 * it, so each group gets its own token of 24 characters.
 */
const TOKEN = 'abcdefgh12345678';

async function group(settings: object = {}, type = 'group'): Promise<string> {
  const { data } = await owner.client
    .from('conversations')
    .insert({ type, name: 'Book club' })
    .select('id')
    .single()
    .throwOnError();
  // All three go in without a role, and the admin is raised by the update that follows.
  const people = [owner, admin, member].map((who) => ({ conversation_id: data.id, user_id: who.id }));
  await owner.client.from('conv_members').insert(people).throwOnError();
  await owner.client
    .from('conv_members')
    .update({ role: 'admin' })
    .eq('conversation_id', data.id)
    .eq('user_id', admin.id);
  // The settings come after the token, so a test can override it. They are applied once the
  // members are in, so a limit such as max_members: 3 does not get in the way of the setup.
  await change(data.id, { invite_token: `${TOKEN}${data.id.slice(0, 8)}`, ...settings });
  return data.id;
}

const change = (id: string, settings: object) =>
  owner.client.from('conversations').update(settings).eq('id', id).throwOnError();
const mainToken = (id: string) => `${TOKEN}${id.slice(0, 8)}`;
/**
 * Does not throw, so that a test can look at the error code when somebody may not make a link.
 */
const link = (by: Person, id: string, values: object = {}) =>
  by.client
    .from('conv_invite_links')
    .insert({ conversation_id: id, created_by: by.id, ...values })
    .select()
    .single();
const preview = async (by: Person, p_token: string) =>
  (await by.client.rpc('preview_invite', { p_token })).data as Record<string, unknown>;
const join = (by: Person, p_token: string) => by.client.rpc('join_by_invite', { p_token });
/**
 * Everybody removes their own row, so this is leaving and not being removed by an admin.
 */
const leave = (who: Person, id: string) =>
  who.client.from('conv_members').delete().eq('conversation_id', id).eq('user_id', who.id);
/**
 * The query selects no columns, but still returns one empty row for a member.
 */
const isIn = async (who: Person, id: string) =>
  (await sql('select from conv_members where conversation_id = $1 and user_id = $2', [id, who.id])).length ===
  1;

describe('joining by link', () => {
  test('a link opens a closed group, and only to who holds it', async () => {
    const id = await group({ description: 'We read slowly' });
    // These eight characters begin every main token here, so this also shows that part of a token
    // opens nothing.
    expect(await preview(stranger, 'abcdefgh')).toEqual({ status: 'invalid' });
    expect((await join(stranger, 'abcdefgh')).error?.message).toMatch(/doesn't work/);
    // The comparison is exact: a further field in the preview would fail it. This is all that
    // somebody outside gets to see.
    expect(await preview(stranger, mainToken(id))).toEqual({
      status: 'ok',
      id,
      type: 'group',
      name: 'Book club',
      avatar_url: null,
      member_count: 3,
      description: 'We read slowly',
      requires_approval: false,
      is_member: false,
      request_pending: false,
    });
    expect((await join(stranger, mainToken(id))).data).toEqual({ conversation_id: id, status: 'joined' });
    expect(await isIn(stranger, id)).toBe(true);
    expect(await preview(stranger, mainToken(id))).toMatchObject({ is_member: true, member_count: 4 });

    // Having come by a link once is no key for later.
    await leave(stranger, id);
    // Taking the token away closes both ways back in: the old link, and inserting one's own member
    // row on the strength of having been a member.
    await change(id, { invite_token: null });
    expect((await join(stranger, mainToken(id))).error).toBeTruthy();
    const again = await stranger.client
      .from('conv_members')
      .insert({ conversation_id: id, user_id: stranger.id });
    expect(again.error?.message).toMatch(/invitation/);
  });

  test('the older call works too', async () => {
    const id = await group();
    const { data } = await stranger.client.rpc('join_conversation_by_token', { token: mainToken(id) });
    // This call answers with the bare id, where join_by_invite gives an object with a status.
    expect(data).toBe(id);
  });

  // Each setting alone blocks the join: a date long past, a limit of 3 that the three members
  // already fill, and an age of 7 days that an account made for this run has not reached.
  const closed: [string, object, RegExp][] = [
    ['expired', { invite_token_expires_at: '2020-01-01T00:00:00Z' }, /expired/],
    ['full', { max_members: 3 }, /full/],
    ['for older accounts', { min_account_age_days: 7 }, /too new/],
  ];
  test.each(closed)('a link to a group that is %s says so', async (_, settings, reason) => {
    const id = await group(settings);
    expect((await join(stranger, mainToken(id))).error?.message).toMatch(reason);
    expect(await isIn(stranger, id)).toBe(false);
  });

  test('the banned stay out', async () => {
    const id = await group();
    await sql('insert into user_bans (user_id, conversation_id) values ($1, $2)', [stranger.id, id]);
    expect((await join(stranger, mainToken(id))).error?.message).toMatch(/banned/);
  });

  test('with approval a link only asks, and the use counts when an admin agrees', async () => {
    const id = await group();
    const { data } = await link(admin, id, { requires_approval: true });
    expect((await join(stranger, data!.token)).data).toEqual({ conversation_id: id, status: 'requested' });
    expect(await isIn(stranger, id)).toBe(false);
    expect(await preview(stranger, data!.token)).toMatchObject({ request_pending: true, is_member: false });
    // Read through plain SQL, past the rights of whoever is being tested. The count stays 0 while
    // the request waits and becomes 1 with the approval.
    const uses = async () => (await sql('select uses from conv_invite_links where id = $1', [data!.id]))[0]!;
    expect(await uses()).toEqual({ uses: 0 });
    const decide = (by: Person) =>
      by.client.from('join_requests').update({ status: 'approved' }).eq('conversation_id', id).select('id');
    // For the member the update finds no row and quietly returns an empty list, while the
    // stranger, whose own request this is, gets an error. Neither lets anybody in.
    expect((await decide(member)).data).toEqual([]);
    expect((await decide(stranger)).error).toBeTruthy();
    expect((await decide(admin)).data).toHaveLength(1);
    expect(await isIn(stranger, id)).toBe(true);
    expect(await uses()).toEqual({ uses: 1 });
  });

  test('a link with one use lets one in, also when two come at once', async () => {
    const id = await group({}, 'channel');
    const { data } = await link(owner, id, { usage_limit: 1 });
    const friend = await person('friend');
    // Both calls are under way together, so counting the uses and adding the member must not let
    // two through on a limit of 1. Which of them wins is left open.
    const tries = await Promise.all([stranger, friend].map((who) => join(who, data!.token)));
    expect(tries.filter(({ error }) => !error)).toHaveLength(1);
    expect(tries.find(({ error }) => error)?.error?.message).toMatch(/limit/);
    expect(await preview(member, data!.token)).toMatchObject({ status: 'used_up', type: 'channel' });
  });
});

test('admins make, change and revoke links; a revoked one never works again', async () => {
  const id = await group();
  // 42501 is the PostgreSQL code for insufficient privilege.
  for (const who of [member, stranger]) expect((await link(who, id)).error?.code).toBe('42501');
  const { data } = await link(admin, id, { name: 'Poster' });
  expect(data).toMatchObject({ name: 'Poster', uses: 0, token: expect.stringMatching(/^[a-z0-9]{8,40}$/) });
  const links = (who: Person) =>
    who.client.from('conv_invite_links').select('name').eq('conversation_id', id);
  expect((await links(owner)).data).toHaveLength(1);
  // Reading is not refused with an error, the rows are simply not there for them.
  for (const who of [member, stranger]) expect((await links(who)).data).toEqual([]);

  const update = (who: Person, values: object) =>
    who.client.from('conv_invite_links').update(values).eq('id', data!.id).select('id');
  expect((await update(member, { name: 'Mine' })).data).toEqual([]);
  // Even the owner may not write the count or choose the token, though the same person may set
  // revoked_at below.
  expect((await update(owner, { uses: 5 })).error?.code).toBe('42501');
  expect((await update(owner, { token: 'easytoguess' })).error?.code).toBe('42501');
  expect((await update(owner, { revoked_at: new Date().toISOString() })).data).toHaveLength(1);
  // Revoking goes one way: once it is set, the update that would clear it touches no row, and
  // joining still reports the link as revoked.
  expect((await update(owner, { revoked_at: null })).data).toEqual([]);
  expect((await join(stranger, data!.token)).error?.message).toMatch(/revoked/);
});

describe('tags', () => {
  // Gives the error message, or undefined when the tag was accepted.
  const tag = async (by: Person, id: string, who: Person, p_tag: string) =>
    (await by.client.rpc('set_member_tag', { p_conv: id, p_user: who.id, p_tag })).error?.message;
  const tags = async (by: Person, id: string) =>
    (await by.client.from('conv_member_tags').select('user_id, tag, by_admin').eq('conversation_id', id))
      .data;

  test('admins tag anybody, members themselves while they may', async () => {
    const id = await group();
    expect(await tag(member, id, member, 'Baker')).toMatch(/Only admins/);
    // The setting covers a member's own tag only. Tagging the admin is still refused, and so is a
    // stranger's tag for themselves.
    await change(id, { member_tags_self: true });
    expect(await tag(member, id, member, 'Baker')).toBeUndefined();
    expect(await tag(member, id, admin, 'Baker')).toMatch(/Only admins/);
    expect(await tag(stranger, id, stranger, 'Spy')).toMatch(/Only admins/);
    expect(await tags(admin, id)).toEqual([{ user_id: member.id, tag: 'Baker', by_admin: false }]);
    expect(await tags(stranger, id)).toEqual([]);

    // Spaces around the tag are cut off. The admin's tag replaces the member's own and turns
    // by_admin to true.
    expect(await tag(admin, id, member, '  Moderator of all  ')).toBeUndefined();
    expect(await tags(member, id)).toEqual([{ user_id: member.id, tag: 'Moderator of all', by_admin: true }]);
    // An empty tag would remove it, but a member cannot remove what an admin has set. The owner
    // can, and a single space counts as empty too.
    expect(await tag(member, id, member, '')).toMatch(/An admin set/);
    expect(await tag(owner, id, member, ' ')).toBeUndefined();
    expect(await tags(member, id)).toEqual([]);
  });

  test('nobody outside gets one, and who leaves takes theirs along', async () => {
    const id = await group();
    expect(await tag(owner, id, stranger, 'Guest')).toMatch(/no longer here/);
    await tag(owner, id, member, 'Baker');
    await leave(member, id);
    expect(await tags(owner, id)).toEqual([]);
  });
});

test('a public group is found by its handle', async () => {
  const id = await group({ is_public: true, invite_slug: 'slow-readers' });
  const { data } = await stranger.client.rpc('search_public_chats', { q: '@Slow-Readers' });
  expect(data?.map((hit) => hit.id)).toEqual([id]);
});

describe('what an admin or an outsider can not make of requests and member rows', () => {
  test('an old request does not pull back somebody who left', async () => {
    const id = await group();
    const row = { conversation_id: id, user_id: stranger.id };
    await stranger.client.rpc('join_by_invite', { p_token: mainToken(id) }).throwOnError();
    await stranger.client.from('conv_members').delete().match(row);
    // The results of these updates are not looked at, only that none of the three, tried in turn,
    // brings the member row back.
    for (const status of ['pending', 'rejected', 'approved'])
      await owner.client.from('join_requests').update({ status }).match(row);
    expect((await owner.client.from('conv_members').select('user_id').match(row)).data).toEqual([]);
  });

  test('approving somebody who was banned meanwhile is refused, not half done', async () => {
    const id = await group({ join_requires_approval: true });
    const row = { conversation_id: id, user_id: stranger.id };
    await stranger.client.rpc('join_by_invite', { p_token: mainToken(id) }).throwOnError();
    // The ban falls between the request and the answer, so it has to be checked again at approval
    // and not only when asking.
    await sql('insert into user_bans (user_id, conversation_id) values ($1, $2)', [stranger.id, id]);
    const { error } = await owner.client.from('join_requests').update({ status: 'approved' }).match(row);
    expect(error?.message).toBe('This person is banned here.');
  });

  test('neither an error nor a shared chat tells who is in a hidden list', async () => {
    const [hidden, asker] = [await person('hidden'), await person('asker')];
    const id = await group({ member_list_visibility: 'hidden' });
    const add = (by: Person, who: Person) =>
      by.client.from('conv_members').insert({ conversation_id: id, user_id: who.id });
    await add(owner, hidden);
    // The first attempt names somebody who is in, the second somebody who is not yet. Equal errors
    // mean the stranger learns nothing from the difference, so asker may only be added afterwards.
    expect((await add(stranger, hidden)).error).toEqual((await add(stranger, asker)).error);
    await add(owner, asker);
    // Both are in the group now, yet asker is told false because the list is hidden, while the
    // owner gets the true answer.
    expect((await asker.client.rpc('shares_chat_with', { other: hidden.id })).data).toBe(false);
    expect((await owner.client.rpc('shares_chat_with', { other: hidden.id })).data).toBe(true);
  });
});
