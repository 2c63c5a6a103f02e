/*
 * Checks the rights that the backend itself enforces, without any page: each person's client tries
 * what is allowed and what is not, and SQL run as the operator sets up what people can't. Anna,
 * Ben and a stranger share one database for the whole file; Anna and Ben have a direct chat, the
 * stranger has none with them. Code 42501 is Postgres for insufficient privilege, while rows
 * hidden by a policy come back as an empty list without an error. The last test deletes Anna, so
 * it has to stay at the end.
 */
import { randomUUID } from 'node:crypto';
import { afterAll, expect, test } from 'vitest';
import { type Person, startBackend } from '../support/backend.ts';

/**
 * Awaited at the top level, so people and chat exist before any test is registered.
 */
const backend = await startBackend();
afterAll(backend.stop);
const { anna, ben, stranger } = backend;
const chat = (await anna.client.rpc('resolve_dm', { other_user: ben.id })).data!;

test('a report goes to the team and comes back to its writer only', async () => {
  const report = { reporter_id: anna.id, target_user_id: ben.id, category: 'spam', reason: 'Ads' };
  const { data, error } = await anna.client.from('reports').insert(report).select('id').single();
  expect(error).toBeNull();
  // Ben is the one reported, and he must not learn of it: he gets an empty list. Filing the same
  // report in Anna's name is refused as well.
  expect((await ben.client.from('reports').select('id')).data).toEqual([]);
  expect((await ben.client.from('reports').insert(report)).error?.code).toBe('42501');
  // An error is expected here, not an update that quietly matches no rows, which would look like
  // success to the app.
  const decided = await anna.client.from('reports').update({ status: 'closed' }).eq('id', data!.id);
  expect(decided.error?.code).toBe('42501');
});

test('a warning doesn’t say by whom, and is acknowledged by the warned person alone', async () => {
  const [warning] = await backend.sql(
    `insert into user_warnings (user_id, reason) values ($1, 'Spam') returning id`,
    [anna.id],
  );
  // What Anna still has to acknowledge, read with her own rights.
  const unseen = async () =>
    (await anna.client.from('user_warnings').select('reason').is('seen_at', null)).data;
  // Rights on columns are checked before rows are looked at, so this holds even for a table
  // without a row for her.
  for (const [table, column] of [
    ['user_warnings', 'warned_by'],
    ['user_bans', 'banned_by'],
    ['reports', 'reviewer_id'],
  ] as const)
    expect((await anna.client.from(table).select(column)).error?.code, column).toBe('42501');
  // Ben's call may well succeed; what counts is that the warning stays unseen for Anna.
  await ben.client.rpc('acknowledge_warnings', { p_ids: [warning!.id] });
  expect(await unseen()).toEqual([{ reason: 'Spam' }]);
  await anna.client.rpc('acknowledge_warnings', { p_ids: [warning!.id] });
  expect(await unseen()).toEqual([]);
});

test('a data request is filed as pending, whatever is sent', async () => {
  const request = { user_id: anna.id, kind: 'export' };
  const filed = await anna.client
    .from('dsar_requests')
    .insert(request)
    .select('id, kind, status, requested_at')
    .single();
  expect(filed.data).toMatchObject({ kind: 'export', status: 'pending' });
  // Pending is not merely a default that a sender could override: naming another status gets the
  // whole request refused.
  expect(
    (await anna.client.from('dsar_requests').insert({ ...request, status: 'completed' })).error?.code,
  ).toBe('42501');
  expect((await ben.client.from('dsar_requests').select('id')).data).toEqual([]);
});

test('a chat lock counts wrong tries, waits, and is nobody else’s', async () => {
  /** As the app asks: once to have the try counted, and again for its answer. */
  const tried = async <Answer extends { data: unknown }>(ask: () => PromiseLike<Answer>) => {
    const first = await ask();
    return (first.data as { reason?: string } | null)?.reason === 'again' ? ask() : first;
  };
  const pin = async (name: 'verify_chat_pin' | 'remove_chat_pin', p_pin: string, by = anna) =>
    (await tried(() => by.client.rpc(name, { p_conversation: chat, p_pin }))).data;
  // Returns the whole answer, unlike the helper above, because a malformed PIN or a person outside
  // the chat comes back as an error, while a wrong current PIN comes back as data.
  const set = (p_pin: string, p_current_pin?: string, by = anna) =>
    tried(() => by.client.rpc('set_chat_pin', { p_conversation: chat, p_pin, p_current_pin }));

  expect(await pin('verify_chat_pin', '1234')).toEqual({ ok: false, reason: 'none' });
  expect((await set('12a4')).error?.message).toBe('Use 4 to 8 digits.');
  expect((await set('1234', undefined, stranger)).error?.message).toBe('You are not in this chat.');
  expect((await set('1234')).data).toEqual({ ok: true });
  // The lock belongs to one person in one chat, so Ben, in the same chat, has none.
  expect(await pin('verify_chat_pin', '1234', ben)).toEqual({ ok: false, reason: 'none' });
  // The cast is for the type checker alone; the request really names pin_hash, which even its
  // owner may not read.
  expect((await anna.client.from('user_pin_codes').select('pin_hash' as 'user_id')).error?.code).toBe(
    '42501',
  );
  expect((await anna.client.from('user_pin_codes').select('conversation_id')).data).toEqual([
    { conversation_id: chat },
  ]);

  // The tries are counted across functions: a wrong check leaves 4, then a change without the
  // current PIN leaves 3. The right PIN starts the count afresh, which is why the removals below
  // begin at 4 again.
  expect(await pin('verify_chat_pin', '0000')).toEqual({ ok: false, reason: 'wrong', left: 4 });
  expect((await set('5678')).data).toEqual({ ok: false, reason: 'wrong', left: 3 });
  expect(await pin('verify_chat_pin', '1234')).toEqual({ ok: true });
  for (const left of [4, 3, 2, 1]) expect(await pin('remove_chat_pin', '0000')).toMatchObject({ left });
  // The fifth wrong try in a row locks for about 300 seconds; a precision of -1 accepts anything
  // less than 5 away from that.
  expect(await pin('verify_chat_pin', '0000')).toEqual({
    ok: false,
    reason: 'locked',
    // Less the moment between the two requests.
    retry_after: expect.closeTo(300, -1),
  });
  // The right PIN has to wait too, or guessing would just go on.
  expect(await pin('verify_chat_pin', '1234')).toMatchObject({ ok: false, reason: 'locked' });

  // Ends the wait without sitting it out, since the next request comes after this moment.
  await backend.sql(`update user_pin_codes set locked_until = now()`);
  expect((await set('5678', '1234')).data).toEqual({ ok: true });
  expect(await pin('remove_chat_pin', '5678')).toEqual({ ok: true });
  expect(await pin('verify_chat_pin', '5678')).toEqual({ ok: false, reason: 'none' });
});

test('an absence shows to people one chats with while it lasts, until it is ended', async () => {
  const day = (offset: number) => new Date(Date.now() + offset * 86_400_000).toISOString();
  const away = { user_id: anna.id, starts_at: day(-1), ends_at: day(1), auto_reply: 'Back soon' };
  // The second absence begins in five days, so Ben must get one row and not two.
  await anna.client.from('ooo_messages').insert([away, { ...away, starts_at: day(5), ends_at: day(6) }]);
  const shown = async (by: Person) =>
    (await by.client.from('ooo_messages').select('auto_reply').eq('user_id', anna.id)).data;
  expect(await shown(ben)).toEqual([{ auto_reply: 'Back soon' }]);
  expect(await shown(stranger)).toEqual([]);
  // Ending is done by adding a row that is switched off and ends now. The first row was sent with
  // an end of tomorrow, yet it must no longer show.
  await anna.client.from('ooo_messages').insert({ ...away, ends_at: day(0), enabled: false });
  expect(await shown(ben)).toEqual([]);
});

test('what others did lands in the log, unless one doesn’t want to know', async () => {
  await ben.client.from('user_follows').insert({ follower_id: ben.id, followee_id: anna.id });
  // The order matters: the follow comes before activity is turned off and is logged, the like
  // comes after it and is not.
  await anna.client.from('notif_prefs').upsert({ user_id: anna.id, activity: false });
  await ben.client.from('profile_likes').insert({ liker_id: ben.id, user_id: anna.id });
  const { data } = await anna.client.from('notification_log').select('kind, title');
  expect(data).toEqual([{ kind: `follow:${ben.id}`, title: 'ben' }]);
  const forged = { user_id: anna.id, kind: 'follow' };
  expect((await ben.client.from('notification_log').insert(forged)).error?.code).toBe('42501');
});

test('files go into one’s own folder', async () => {
  // Runs as Anna whichever folder is given, so the folder is all that differs between the accepted
  // insert and the refused one.
  const add = (folder: string) =>
    backend.database.asUser({ role: 'authenticated', sub: anna.id }, ({ query }) =>
      query(`insert into storage.objects (bucket_id, name) values ('chat-media', $1)`, [
        `${folder}/${randomUUID()}.jpg`,
      ]),
    );
  await expect(add(anna.id)).resolves.toBeDefined();
  await expect(add(ben.id)).rejects.toThrow('row-level security');
});

test('coins only move on the backend, and never below nothing', async () => {
  const move = (delta: number) => backend.sql(`select move_coins($1, 'purchase', $2)`, [anna.id, delta]);
  await move(50);
  await move(-20);
  // The balance is 50 - 20 = 30, so taking 31 would leave -1. The refused move must leave no
  // trace: two transactions are expected below, not three.
  await expect(move(-31)).rejects.toThrow('insufficient coins');
  const { data } = await anna.client
    .from('coin_wallets')
    .select('balance, lifetime_earned, lifetime_spent')
    .single();
  expect(data).toEqual({ balance: 30, lifetime_earned: 50, lifetime_spent: 20 });
  expect((await anna.client.from('coin_transactions').select('delta')).data).toHaveLength(2);
  expect(
    (await anna.client.from('coin_wallets').update({ balance: 999 }).eq('user_id', anna.id)).error?.code,
  ).toBe('42501');
  expect((await ben.client.from('coin_wallets').select('balance')).data).toEqual([]);
  const call = { p_user: anna.id, p_kind: 'purchase', p_delta: 999 };
  // People can't call the function themselves, not even for their own wallet.
  expect((await anna.client.rpc('move_coins', call)).error).not.toBeNull();
});

test('an ad counts people once, not its owner, and ends when it has reached enough', async () => {
  const [ad] = await backend.sql(
    `insert into ads (owner_id, kind, title, reach_goal, status, starts_at)
     values ($1, 'product', 'Fresh bread', 2, 'active', now()) returning id`,
    [anna.id],
  );
  const track = (by: Person, p_kind: string) => by.client.rpc('track_ad_event', { p_ad: ad!.id, p_kind });
  // Two impressions and a click from one person raise the counters to 2 and 1, but the reach by
  // just 1. Anna's own impression changes nothing.
  for (const kind of ['impression', 'impression', 'click']) await track(ben, kind);
  await track(anna, 'impression');
  const row = async (by: Person) =>
    (await by.client.from('ads').select('impressions, clicks, reach_delivered, status').maybeSingle()).data;
  expect(await row(ben)).toEqual({ impressions: 2, clicks: 1, reach_delivered: 1, status: 'active' });
  // The second person brings the reach to its goal of 2, which completes the ad. Its owner still
  // sees it then, Ben doesn't.
  await track(stranger, 'impression');
  expect(await row(anna)).toMatchObject({ reach_delivered: 2, status: 'completed' });
  expect(await row(ben)).toBeNull();
});

test('a deleted account leaves nothing behind that names it', async () => {
  await anna.client
    .from('calendar_subscriptions')
    .insert({ user_id: anna.id, ics_url: 'https://x.test/a.ics' });
  await anna.client.from('messages').insert({ conversation_id: chat, sender_id: anna.id, content: 'Bye' });
  await backend.sql('delete from auth.users where id = $1', [anna.id]);
  // Asks the database which columns refer to a person, so a new table with such a foreign key is
  // checked without being listed here. It takes the first column of each key.
  const tables = await backend.sql<{ table: string; column: string }>(
    `select conrelid::regclass::text as table, attname as column from pg_constraint
     join pg_attribute on attrelid = conrelid and attnum = conkey[1]
     where contype = 'f' and confrelid = 'public.users'::regclass`,
  );
  for (const { table, column } of tables) {
    const left = await backend.sql(`select from ${table} where ${column} = $1`, [anna.id]);
    // The message names the column that still holds a row, which a bare empty-list mismatch
    // wouldn't tell.
    expect(left, `${table}.${column}`).toEqual([]);
  }
});
