/*
 * Uses up daily allowances and other limits on purpose and checks where the backend stops a
 * person, and what it must still let them do. `leave` sets how much of a day remains, so that a
 * few rows reach the end, and `slowDown` makes small writes last as long as big ones. The tests
 * share one database, so many make a person of their own, whose allowance nobody else has touched.
 */
import { randomBytes, randomUUID } from 'node:crypto';
import { afterAll, expect, onTestFinished, test } from 'vitest';
import { type Person, startBackend } from '../support/backend.ts';

// What nobody can do without end.

const { anna, ben, stranger, admin, person, sql, stop } = await startBackend();
afterAll(stop);

/**
 * Using 0 asks for the count so far, and the difference is then used up in one go. With 1,000
 * bytes used and 10,240 to be left, it adds 209,715,200 − 1,000 − 10,240 = 209,703,960. Whatever a
 * test stores before this call therefore doesn't matter, but what it stores after does.
 */
const leave = ({ id }: Person, what: string, bytes: number) =>
  sql(`select use_today($1, $2, 200 * 1048576 - use_today($1, $2, 0) - $3)`, [id, what, bytes]);
const dm = async (one: Person, other: Person) =>
  (await one.client.rpc('resolve_dm', { other_user: other.id }).throwOnError()).data!;
const FULL = /stored a great deal today/;

/** Makes each row as slow as long texts would, until the test ends. */
async function slowDown(write: string, tables: string[], seconds: number) {
  await sql(`create function dawdle() returns trigger language plpgsql
    as 'begin perform pg_catalog.pg_sleep(${seconds}); return new; end'`);
  // `cascade` takes the triggers along with the function. It also runs when the test fails;
  // otherwise the tests after it would be slow and the next `create function` would clash.
  onTestFinished(async () => void (await sql('drop function dawdle cascade')));
  for (const table of tables)
    await sql(`create trigger dawdle before ${write} on ${table} for each row execute function dawdle()`);
}

test('a day’s allowance holds for many rows, for rows that grow, and through procedures', async () => {
  const hoarder = await person('hoarder');
  const { client, id } = hoarder;
  const chat = await dm(hoarder, anna);
  // One request with many rows, so the sum has to be checked and not just each row.
  const searches = (count: number) =>
    client.from('search_history').insert(Array(count).fill({ user_id: id, query: 'x' }));
  const { data: message } = await client
    .from('messages')
    .insert({ conversation_id: chat, sender_id: id, content: 'Hi' })
    .select('id')
    .single()
    .throwOnError();

  await leave(hoarder, 'bytes', 10 * 1024);
  // 20,000 random bytes make 40,000 characters, well over the 10,240 left. The message was small
  // when it was inserted, so it is the growth that has to be counted.
  const content = randomBytes(20_000).toString('hex');
  expect((await client.from('messages').update({ content }).eq('id', message.id)).error?.message).toMatch(
    FULL,
  );
  // The texts are one letter long, yet 11 rows don't fit into 10 KiB and 10 do: a row costs about
  // 1 KiB, however little is in it. That the 10 fit afterwards also shows that a refused write
  // uses up nothing.
  expect((await searches(11)).error?.message).toMatch(FULL);
  expect((await searches(10)).error).toBeNull();
  const poll = { p_conversation_id: chat, p_question: 'Why?', p_options: ['a', 'b'] };
  expect((await client.rpc('send_poll', poll)).error?.message).toMatch(FULL);
  // The same poll from Anna passes, so it was the hoarder's allowance that stopped it and not the
  // poll.
  expect((await anna.client.rpc('send_poll', poll)).error).toBeNull();

  // Turns today's counts into yesterday's, which no longer hold anybody back.
  await sql('update daily_uses set day = day - 1');
  expect((await searches(11)).error).toBeNull();
});

test('who has used it up can still block, report, leave and go', async () => {
  const full = await person('full');
  const { client, id } = full;
  // Puts both people into both groups, which returns four rows. Whichever comes first names one of
  // the groups to leave; the other is still joined when the account is deleted.
  const groups = await sql(
    `with made as (
      insert into conversations (type, name, created_by) values ('group', 'A', $1), ('group', 'B', $1) returning id
    ) insert into conv_members (conversation_id, user_id) select id, unnest($2::uuid[]) from made returning conversation_id`,
    [anna.id, [anna.id, id]],
  );
  await leave(full, 'bytes', 0);
  await client.from('blocks').insert({ blocker_id: id, blocked_id: ben.id }).throwOnError();
  await client.from('reports').insert({ reporter_id: id, category: 'spam' }).throwOnError();
  await client
    .from('conv_members')
    .delete()
    .match({ conversation_id: groups[0]!.conversation_id, user_id: id })
    .throwOnError();
  await client.rpc('delete_my_account').throwOnError();
  expect(await sql('select from users where id = $1', [id])).toEqual([]);
});

test('a long text counts whole, however well it packs', async () => {
  const writer = await person('writer');
  // 100,000 equal letters shrink to very little when stored. With 50,000 bytes left, the text is
  // refused only if its full length counts.
  const row = { conversation_id: await dm(writer, anna), sender_id: writer.id, content: 'a'.repeat(100_000) };
  await leave(writer, 'bytes', 50_000);
  expect((await writer.client.from('messages').insert(row)).error?.message).toMatch(FULL);
  const later = { ...row, scheduled_for: '2099-01-01' };
  expect((await writer.client.from('scheduled_messages').insert(later)).error?.message).toMatch(FULL);
});

test('clearing away what somebody else poured into a chat costs nothing of it', async () => {
  const flooded = await person('flooded');
  const conversation_id = await dm(stranger, flooded);
  const text = { conversation_id, content: 'Buy' };
  await stranger.client
    .from('messages')
    .insert(Array(20).fill({ ...text, sender_id: stranger.id }))
    .throwOnError();
  // At about 1 KiB a row, clearing 20 messages would cost far more than these 2 KiB. The person's
  // own message has to fit afterwards, so the clearing can't have been charged to them.
  await leave(flooded, 'bytes', 2048);
  await flooded.client.rpc('clear_history_for_me', { conv: conversation_id }).throwOnError();
  await flooded.client
    .from('messages')
    .insert({ ...text, sender_id: flooded.id })
    .throwOnError();
});

test('one person’s pile of due things has an end, and keeps neither the job nor the others waiting', async () => {
  const piler = await person('piler');
  // Gives the error for the messages and the one for the reminders, undefined where the rows were
  // taken.
  const pile = async ({ client, id }: Person, count: number, due: string) => {
    const conversation_id = (await client.rpc('resolve_dm', { other_user: stranger.id })).data!;
    const message = { conversation_id, sender_id: id, content: 'Due', scheduled_for: due };
    const reminder = { user_id: id, title: 'Due', rrule: 'FREQ=DAILY', next_fire_at: due };
    return [
      (await client.from('scheduled_messages').insert(Array(count).fill(message))).error?.message,
      (await client.from('recurring_reminders').insert(Array(count).fill(reminder))).error?.message,
    ];
  };
  // Two lots of 500 reach 1,000 in each table; the single row after them is one too many in both.
  await pile(piler, 500, '2020-01-01');
  await pile(piler, 500, '2020-01-01');
  expect(await pile(piler, 1, '2020-01-01')).toEqual(Array(2).fill(expect.stringContaining('up to 1,000')));
  // Anna's things fell due a year after the pile, so a job that simply took the oldest first would
  // have all of the pile ahead of hers.
  await pile(anna, 1, '2021-01-01');

  // At a hundredth of a second a row, 1,000 messages alone take ten seconds, and the reminders as
  // much again.
  await slowDown('insert', ['messages', 'user_reminders'], 0.01);
  await sql('select run_scheduled_jobs()');
  // Anna's message is out while some of the pile is still there: the job served both people and
  // stopped before it was through. How many are left depends on speed, hence `distinct`.
  expect(await sql('select distinct sender_id from scheduled_messages')).toEqual([{ sender_id: piler.id }]);
  // A daily reminder stays in the table with its next time, so being done shows in `next_fire_at`
  // and not in a missing row.
  expect(await sql('select distinct user_id from recurring_reminders where next_fire_at < now()')).toEqual([
    { user_id: piler.id },
  ]);
});

test('a write to many rows is given up before the database counts as stuck', async () => {
  const { client, id } = await person('editor');
  const conversation_id = (await client.rpc('resolve_dm', { other_user: anna.id })).data!;
  await client
    .from('messages')
    .insert(Array(25).fill({ conversation_id, sender_id: id, content: 'Short' }))
    .throwOnError();
  // 25 rows at a second each would take 25 seconds. The trigger comes after the inserts and is for
  // updates, so filling the chat stays quick.
  await slowDown('update', ['messages'], 1);
  const { error } = await client.from('messages').update({ content: 'Long' }).eq('sender_id', id);
  expect(error?.message).toBe('This is too much at once.');
});

test('link previews have an allowance of their own', async () => {
  // Fills the count named 'previews' and leaves Ben's 'bytes' alone.
  await leave(ben, 'previews', 0);
  const { response } = await ben.client.functions.invoke('link-preview', {
    body: { url: 'http://127.0.0.1/' },
  });
  expect(response?.status).toBe(429);
  // Nothing is stored for a request that was refused.
  expect(await sql('select from link_previews')).toEqual([]);
});

test('one person can’t run up the views of a profile or an ad', async () => {
  const [ad] = await sql(
    `insert into ads (owner_id, kind, title, status, reach_goal) values ($1, 'product', 'Bike', 'active', 500) returning id`,
    [anna.id],
  );
  // Of Ben's twelve rounds one profile view, ten impressions and three clicks count. The
  // stranger's single visit makes the second view.
  for (let i = 0; i < 12; i++) {
    await ben.client.rpc('bump_profile_view', { target: anna.id }).throwOnError();
    for (const p_kind of ['impression', 'click'])
      await ben.client.rpc('track_ad_event', { p_ad: ad!.id, p_kind });
  }
  await stranger.client.rpc('bump_profile_view', { target: anna.id });
  expect(
    await sql('select profile_views_count, impressions, clicks from ads join users u on u.id = owner_id'),
  ).toEqual([{ profile_views_count: 2, impressions: 10, clicks: 3 }]);
});

test('a stranger can’t bury somebody in shared things; a contact may share more', async () => {
  const docs = await sql(
    `insert into live_documents (owner_id) select $1 from generate_series(1, 21) returning id`,
    [stranger.id],
  );
  const share = (some: typeof docs) =>
    stranger.client
      .from('live_doc_collaborators')
      .insert(some.map(({ id }) => ({ document_id: id, user_id: ben.id })));
  // 20 of the 21 documents pass in one request, and the one held back is the 21st. Once Ben
  // follows the stranger, that same document goes through.
  expect((await share(docs.slice(1))).error).toBeNull();
  expect((await share(docs.slice(0, 1))).error?.message).toMatch(/shared a lot/);
  await ben.client
    .from('user_follows')
    .insert({ follower_id: ben.id, followee_id: stranger.id })
    .throwOnError();
  expect((await share(docs.slice(0, 1))).error).toBeNull();
});

test('time on a task is a day at most, unless a timer really ran for longer', async () => {
  const [project] = await sql(`insert into projects (owner_id, name) values ($1, 'Shed') returning id`, [
    anna.id,
  ]);
  const [task] = await sql(`insert into project_tasks (project_id, title) values ($1, 'Roof') returning id`, [
    project!.id,
  ]);
  const at = (hours: number) => new Date(Date.now() + hours * 3_600_000).toISOString();
  const entries = () => anna.client.from('task_time_entries');
  // Gives the error's code, or undefined when the entry was taken. Without `to` the timer is left
  // running.
  const log = async (from: number, to?: number) =>
    (
      await entries().insert({
        task_id: task!.id,
        started_at: at(from),
        ended_at: to === undefined ? null : at(to),
      })
    ).error?.code;
  // 900,000 hours are more than a hundred years. The four are a span that long, a timer running
  // since then, an end that far ahead, and an end before the start. 23514 is PostgreSQL's code for
  // a failed check.
  expect([
    await log(-900_000, 0),
    await log(-900_000),
    await log(0, 900_000),
    await log(0, -900_000),
  ]).toEqual(Array(4).fill('23514'));
  // From 500 to 476 hours ago is 24 hours exactly, which is still allowed.
  expect(await log(-500, -476)).toBeUndefined();
  // The condition on the start picks the entry just made. Ending it now would make it 500 hours
  // long, and taking its end away would turn it back into a running timer; neither is allowed.
  const stretch = (ended_at: string | null) => entries().update({ ended_at }).lt('started_at', at(-400));
  expect([(await stretch(at(0))).error?.code, (await stretch(null)).error?.code]).toEqual(['23514', '23514']);
  expect(await log(0)).toBeUndefined();
  // Nobody can wait nine days here, so the running timer's start is moved back. Stopping it gives
  // 216 hours, which pass because it was running until then.
  await sql(`update task_time_entries set started_at = now() - interval '9 days' where ended_at is null`);
  expect(
    (
      await entries()
        .update({ ended_at: at(0) })
        .is('ended_at', null)
    ).error,
  ).toBeNull();
});

test('a suspension ends the person’s call and frees their seat', async () => {
  const rude = await person('rude');
  const call = { id: randomUUID(), conversation_id: await dm(rude, anna), callee_id: anna.id, type: 'voice' };
  await rude.client.from('calls').insert(call).throwOnError();
  await anna.client.rpc('answer_call', { p_call: call.id, p_device: randomUUID() }).throwOnError();
  const p_room = (await ben.client.rpc('start_room', { p_kind: 'voice' }).throwOnError()).data!;
  for (const { client } of [ben, rude]) await client.rpc('join_room', { p_room, p_device: randomUUID() });
  // Looks at all rooms, for people who haven't left.
  const seated = () => sql('select user_id from voice_room_participants where left_at is null');
  expect(await seated()).toHaveLength(2);

  await admin.rpc('ban_user', { p_user: rude.id, p_reason: 'Threats' }).throwOnError();
  expect(await sql('select status from calls')).toEqual([{ status: 'ended' }]);
  // Ben keeps his seat: the suspension ends what the suspended person was in, not the room for the
  // others.
  expect(await seated()).toEqual([{ user_id: ben.id }]);
});
