/*
 * Checks against a running backend what people may read and change of accounts: the own row,
 * signing up, devices, the second factor, bans and linked accounts. Requests go through Supabase
 * clients as a person's would, while plain SQL prepares states or looks behind the rules. The
 * tests share one database with anna and ben, and run in order, so what one leaves behind is there
 * for the next. Tests that end sessions or suspend somebody make a person of their own, which
 * keeps the shared two usable.
 */
import { randomUUID } from 'node:crypto';
import { createClient } from '@supabase/supabase-js';
import { afterAll, describe, expect, test } from 'vitest';
import { signToken } from '../../server/access.ts';
import { type Client, type Person, startBackend } from '../support/backend.ts';

const backend = await startBackend();
afterAll(backend.stop);
const { anna, ben } = backend;

/** Signs somebody in on one more device, with an account session that can be ended. */
async function signIn({ id }: Person, aal: 'aal1' | 'aal2' = 'aal1'): Promise<Client> {
  // The token below carries this id as `session_id`, so the backend can refuse the client once the
  // session has ended.
  const session = randomUUID();
  await backend.sql(
    'insert into auth.sessions (id, user_id, created_at) values ($1, $2, clock_timestamp())',
    [session, id],
  );
  // Token times are in seconds while `Date.now()` gives milliseconds. The token holds for an hour,
  // so a refusal within a test comes from the session and not from its age.
  const exp = Math.floor(Date.now() / 1000) + 3600;
  const token = signToken(
    { sub: id, role: 'authenticated', aal, session_id: session, exp },
    backend.keys.tokenSecret,
  );
  // The handmade token travels in the header, so no password is needed. Nothing is stored or
  // refreshed, which keeps several devices apart in one process.
  return createClient(backend.url, backend.keys.publishable, {
    auth: { persistSession: false, autoRefreshToken: false },
    global: { headers: { Authorization: `Bearer ${token}` } },
  });
}

/**
 * No filter by person: `.single()` gives data only for exactly one row, so `my_user` must hold the
 * caller's row and no other.
 */
const own = async (person: Person) => (await person.client.from('my_user').select('*').single()).data!;
/**
 * Reads through `users`, as one person looks at another. What is hidden comes back as null there,
 * not as an error.
 */
const seen = async (by: Person, person: Person) =>
  (await by.client.from('users').select('avatar_url, bio, last_seen, birthday').eq('id', person.id).single())
    .data!;

describe('the own row', () => {
  test.each(['phone', 'own_birthday', 'own_avatar_url', 'muted_keywords', 'text_size', 'timezone', '*'])(
    'nobody else reads %s, not even as a filter',
    async (column) => {
      // The cast is for the type checker only; the name under test is what gets sent.
      const read = await ben.client
        .from('users')
        .select(column as 'id')
        .eq('id', anna.id);
      // 42501 is Postgres's code for missing privilege: the column itself is refused, rather than
      // the row being left out.
      expect(read.error?.code).toBe('42501');
      if (column === '*') return;
      // A filter on a hidden column would tell whether it is filled without ever selecting it. `*`
      // is no column to filter by, so that case has ended above.
      const filtered = await ben.client
        .from('users')
        .select('id')
        .not(column as 'id', 'is', null);
      expect(filtered.error?.code).toBe('42501');
    },
  );

  test('its owner reads and writes all of it, others change nothing', async () => {
    const change = {
      phone: '+49 170 1',
      muted_keywords: 'spoiler',
      quick_reactions: ['👍'],
      snooze_until: null,
    };
    expect((await anna.client.from('users').update(change).eq('id', anna.id)).error).toBeNull();
    // The outcome of this write isn't looked at; the proof is that `display_name` is still "anna"
    // below.
    await ben.client.from('users').update({ display_name: 'Hacked' }).eq('id', anna.id);
    expect(await own(anna)).toMatchObject({ ...change, display_name: 'anna' });
    const profile = await anna.client.rpc('my_profile_row');
    expect(profile.data).toMatchObject({ username: 'anna', phone: '+49 170 1' });
  });

  test('marks, counters and quotas stay as they were, without an error', async () => {
    // One allowed field goes along with the forged ones. That `display_name` changes shows that
    // the write went through and only the rest was dropped.
    const { error } = await anna.client
      .from('users')
      .update({
        verified: true,
        is_bot: true,
        badges: ['founder'],
        profile_views_count: 999,
        storage_quota_mb: 99999,
        live_status: { status: 'available', message: 'forged' },
        display_name: 'Anna',
      })
      .eq('id', anna.id);
    expect(error).toBeNull();
    expect(await own(anna)).toMatchObject({
      verified: false,
      is_bot: false,
      badges: [],
      profile_views_count: 0,
      storage_quota_mb: 1024,
      live_status: { message: null },
      display_name: 'Anna',
    });
  });

  test('a photo, bio and last seen for some people only are gone for the rest, and come back', async () => {
    const lastSeen = '2026-01-02T03:04:05.678+00:00';
    await anna.client
      .from('users')
      .update({
        avatar_url: 'https://x.test/storage/v1/object/public/chat-media/a/a.jpg',
        bio: 'Hello',
        last_seen: lastSeen,
      })
      .eq('id', anna.id);
    // Ben has to see the values first, or the nulls further down would prove nothing.
    expect(await seen(ben, anna)).toMatchObject({
      avatar_url: 'https://x.test/storage/v1/object/public/chat-media/a/a.jpg',
      bio: 'Hello',
      last_seen: lastSeen,
    });

    await anna.client
      .from('users')
      .update({ show_photo_to: 'contacts_only', show_bio_to: 'nobody', show_last_seen: false })
      .eq('id', anna.id);
    expect(await seen(ben, anna)).toMatchObject({ avatar_url: null, bio: null, last_seen: null });
    // A write of something else must not take the hidden values for deleted ones.
    await anna.client.from('users').update({ occupation: 'Baker' }).eq('id', anna.id);
    // Hiding touches only what others get: the owner still reads the real values, also after a
    // write to another column.
    expect(await own(anna)).toMatchObject({
      avatar_url: 'https://x.test/storage/v1/object/public/chat-media/a/a.jpg',
      bio: 'Hello',
      last_seen: lastSeen,
    });

    // Photo and bio change while both are hidden. The new values must be kept unseen and show up
    // once everyone may look again.
    await anna.client.rpc('set_my_profile_private', {
      p_avatar_url: 'https://x.test/storage/v1/object/public/chat-media/a/b.jpg',
      p_bio: '',
    });
    await anna.client
      .from('users')
      .update({ show_photo_to: 'everyone', show_bio_to: 'everyone', show_last_seen: true })
      .eq('id', anna.id);
    // The new photo is there, the empty bio has become null, and the last seen, which the call
    // didn't mention, is the old one.
    expect(await seen(ben, anna)).toMatchObject({
      avatar_url: 'https://x.test/storage/v1/object/public/chat-media/a/b.jpg',
      bio: null,
      last_seen: lastSeen,
    });
  });

  test('a date of birth is for its owner, and has to be one', async () => {
    await anna.client.rpc('set_my_profile_private', { p_birthday: '1990-02-28' });
    expect((await own(anna)).birthday).toBe('1990-02-28');
    expect((await seen(ben, anna)).birthday).toBeNull();
    // February 1990 had 28 days, so the 30th is refused with words for the person, and the stored
    // 28th stays.
    const wrong = await anna.client.rpc('set_my_profile_private', { p_birthday: '1990-02-30' });
    expect(wrong.error?.message).toContain('valid date of birth');
    expect((await own(anna)).birthday).toBe('1990-02-28');
    await anna.client.rpc('set_my_profile_private', { p_clear_birthday: true });
    expect((await own(anna)).birthday).toBeNull();
  });

  test('an unknown time zone is dropped instead of breaking what reckons with it', async () => {
    await anna.client.from('users').update({ timezone: 'Europe/Berlin' }).eq('id', anna.id);
    expect((await own(anna)).timezone).toBe('Europe/Berlin');
    // The write isn't refused: null takes the place of the unknown zone, and "Europe/Berlin" is
    // not kept either.
    await anna.client.from('users').update({ timezone: 'Mars/Base' }).eq('id', anna.id);
    expect((await own(anna)).timezone).toBeNull();
  });
});

describe('signing up', () => {
  // Adds the auth row directly, with the form's fields as metadata. The random address rules out a
  // clash, so a rejection comes from the metadata alone.
  const signUp = (metadata: Record<string, unknown>) =>
    backend.sql('insert into auth.users (email, raw_user_meta_data) values ($1, $2) returning id', [
      `${randomUUID()}@example.com`,
      JSON.stringify(metadata),
    ]);

  test('makes the row from what the form sent, and records the terms', async () => {
    const carla = await backend.person('Carla.B', { birthday: '1999-12-31', terms_version: '2026-11-13' });
    // "Carla.B" is kept as "carla.b", and a setting the form didn't send has its default.
    expect(await own(carla)).toMatchObject({
      username: 'carla.b',
      birthday: '1999-12-31',
      text_size: 'medium',
    });
    expect((await carla.client.rpc('has_accepted_terms', { p_version: '2026-11-13' })).data).toBe(true);
    // Consent counts for one version: accepting 2026-11-13 says nothing about 2027-01-01.
    expect((await carla.client.rpc('has_accepted_terms', { p_version: '2027-01-01' })).data).toBe(false);
    await carla.client.rpc('accept_terms', { p_version: '2027-01-01', p_platform: 'android', p_build: 32 });
    // Accepting the same version twice must not fail, and platform and build may be left out.
    const again = await carla.client.rpc('accept_terms', { p_version: '2027-01-01' });
    expect(again.error).toBeNull();
    expect((await carla.client.rpc('has_accepted_terms', { p_version: '2027-01-01' })).data).toBe(true);
  });

  test('needs none of it', async () => {
    // The insert gives back one row, so the account exists. A name of spaces counts as no name.
    await expect(signUp({})).resolves.toHaveLength(1);
    await expect(signUp({ username: '  ' })).resolves.toHaveLength(1);
  });

  // The birthday is 1 January seventeen years back: in 2030 that is 2013-01-01, which makes 17 on
  // any day of the year. So the case holds whenever the tests run.
  test.each([
    ['a name taken in other letters', { username: 'ANNA' }, 'already taken'],
    ['a name with a space', { username: 'an na' }, 'letters, numbers'],
    ['somebody under age', { birthday: `${new Date().getFullYear() - 17}-01-01` }, '18 or older'],
    ['no real date', { birthday: '31.12.1999' }, 'valid date of birth'],
  ])('refuses %s with words for the person', async (_, metadata, words) => {
    await expect(signUp(metadata)).rejects.toThrow(words);
  });

  test('a name taken in other letters is refused later too', async () => {
    const { error } = await ben.client.from('users').update({ username: 'Anna' }).eq('id', ben.id);
    // 23505 is Postgres's code for a broken unique rule: "Anna" collides with the "anna" that is
    // there already.
    expect(error?.code).toBe('23505');
    expect((await own(ben)).username).toBe('ben');
  });
});

describe('devices', () => {
  // Reports a device and gives back the verdict, "ok" or "revoked". Without a token the field is
  // undefined and drops out of the JSON that is sent.
  const check = async (client: Client, device: string, token?: string) =>
    (
      await client.rpc('check_device_session', {
        p_device_id: device,
        p_label: device,
        p_platform: 'android',
        p_app_version: '1',
        p_push_token: token,
      })
    ).data;
  // Only devices that are still signed in, sorted so that lists can be compared.
  const devices = async (client: Client) =>
    (await client.from('user_sessions').select('*').is('revoked_at', null).order('device_id')).data!;

  test('one signed out from another is out at once, and may sign in again', async () => {
    const dora = await backend.person('dora');
    // Two sessions of one person, so that ending one can be told apart from ending both.
    const phone = await signIn(dora);
    const lost = await signIn(dora);
    expect(await check(phone, 'phone')).toBe('ok');
    expect(await check(lost, 'lost', 'token-of-lost')).toBe('ok');
    await lost.from('push_tokens').insert({ user_id: dora.id, token: 'token-of-lost' });

    const row = (await devices(phone)).find((device) => device.device_id === 'lost')!;
    // Knowing the row's id is not enough: ben is refused, while dora's other device may end it.
    expect((await ben.client.rpc('revoke_device_session', { p_id: row.id })).error).not.toBeNull();
    expect((await phone.rpc('revoke_device_session', { p_id: row.id })).error).toBeNull();

    // The token of the lost device is still within its hour, yet it gets a 401, because its
    // session has ended.
    const refused = await lost.from('my_user').select('id');
    expect(refused).toMatchObject({ status: 401, data: null });
    // The direct registration that follows a failed check must not undo it.
    const upsert = await lost
      .from('user_sessions')
      .upsert({ user_id: dora.id, device_id: 'lost' }, { onConflict: 'user_id,device_id' });
    expect(upsert.error).not.toBeNull();
    expect(await check(lost, 'lost')).toBe('revoked');
    expect(await devices(phone)).toMatchObject([{ device_id: 'phone' }]);
    // The push token goes with the device, so a lost phone gets no more notifications.
    expect(await backend.sql('select token from push_tokens where user_id = $1', [dora.id])).toEqual([]);

    // A new session may use the same device id again. The old session, asked just before, stays
    // revoked.
    const back = await signIn(dora);
    expect(await check(back, 'lost')).toBe('ok');
    expect(await devices(phone)).toHaveLength(2);
  });

  test('registering directly never brings a revoked device back', async () => {
    const eva = await backend.person('eva');
    const phone = await signIn(eva);
    const row = {
      user_id: eva.id,
      device_id: 'phone',
      device_label: 'Phone',
      platform: 'web',
      app_version: '1',
    };
    const target = { onConflict: 'user_id,device_id' };
    expect((await phone.from('user_sessions').upsert(row, target)).error).toBeNull();
    // Only the mark is set here, by SQL. The auth session lives on, so the phone can still send
    // the requests below.
    await backend.sql('update user_sessions set revoked_at = now() where user_id = $1', [eva.id]);
    // The same upsert now meets its own row and updates it. It passes without an error but must
    // leave `revoked_at` alone.
    expect((await phone.from('user_sessions').upsert(row, target)).error).toBeNull();
    expect(await devices(phone)).toEqual([]);
    // Clearing the mark outright is refused for lack of privilege on the column.
    const cleared = await phone.from('user_sessions').update({ revoked_at: null }).eq('user_id', eva.id);
    expect(cleared.error?.code).toBe('42501');
  });

  test('those left unused for longer than allowed are signed out, this one never', async () => {
    const fritz = await backend.person('fritz');
    const phone = await signIn(fritz);
    const old = await signIn(fritz);
    await check(phone, 'phone');
    await check(old, 'old');
    // Both devices are set 40 days back, also the one that asks next.
    await backend.sql(
      `update user_sessions set last_active = now() - interval '40 days' where user_id = $1`,
      [fritz.id],
    );
    // 40 days are within 182, so none is signed out. With 30 both are over the limit, but the
    // asking device is spared, which leaves one.
    expect((await phone.rpc('set_session_ttl', { p_days: 182 })).data).toBe(0);
    expect((await phone.rpc('set_session_ttl', { p_days: 30 })).data).toBe(1);
    expect(await check(old, 'old')).toBe('revoked');
    expect((await phone.from('my_user').select('auto_signout_inactive_days').single()).data).toEqual({
      auto_signout_inactive_days: 30,
    });
  });

  test('a phone that changes hands gets only its new owner’s messages', async () => {
    // The conflict target is the pair of person and token, so ben's upsert doesn't collide with
    // anna's row. The backend itself has to remove hers.
    await anna.client
      .from('push_tokens')
      .upsert({ user_id: anna.id, token: 'shared' }, { onConflict: 'user_id,token' });
    await ben.client
      .from('push_tokens')
      .upsert({ user_id: ben.id, token: 'shared' }, { onConflict: 'user_id,token' });
    expect(await backend.sql(`select user_id from push_tokens where token = 'shared'`)).toEqual([
      { user_id: ben.id },
    ]);
  });
});

describe('who may come in', () => {
  test('a sign-in that owes its second factor reads and writes nothing', async () => {
    const gina = await backend.person('gina');
    // A factor that was begun but never verified asks for nothing yet, so the simple sign-in still
    // reads its row.
    await backend.sql(
      `insert into auth.mfa_factors (user_id, factor_type, status) values ($1, 'totp', 'unverified')`,
      [gina.id],
    );
    const half = await signIn(gina);
    expect((await half.from('my_user').select('id')).data).toHaveLength(1);

    // From here the same session owes a second step. Reading, writing and calling functions all
    // have to answer with MFA01.
    await backend.sql(`update auth.mfa_factors set status = 'verified' where user_id = $1`, [gina.id]);
    const read = await half.from('my_user').select('id');
    expect(read).toMatchObject({ status: 403, error: { code: 'MFA01' }, data: null });
    expect((await half.from('users').update({ bio: 'in' }).eq('id', gina.id)).error?.code).toBe('MFA01');
    expect((await half.rpc('my_profile_row')).error?.code).toBe('MFA01');
    await backend.sql(`insert into push_tokens (user_id, token) values ($1, 'here'), ($1, 'elsewhere')`, [
      gina.id,
    ]);
    // The device check stays open to a half sign-in, and by naming "here" it tells which push
    // token belongs to this session.
    await half.rpc('check_device_session', { p_device_id: 'half', p_push_token: 'here' }).throwOnError();
    // The delete asks for both tokens, but only the session's own goes. A half sign-in can silence
    // its own phone and not the others.
    const stopped = await half.from('push_tokens').delete().eq('user_id', gina.id).select('token');
    expect(stopped.data).toEqual([{ token: 'here' }]);

    // Live events and files don't come by that door; their tables ask too.
    const { data: chat } = await anna.client.rpc('resolve_dm', { other_user: gina.id });
    await anna.client
      .from('messages')
      .insert({ conversation_id: chat!, sender_id: anna.id, content: 'Secret' });
    // Queries the database as gina with the given level and no HTTP in between, so only the rules
    // on the table decide.
    const heard = (aal: 'aal1' | 'aal2') =>
      backend.database.asUser({ role: 'authenticated', sub: gina.id, aal }, ({ query }) =>
        query('select content from messages'),
      );
    // An empty list, not an error: row rules leave the message out at aal1 and let it through at
    // aal2.
    expect(await heard('aal1')).toEqual([]);
    expect(await heard('aal2')).toEqual([{ content: 'Secret' }]);

    const full = await signIn(gina, 'aal2');
    expect((await full.from('my_user').select('id')).data).toHaveLength(1);
  });

  test('a suspended account sees why, signs out, and nothing else', async () => {
    const hugo = await backend.person('hugo');
    const read = () => hugo.client.from('users').select('id').eq('id', hugo.id);
    // Without a conversation the ban is for the whole account. The interval is added to now, so
    // "-1 day" makes one that is already over.
    const ban = (conversation: string | null, ends: string) =>
      backend.sql(
        `insert into user_bans (user_id, conversation_id, reason, expires_at) values ($1, $2, 'Spam', now() + $3::interval)`,
        [hugo.id, conversation, ends],
      );
    const { data: chat } = await hugo.client.rpc('resolve_dm', { other_user: ben.id });
    // Neither a ban from a single chat nor one that has run out may lock the account.
    await ban(chat, '1 day');
    await ban(null, '-1 day');
    expect((await read()).data).toHaveLength(1);

    await ban(null, '1 day');
    expect(await read()).toMatchObject({ status: 403, error: { code: 'PT403' } });
    expect((await hugo.client.rpc('my_profile_row')).error?.code).toBe('PT403');
    const bans = await hugo.client.from('user_bans').select('reason').is('conversation_id', null);
    // The expired ban and the running one; the ban from the chat is filtered out.
    expect(bans.data).toHaveLength(2);
    // Signing out has to take the push token away, so this delete must pass despite the ban.
    expect((await hugo.client.from('push_tokens').delete().eq('user_id', hugo.id)).error).toBeNull();
    // Nobody lifts their own ban, and nobody else learns of it.
    expect((await hugo.client.from('user_bans').delete().eq('user_id', hugo.id)).error).not.toBeNull();
    expect((await ben.client.from('user_bans').select('id').eq('user_id', hugo.id)).data).toEqual([]);
  });

  test('a visitor reads nothing and may only be refused for age', async () => {
    expect((await backend.visitor.from('users').select('id')).error).not.toBeNull();
    // Twelve at most on any day of the year.
    const child = `${new Date().getFullYear() - 12}-05-05`;
    expect(
      (await backend.visitor.rpc('record_age_rejection', { p_email: ' Kid@X.test ', p_dob: child })).error,
    ).toBeNull();
    await backend.visitor.rpc('record_age_rejection', { p_email: 'kid@x.test', p_dob: child });
    expect(await backend.sql('select email, tries from age_rejections')).toEqual([
      { email: 'kid@x.test', tries: 2 },
    ]);
  });
});

test('linked accounts are their owner’s, with one default at a time', async () => {
  const link = async (to: Person) =>
    (
      await anna.client
        .from('linked_accounts')
        .insert({ primary_user_id: anna.id, linked_user_id: to.id })
        .select('id')
        .single()
    ).data!.id;
  const [first, second] = [await link(ben), await link(backend.stranger)];
  // One after the other: when the second becomes the default, the first must lose the mark without
  // being asked to.
  for (const id of [first, second])
    await anna.client.from('linked_accounts').update({ is_default: true }).eq('id', id);
  const { data } = await anna.client
    .from('linked_accounts')
    .select('id, linked:users!linked_accounts_linked_user_id_fkey(username)')
    .eq('is_default', true);
  expect(data).toEqual([{ id: second, linked: { username: 'stranger' } }]);
  // Ben is the account linked to, yet the link shows only to anna, who made it.
  expect((await ben.client.from('linked_accounts').select('id')).data).toEqual([]);
});
