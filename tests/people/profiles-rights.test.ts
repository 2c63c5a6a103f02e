/*
 * Runs against a started backend and checks what one person's client can read, find or change
 * about another: profile fields, numbers, live status, location, streaks, follows and suggestions.
 * Small helpers wrap the client calls, so a test mostly sets a value as its owner and then reads
 * it back as several people. Anna is usually the one being looked at, Ben a contact, Gerd a fellow
 * group member and the stranger somebody without ties at the start. They all live in one database
 * for the whole run, so the tests build on each other: numbers, follows and accounts made early
 * are expected further down. Keep the order, and put settings back where a later test needs them.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest';
import type { TablesUpdate } from '@/lib/database.types';
import { type Person, startBackend } from '../support/backend.ts';

const backend = await startBackend();
afterAll(backend.stop);
const { anna, ben, stranger } = backend;
/** Shares a group with Anna, and nothing else. */
const groupMate = await backend.person('gerd');

// These ties decide almost every expectation below: Ben counts as Anna's contact because she
// replied, while Gerd has nothing but the group. Changing either shifts who passes a
// "contacts_only" rule.
beforeAll(async () => {
  // Anna and Ben write to each other; she answered.
  const { data: chat } = await ben.client.rpc('resolve_dm', { other_user: anna.id });
  // Anna's answer is what makes Ben her contact. Opening the chat alone would not do, as the
  // stranger shows later.
  await anna.client
    .from('messages')
    .insert({ conversation_id: chat!, sender_id: anna.id, content: 'Hi Ben' });
  // The insert into conversations hands its new id to the second insert, and unnest turns the
  // array into one member row per person, so two ids give two rows.
  await backend.sql(
    `with made as (insert into conversations (type, name, created_by) values ('group', 'Choir', $1) returning id)
     insert into conv_members (conversation_id, user_id) select id, unnest($2::uuid[]) from made`,
    [anna.id, [anna.id, groupMate.id]],
  );
});

const picture = (name: string) => `${backend.url}/storage/v1/object/public/chat-media/${anna.id}/${name}.jpg`;
/**
 * The proof of a number lives in auth.users, apart from the phone a person types into their
 * profile. Tests call this to turn a typed number into a proved one; the digits go in without the
 * plus.
 */
const confirmNumber = (person: Person, digits: string) =>
  backend.sql('update auth.users set phone = $2, phone_confirmed_at = now() where id = $1', [
    person.id,
    digits,
  ]);
/**
 * The numbers are announced first and then looked up. A refused announcement throws here, whereas
 * an error of the lookup itself comes back in the result for the caller to check.
 */
async function findNumbers({ client }: Person, phone_numbers: string[]) {
  await client.rpc('announce_numbers', { p_numbers: phone_numbers }).throwOnError();
  return client.rpc('find_registered_contacts', { phone_numbers });
}
async function searchFor({ client }: Person, p_query: string) {
  const counted = /\d{4}/.test(p_query)
    ? await client.rpc('announce_numbers', { p_numbers: [p_query] })
    : null;
  return counted?.error ? { data: null, error: counted.error } : client.rpc('search_users', { p_query });
}
/**
 * Changes a person's own row with their own client, so the update goes through the same rules as
 * in the app. The check catches a refused write at once instead of letting a later expectation
 * fail for an unclear reason.
 */
const set = async (person: Person, values: TablesUpdate<'users'>) => {
  const { error } = await person.client.from('users').update(values).eq('id', person.id);
  expect(error).toBeNull();
};
const details = async (by: Person, of: Person) =>
  (await by.client.rpc('profile_details', { p_ids: [of.id] })).data![0];
/**
 * No row gives undefined, but a row with an empty phone would give null. The toBeUndefined checks
 * below therefore demand that the row itself is missing.
 */
const phone = async (by: Person, of: Person) =>
  (await by.client.rpc('profile_phones', { p_ids: [of.id] })).data![0]?.phone;
/**
 * maybeSingle answers with null data when no row is visible, so a hidden person yields undefined
 * here and not an error.
 */
const name = async (by: Person, of: Person) =>
  (await by.client.from('users').select('username').eq('id', of.id).maybeSingle()).data?.username;

describe('what people see of each other', () => {
  test('contacts see what is for contacts, strangers don’t, the owner always', async () => {
    // Three different audiences in one go: photo and last seen for contacts, the bio for nobody.
    // The phone number set here is looked up again in the test about anonymous members.
    await set(anna, {
      avatar_url: picture('a'),
      bio: 'Sings',
      phone: '+491701234567',
      last_seen: '2026-01-01T00:00:00+00:00',
      show_photo_to: 'contacts_only',
      show_bio_to: 'nobody',
      last_seen_to: 'contacts_only',
    });
    await anna.client.rpc('set_my_profile_private', { p_birthday: '1990-01-01' });

    const photo = { avatar_url: picture('a') };
    // The bio is null even for Ben, because "nobody" shuts out contacts as well. Only the owner's
    // own call further down gets "Sings".
    const shown = { ...photo, bio: null, last_seen: '2026-01-01T00:00:00+00:00' };
    // The age follows from the birthday and the current date, so the test asks for a number and
    // doesn't pin one that would go stale.
    expect(await details(ben, anna)).toMatchObject({ ...shown, age: expect.any(Number) });
    // Gerd sees what is for contacts through the shared group alone, although may_reach doesn't
    // count him as Anna's contact in a later test. The two rules are not the same.
    expect(await details(groupMate, anna)).toMatchObject(shown);
    expect(await details(stranger, anna)).toMatchObject({
      avatar_url: null,
      bio: null,
      last_seen: null,
      age: null,
    });
    expect(await details(anna, anna)).toMatchObject({ ...photo, bio: 'Sings' });

    expect(await phone(ben, anna)).toBe('+491701234567');
    expect(await phone(stranger, anna)).toBeUndefined();
    await set(anna, { show_phone_to: 'nobody' });
    expect(await phone(ben, anna)).toBeUndefined();
    expect(await phone(anna, anna)).toBe('+491701234567');
  });

  test('further photos follow the rule of the first', async () => {
    await anna.client.from('user_photos').insert({ user_id: anna.id, url: picture('2') });
    const photos = async (by: Person) =>
      (await by.client.from('user_photos').select('url').eq('user_id', anna.id)).data;
    expect(await photos(ben)).toHaveLength(1);
    expect(await photos(stranger)).toEqual([]);
    // 42501 is the Postgres code for missing privilege, which row level security also raises when
    // a new row breaks its policy: nobody may add a photo in Anna's name.
    const forged = await stranger.client.from('user_photos').insert({ user_id: anna.id, url: picture('3') });
    expect(forged.error?.code).toBe('42501');
  });

  test('a block hides the rest from both, and stops follows', async () => {
    await ben.client.from('user_follows').insert({ follower_id: ben.id, followee_id: anna.id });
    await anna.client.from('blocks').insert({ blocker_id: anna.id, blocked_id: ben.id });
    const twice = await anna.client.from('blocks').insert({ blocker_id: anna.id, blocked_id: ben.id });
    // 23505 is a unique violation: the same pair can be blocked once, and a repeat is an error,
    // not a second row.
    expect(twice.error?.code).toBe('23505');
    expect(await details(ben, anna)).toMatchObject({ avatar_url: null, last_seen: null });
    expect(
      (await ben.client.from('profile_likes').insert({ liker_id: ben.id, user_id: anna.id })).error,
    ).not.toBeNull();
    // An empty list works here because no other name contains "anna" yet. Hanna and Joanna join in
    // later tests, so moving this test below them would break it.
    expect((await ben.client.rpc('search_users', { p_query: 'anna' })).data).toEqual([]);

    // Ben tries to lift Anna's block. A delete that matches no permitted row raises no error, so
    // the next line counts the rows to show that the block is still there.
    await ben.client.from('blocks').delete().eq('blocker_id', anna.id);
    expect((await ben.client.from('blocks').select('blocker_id')).data).toHaveLength(1);
    expect((await stranger.client.from('blocks').select('blocker_id')).data).toEqual([]);
    await anna.client.from('blocks').delete().eq('blocked_id', ben.id);
    // Ben must not be left following Anna: the call test starts from her being no contact of his
    // and inserts this same follow itself.
    await ben.client.from('user_follows').delete().eq('follower_id', ben.id);
    expect(await details(ben, anna)).toMatchObject({ avatar_url: picture('a') });
  });

  // Both settings hide Anna from the stranger and neither from Ben. They differ for Gerd: being in
  // the same group is enough under require_contact_match, but is just what anonymous_in_groups
  // shuts out.
  test.each([
    ['anonymous_in_groups', { ben: true, groupMate: false, stranger: false }],
    ['require_contact_match', { ben: true, groupMate: true, stranger: false }],
  ])('%s hides the whole row from the right people', async (setting, sees) => {
    await set(anna, { [setting]: true });
    expect(await name(ben, anna)).toBe(sees.ben ? 'anna' : undefined);
    expect(await name(groupMate, anna)).toBe(sees.groupMate ? 'anna' : undefined);
    expect(await name(stranger, anna)).toBe(sees.stranger ? 'anna' : undefined);
    expect(await name(anna, anna)).toBe('anna');
    expect((await stranger.client.rpc('search_users', { p_query: 'anna' })).data).toEqual([]);
    // Switching back and reading the name once more shows that the setting did the hiding, and
    // leaves Anna visible for the next row of the table.
    await set(anna, { [setting]: false });
    expect(await name(stranger, anna)).toBe('anna');
  });
});

test('of somebody who is anonymous in groups a fellow member gets no photo, number, story or name', async () => {
  await anna.client
    .from('stories')
    .insert({ user_id: anna.id, media_url: picture('s'), media_type: 'image' });
  // Takes the same five measurements before and after the switch. The second round proves that
  // there was something to find, so the zeros of the first can't come from missing data. The one
  // photo counted was added in the test about further photos.
  const learnt = async () => ({
    photos: (await groupMate.client.from('user_photos').select('id')).data!.length,
    phone: await phone(groupMate, anna),
    stories: (await groupMate.client.from('stories').select('id')).data!.length,
    gallery: (await groupMate.client.rpc('story_gallery', { p_user: anna.id })).data!.length,
    found: (await findNumbers(groupMate, ['+491701234567'])).data!.length,
  });
  // The phone has to be opened to contacts again, since an earlier test left it at "nobody" and
  // the number would stay hidden in both rounds.
  await set(anna, { anonymous_in_groups: true, show_phone_to: 'contacts_only' });
  expect(await learnt()).toEqual({ photos: 0, phone: undefined, stories: 0, gallery: 0, found: 0 });
  await set(anna, { anonymous_in_groups: false });
  expect(await learnt()).toEqual({ photos: 1, phone: '+491701234567', stories: 1, gallery: 1, found: 1 });
});

describe('contacts', () => {
  test('an audience of contacts lets in whom its owner follows, saved or wrote to', async () => {
    // Asks the database function directly, with the owner first and the person who wants in
    // second. The order matters, because being a contact works in one direction.
    const may = async (other: Person) =>
      (await backend.sql(`select may_reach('contacts_only', $1, $2) as may`, [anna.id, other.id]))[0]!.may;
    expect(await may(ben)).toBe(true);
    expect(await may(groupMate)).toBe(false);
    // Writing to somebody doesn't make one their contact; their answer does.
    await stranger.client.rpc('resolve_dm', { other_user: anna.id });
    expect(await may(stranger)).toBe(false);
    await anna.client.from('user_follows').insert({ follower_id: anna.id, followee_id: groupMate.id });
    expect(await may(groupMate)).toBe(true);
  });

  test('a call connects directly only when both allow it', async () => {
    const direct = async (by: Person, other: Person) =>
      (await by.client.rpc('peer_to_peer_allowed', { p_other: other.id })).data;
    // Ben has not written to Anna yet, so she is no contact of his.
    expect([await direct(anna, ben), await direct(ben, anna)]).toEqual([false, false]);
    await ben.client.from('user_follows').insert({ follower_id: ben.id, followee_id: anna.id });
    expect([await direct(anna, ben), await direct(ben, anna)]).toEqual([true, true]);
    // Only Anna's setting changes, yet Ben's question gets the same no.
    await set(anna, { call_p2p: 'nobody' });
    expect([await direct(anna, ben), await direct(ben, anna)]).toEqual([false, false]);
  });

  test('numbers in a phone find members who allow it, and make them contacts', async () => {
    const hanna = await backend.person('hanna');
    await set(hanna, { phone: '+49 (171) 555-0001' });
    await set(groupMate, { phone: '+491715550002', discoverable_by_phone: false });
    // Four numbers go in and one person comes out: Gerd has switched off being found, and the last
    // two belong to nobody here. The match on an array also checks its length, so an extra hit
    // would fail.
    const find = () => findNumbers(ben, ['+491715550001', '+491715550002', '+1', '+4900']);
    // Hanna typed her number with spaces, brackets and a dash, and it comes back as
    // "+491715550001". Lookups rely on this one plain form.
    expect((await find()).data).toMatchObject([{ id: hanna.id, phone: '+491715550001' }]);
    const isContact = async () =>
      (await backend.sql('select is_contact($1, $2) as is', [ben.id, hanna.id]))[0]!.is;
    // Anybody can type a number: only a proved one gets past "contacts only".
    expect(await isContact()).toBe(false);
    await confirmNumber(hanna, '491715550001');
    expect((await find()).error).toBeNull();
    expect(await isContact()).toBe(true);
    const [first] = (await ben.client.rpc('people_you_may_know')).data!;
    expect(first).toMatchObject({ username: 'hanna', has_number: true });
  });

  test('a number stands for one account, and who proves it takes it from who only typed it', async () => {
    const [early, real] = [await backend.person('early'), await backend.person('real')];
    await set(early, { phone: '+49 171 5550009' });
    // A function and not a stored request, because the same claim is made twice: refused while the
    // number is merely typed, accepted once it is proved.
    const claim = () => real.client.from('users').update({ phone: '+491715550009' }).eq('id', real.id);
    expect((await claim()).error?.message).toBe('This phone number belongs to another account.');
    await confirmNumber(real, '491715550009');
    expect((await claim()).error).toBeNull();
    const byPhone = await findNumbers(ben, ['+491715550009']);
    const bySearch = await searchFor(ben, '+491715550009');
    // One hit from each way of looking, both for the account that proved the number. If the early
    // account still held it, its name would turn up here.
    expect([...byPhone.data!, ...bySearch.data!].map(({ username }) => username)).toEqual(['real', 'real']);
  });

  // Of the four combinations, only a closed group lets a member see the owner's number. In
  // channels and open groups, being a fellow member gives no right to it.
  test.each([
    ['channel', true, undefined],
    ['channel', false, undefined],
    ['group', true, undefined],
    ['group', false, '+491715550003'],
  ])('sharing a %s (open: %s) shows the number %s', async (type, open, number) => {
    // Type and openness go into the names so that each row of the table gets its own accounts,
    // such as "owngroupfalse" and "joingroupfalse".
    const [owner, joiner] = [
      await backend.person(`own${type}${open}`),
      await backend.person(`join${type}${open}`),
    ];
    await set(owner, { phone: '+491715550003' });
    await backend.sql(
      `with made as (insert into conversations (type, name, is_public, created_by) values ($3, 'Town', $4, $1) returning id)
       insert into conv_members (conversation_id, user_id) select id, unnest($2::uuid[]) from made`,
      [owner.id, [owner.id, joiner.id], type, open],
    );
    expect(await phone(joiner, owner)).toBe(number);
    // A number stands for one account, so it has to be given up before the owner in the next row
    // can take the same one.
    await set(owner, { phone: null });
  });
});

describe('search', () => {
  const search = async (query: string, by = stranger) =>
    (await searchFor(by, query)).data!.map(({ username }) => username);

  test('finds names, best match first, and takes signs as they are', async () => {
    await backend.person('joanna');
    await backend.person('joe_x');
    // Upper and lower case don't matter. The exact name comes before those that merely contain it.
    expect(await search('ANNA')).toEqual(['anna', 'hanna', 'joanna']);
    // Signs with a meaning in SQL patterns must be plain text. As a pattern, "%" would match
    // everybody, and "n_a" would match the "nna" in "anna"; taken literally, both find nothing.
    expect(await search('%')).toEqual([]);
    expect(await search('e_x')).toEqual(['joe_x']);
    expect(await search('n_a')).toEqual([]);
  });

  test('by address or number only the whole one, and only if allowed', async () => {
    expect(await search('ben@example.com')).toEqual(['ben']);
    expect(await search('ben@example')).toEqual([]);
    // Hanna's number was set and proved in the contacts tests, so this line depends on them having
    // run.
    expect(await search('+49 171 5550001')).toEqual(['hanna']);
    await set(ben, { discoverable_by_email: false });
    expect(await search('ben@example.com')).toEqual([]);
  });

  test('leaves out people who don’t want to be found', async () => {
    await set(anna, { hide_from_search: true });
    // The two other names must still come up, which shows that the search worked and left out Anna
    // alone.
    expect(await search('anna')).toEqual(['hanna', 'joanna']);
    await set(anna, { hide_from_search: false });
  });
});

describe('the live status', () => {
  const status = async () =>
    (await ben.client.from('users').select('live_status').eq('id', anna.id).single()).data!.live_status;
  // Gives each test a person who is available and was seen just now. It doesn't touch
  // show_availability_to, so a test that narrows the audience has to widen it again for the next.
  beforeEach(() =>
    set(anna, {
      availability_status: 'available',
      availability_message: null,
      last_seen: new Date().toISOString(),
    }),
  );

  test('set by hand wins over a call; a call that broke off ends by itself', async () => {
    await anna.client.rpc('set_call_status', { p_active: true });
    expect(await status()).toMatchObject({ message: 'In a call', source: 'call' });
    await set(anna, { availability_status: 'dnd', availability_message: 'Writing' });
    expect(await status()).toMatchObject({ status: 'dnd', message: 'Writing', source: 'manual' });
    await set(anna, { availability_status: 'available', availability_message: null });
    // With the trigger off, the end of the call moves into the past without the status being
    // worked out anew, just as when time passes and nobody writes to the row. The status still
    // says "call" afterwards, and it is refresh_live_statuses that clears it.
    await backend.sql(`alter table users disable trigger users_4_status`);
    await backend.sql(`update users set in_call_until = now() - interval '1 second' where id = $1`, [
      anna.id,
    ]);
    await backend.sql(`alter table users enable trigger users_4_status`);
    expect(await status()).toMatchObject({ source: 'call' });
    await backend.sql('select refresh_live_statuses()');
    expect(await status()).toMatchObject({ status: 'available' });
  });

  test('for contacts only reaches contacts, in lists and in the chat, and nobody else', async () => {
    const seenBy = async (person: Person) =>
      (await person.client.rpc('person_marks', { p_ids: [anna.id] }).single()).data!.live_status;
    await set(anna, { availability_status: 'busy', show_availability_to: 'contacts_only' });
    const outsider = await backend.person('otto');
    expect(await seenBy(ben)).toMatchObject({ status: 'busy' });
    expect(await seenBy(outsider)).toBeNull();
    // Even Ben gets null from the users table when the status is for contacts only. He has to read
    // it through person_marks or chat_partner_facts, which know who is asking.
    expect(await status()).toBeNull();
    const { data: conv } = await ben.client.rpc('resolve_dm', { other_user: anna.id });
    const { data: facts } = await ben.client.rpc('chat_partner_facts', { conv: conv! });
    expect(facts).toMatchObject({ live_status: { status: 'busy' } });

    await set(anna, { show_availability_to: 'nobody' });
    expect(await seenBy(ben)).toBeNull();
    await set(anna, { show_availability_to: 'everyone' });
    expect(await seenBy(outsider)).toMatchObject({ status: 'busy' });
    // The audience is "everyone" at this point, so the null that follows comes from the block
    // alone.
    await anna.client.from('blocks').insert({ blocker_id: anna.id, blocked_id: outsider.id });
    expect(await seenBy(outsider)).toBeNull();
  });

  test('is nobody’s business when its owner says so', async () => {
    await set(anna, { availability_status: 'busy', show_availability_to: 'nobody' });
    const { data } = await ben.client
      .from('users')
      .select('live_status, availability_status')
      .eq('id', anna.id)
      .single();
    // The stored value is "busy", but others read "available": the column shows a neutral value
    // and doesn't reveal that something is hidden. Anna reads the true one through my_user.
    expect(data).toEqual({ live_status: null, availability_status: 'available' });
    expect(
      (await anna.client.from('my_user').select('availability_status').single()).data!.availability_status,
    ).toBe('busy');
    await set(anna, { show_availability_to: 'everyone' });
    expect(await status()).toMatchObject({ status: 'busy' });
  });
});

test('nearby shows rough distances to people who take part, and switching off forgets the place', async () => {
  const here = (person: Person, lat: number, lng: number) =>
    person.client.rpc('update_nearby_location', { p_lat: lat, p_lng: lng });
  // Anna hasn't switched nearby on yet, so her place must be refused and not stored.
  expect((await here(anna, 52.52001, 13.40495)).error).not.toBeNull();
  for (const person of [anna, ben]) await set(person, { allow_nearby: true });
  await here(anna, 52.52001, 13.40495);
  await here(ben, 52.5511, 13.4012);
  const { data } = await anna.client.rpc('people_nearby', { p_radius_km: 25 });
  expect(data).toMatchObject([{ username: 'ben' }]);
  // The two places are about 3.5 km apart: 0.031 degrees of latitude is some 3.46 km, and the
  // longitudes hardly differ. The wide bounds leave room for the rounding of places.
  expect(data![0]!.distance_m).toBeGreaterThan(2000);
  expect(data![0]!.distance_m).toBeLessThan(5000);
  // 52.52001 went in and 52.52 is kept, so the exact place is not in this table. Not even Anna's
  // own client may read it, as the next check shows.
  expect(await backend.sql('select lat from nearby_areas where user_id = $1', [anna.id])).toEqual([
    { lat: 52.52 },
  ]);
  expect((await anna.client.from('nearby_areas').select('*')).error).not.toBeNull();
  await set(ben, { allow_nearby: false });
  expect(await backend.sql('select user_id from nearby_areas')).toEqual([{ user_id: anna.id }]);
});

test('a streak counts days in a row by the sender’s own clock', async () => {
  const { data: chat } = await anna.client.rpc('resolve_dm', { other_user: ben.id });
  const write = () =>
    anna.client.from('messages').insert({ conversation_id: chat!, sender_id: anna.id, content: 'x' });
  const streak = async () =>
    (await anna.client.from('user_streaks').select('current_days, longest_days').single()).data;
  // Moves the stored date back instead of waiting for days to pass. The shift is relative to the
  // last entry, so it works whatever today is.
  const lastWrote = (daysAgo: number) =>
    backend.sql(
      `update user_streaks set last_active_date = last_active_date - $2::integer where user_id = $1`,
      [anna.id, daysAgo],
    );
  await write();
  expect(await streak()).toEqual({ current_days: 1, longest_days: 1 });
  // The last message now lies one day back, so writing today makes two days in a row. The second
  // message on the same day adds nothing.
  await lastWrote(1);
  await write();
  await write();
  expect(await streak()).toEqual({ current_days: 2, longest_days: 2 });
  // Two days back means that a day was missed: the count starts again at 1, while the longest run
  // stays at 2.
  await lastWrote(2);
  await write();
  expect(await streak()).toEqual({ current_days: 1, longest_days: 2 });
});

test('follows, likes and suggestions don’t give away what somebody hides', async () => {
  const [hidden, friend, nosy] = [
    await backend.person('hilde'),
    await backend.person('fritz'),
    await backend.person('nora'),
  ];
  await hidden.client
    .from('user_follows')
    .insert({ follower_id: hidden.id, followee_id: friend.id })
    .throwOnError();
  await hidden.client
    .from('profile_likes')
    .insert({ liker_id: hidden.id, user_id: friend.id })
    .throwOnError();
  // Collects one follow and one like, hence the two rows expected while Hilde is visible.
  const traces = async (by: Person) => [
    ...(await by.client.from('user_follows').select().eq('follower_id', hidden.id)).data!,
    ...(await by.client.from('profile_likes').select().eq('liker_id', hidden.id)).data!,
  ];
  expect(await traces(nosy)).toHaveLength(2);
  await set(hidden, { anonymous_in_groups: true });
  expect(await traces(nosy)).toEqual([]);
  // Fritz is the one followed and liked, and he keeps seeing both after Hilde has hidden herself
  // from others.
  expect(await traces(friend)).toHaveLength(2);

  // Fritz and Nora both save Ben, which gives them one contact in common. Without it, there would
  // be no mutual contact to show or hide.
  await backend.sql('insert into user_contacts (user_id, contact_id) select unnest($1::uuid[]), $2', [
    [friend.id, nosy.id],
    ben.id,
  ]);
  const withMutuals = async () =>
    (await nosy.client.rpc('people_you_may_know', {}))
      .data!.filter((row) => row.mutual_contacts > 0)
      .map(({ id }) => id);
  expect(await withMutuals()).toContain(friend.id);
  await set(friend, { mutual_contacts_visible: false });
  expect(await withMutuals()).not.toContain(friend.id);
});

test('searching for numbers one by one counts towards the day’s limit too', async () => {
  const collector = await backend.person('collector');
  // Starts the day one short of the limit: the count stands at 19999, the next number is let
  // through, and the one after it is refused.
  await backend.sql('insert into contact_lookups values ($1, current_date, 19999)', [collector.id]);
  const search = async (p_query: string) => (await searchFor(collector, p_query)).error?.message;
  expect(await search('+49 170 0000001')).toBeUndefined();
  expect(await search('+49 170 0000002')).toMatch(/Too many numbers/);
  // A name has no digits to announce, so it still works after the limit is reached.
  expect(await search('anna')).toBeUndefined();
});
