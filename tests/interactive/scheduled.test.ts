/*
 * Runs the features that act later or for coins against one real backend, through the same clients
 * and database functions that users and jobs call. The helpers insert a row as one person, ask for
 * due work to be sent, and then look at both ends: what still waits for the sender and what the
 * receiver can read. All tests share the same people, chat and database, so each message has its
 * own text to be counted by, and a setting that one test changes is put back before the next.
 */
import { afterAll, describe, expect, test } from 'vitest';
import { type Person, startBackend } from '../support/backend.ts';

// What happens later: scheduled messages, reminders, and posts that open for coins.

const backend = await startBackend();
afterAll(backend.stop);
const { anna, ben, stranger, sql } = backend;
const chat = (await anna.client.rpc('resolve_dm', { other_user: ben.id })).data!;

/**
 * The default time is a second ago, so the next dispatch finds the message due. Fields in `more`
 * are spread last and win over the defaults. A refused insert is thrown, which lets a test expect
 * a rejection.
 */
async function schedule(content: string, more: object = {}, by: Person = anna): Promise<string> {
  const row = {
    conversation_id: chat,
    sender_id: by.id,
    content,
    scheduled_for: new Date(Date.now() - 1000).toISOString(),
  };
  const { data, error } = await by.client
    .from('scheduled_messages')
    .insert({ ...row, ...more })
    .select('id')
    .single();
  if (!data) throw error;
  return data.id;
}
/**
 * `maybeSingle` gives null rather than an error when the row is gone, so callers must allow for
 * null.
 */
const waiting = async (id: string) =>
  (
    await anna.client
      .from('scheduled_messages')
      .select('scheduled_for, repeat_anchor, hold_reason')
      .eq('id', id)
      .maybeSingle()
  ).data;
/**
 * Counts as ben, so a message that he may not read would not count as arrived. `head` asks for the
 * number without the rows.
 */
const arrived = async (content: string) =>
  (await ben.client.from('messages').select('id', { count: 'exact', head: true }).eq('content', content))
    .count;
const dispatch = async ({ client }: Person = anna) =>
  (await client.rpc('dispatch_my_scheduled_messages')).data;

describe('scheduled messages', () => {
  test('a due message goes out once, however many ask for it', async () => {
    await schedule('happy birthday');
    // Three calls by anna race with the job that serves everybody. The job's answer is a list of
    // rows and never equals 1, so if the job wins, no entry passes the filter; hence at most one
    // instead of exactly one. The count at ben's end proves the single delivery.
    const sent = await Promise.all([dispatch(), dispatch(), sql('select run_scheduled_jobs()'), dispatch()]);
    expect(sent.filter((count) => count === 1).length).toBeLessThanOrEqual(1);
    expect(await arrived('happy birthday')).toBe(1);
  });

  test('nobody else sees or sends them', async () => {
    // An hour ahead, so the row stays in the table while the others try.
    const id = await schedule('surprise', { scheduled_for: new Date(Date.now() + 3_600_000).toISOString() });
    // Ben is the receiver, and still gets an empty list until the message is sent.
    expect((await ben.client.from('scheduled_messages').select('id')).data).toEqual([]);
    await expect(schedule('spam', {}, stranger)).rejects.toBeTruthy();
    expect(await dispatch(ben)).toBe(0);
    expect(await waiting(id)).toMatchObject({ hold_reason: null });
    expect(await arrived('surprise')).toBe(0);
  });

  test('a repeated one moves on from its first time', async () => {
    // Three days back on a daily repeat: the times at days 0 to 3 have all passed when the
    // dispatch runs, so the next is day 4. The missed days bring one message, not four.
    const started = new Date(Date.now() - 3 * 86_400_000).toISOString();
    const id = await schedule('good morning', { scheduled_for: started, repeat: 'daily', repeat_tz: 'UTC' });
    expect(await dispatch()).toBe(1);
    const next = (await waiting(id))!;
    expect(Date.parse(next.scheduled_for) - Date.parse(started)).toBe(4 * 86_400_000);
    // Only `scheduled_for` moves. The anchor keeps the first time, from which later ones can be
    // counted without drifting.
    expect(Date.parse(next.repeat_anchor!)).toBe(Date.parse(started));
    expect(await arrived('good morning')).toBe(1);
  });

  // Each row holds the test's name, the first time, the rhythm and the zone. In the first, 08:00Z
  // is nine o'clock in Berlin; a day later the clocks change and nine is 07:00Z, so adding 24
  // hours would give ten.
  const repeats: [string, string, string, string][] = [
    ['nine stays nine when summer time begins', '2026-03-28T08:00Z', 'daily', 'Europe/Berlin'],
    ['an unknown zone counts as UTC', '2026-03-28T08:00Z', 'weekly', 'Nowhere/Land'],
    ['months keep their day', '2025-01-31T08:00Z', 'monthly', 'UTC'],
  ];
  test.each(repeats)('%s', async (_, anchor, every, zone) => {
    const [row] = await sql<{ next: string }>('select next_repeat($1, $2, $3) as next', [
      anchor,
      every,
      zone,
    ]);
    const hour = (time: string | number, timeZone: string) =>
      new Date(time).toLocaleTimeString('en-GB', { timeZone, hour: '2-digit', minute: '2-digit' });
    // JavaScript throws a RangeError on an unknown zone, so the comparison itself has to use UTC
    // there.
    const real = zone.startsWith('Nowhere') ? 'UTC' : zone;
    expect(hour(row!.next, real)).toBe(hour(anchor, real));
    expect(Date.parse(row!.next)).toBeGreaterThan(Date.now());
  });

  test('what cannot go is held back with its reason', async () => {
    // A dispatch that sends nothing must leave the row in place, with the reason written on it.
    const held = async (content: string) => {
      const id = await schedule(content);
      expect(await dispatch()).toBe(0);
      return (await waiting(id))?.hold_reason;
    };
    await anna.client.from('users').update({ allow_automation: false }).eq('id', anna.id);
    expect(await held('paused')).toBe('paused');
    await anna.client.from('users').update({ allow_automation: true }).eq('id', anna.id);
    // The block stands before the next dispatch, so the message left over from the pause can't go
    // out then and spoil the expected 0.
    await ben.client.from('blocks').insert({ blocker_id: ben.id, blocked_id: anna.id });
    expect(await held('blocked')).toBe('cannot_post');
    await ben.client.from('blocks').delete().eq('blocked_id', anna.id);
  });
});

describe('reminders', () => {
  test('a recurring one reminds once each time and does not make up for a pause', async () => {
    // Ten days overdue on a daily rule. If the first run moved the time on by one day only, it
    // would still be nine days overdue and the second run would add another reminder.
    const past = new Date(Date.now() - 10 * 86_400_000).toISOString();
    const { data } = await anna.client
      .from('recurring_reminders')
      .insert({
        user_id: anna.id,
        title: 'Water the plants',
        rrule: 'FREQ=DAILY',
        anchor_at: past,
        next_fire_at: past,
      })
      .select('id')
      .single();
    await sql('select fire_reminders()');
    await sql('select fire_reminders()');
    const given = await anna.client
      .from('user_reminders')
      .select('title, notified_at')
      .eq('target_id', data!.id);
    expect(given.data).toEqual([{ title: 'Water the plants', notified_at: expect.any(String) }]);
    const enable = (enabled: boolean) =>
      anna.client
        .from('recurring_reminders')
        .update({ enabled })
        .eq('id', data!.id)
        .select('next_fire_at')
        .single();
    await enable(false);
    // Puts the time back while the reminder is off, as if it had come due during the pause.
    // Switching it on must then choose a time still to come.
    await sql('update recurring_reminders set next_fire_at = $1', [past]);
    expect(Date.parse((await enable(true)).data!.next_fire_at!)).toBeGreaterThan(Date.now());
    expect((await ben.client.from('user_reminders').select('id')).data).toEqual([]);
  });
});

describe('paid posts', () => {
  test('a post opens for who paid, and nobody pays twice', async () => {
    const made = await anna.client
      .from('conversations')
      .insert({ type: 'channel', name: 'Recipes', is_public: true })
      .select('id')
      .single();
    const channel = made.data!.id;
    await anna.client
      .from('conv_members')
      .insert({ conversation_id: channel, user_id: anna.id, role: 'admin' });
    await ben.client.rpc('join_public_chat', { conv: channel });
    // Both call with the same values, so only their roles in the channel can explain why ben is
    // refused and anna is not.
    const post = (who: Person) =>
      who.client.rpc('create_paid_post', {
        p_conversation: channel,
        p_teaser: 'The best soup',
        p_body: 'Leeks.',
        p_price: 30,
      });
    expect((await post(ben)).error).toBeTruthy();
    const id = (await post(anna)).data!;

    const read = async ({ client }: Person) => (await client.rpc('get_paid_post', { p_message: id })).data;
    const unlock = (price = 30) => ben.client.rpc('unlock_post', { p_message: id, p_expected_price: price });
    // Read by SQL, as it takes in everybody's wallet. The later comparison is exact, so a wallet
    // of any third person would fail it, too.
    const coins = async () =>
      Object.fromEntries(
        (await sql('select username, balance from coin_wallets join users on id = user_id')).map((row) => [
          row.username,
          row.balance,
        ]),
      );

    expect(await read(stranger)).toEqual({ paid: false });
    expect(await read(ben)).toMatchObject({ paid: true, price: 30, unlocked: false, body: null });
    expect((await unlock()).error?.message).toMatch(/insufficient coins/);
    expect(await read(ben)).toMatchObject({ unlocked: false });
    await sql('select move_coins($1, $2, 100)', [ben.id, 'purchase']);
    // The buyer names the price he expects. 20 against the real 30 is refused, so nobody is
    // charged a sum he didn't agree to.
    expect((await unlock(20)).error).toBeTruthy();
    // Two purchases at once: 100 − 30 leaves ben 70 and gives anna 30. A double charge would show
    // as 40 and 60.
    await Promise.all([unlock(), unlock()]);
    expect(await coins()).toEqual({ anna: 30, ben: 70 });
    expect(await read(ben)).toMatchObject({ unlocked: true, body: 'Leeks.', unlocks: 1 });
  });
});
