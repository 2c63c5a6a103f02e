/*
 * Runs twenty copies of the app against one backend and follows what Anna writes to the rows,
 * banners and threads of the others. The requests of all phones are gathered in one place, so a
 * test can empty that record, let something happen and compare what it cost. Most checks look at
 * Ben's app, whose unread count carries on from test to test, so the tests depend on their order.
 */
import { afterAll, expect, test, vi } from 'vitest';
import { type Person, startBackend } from '../support/backend.ts';
import { buildApp, type Phone, phoneMaker, takeRequests } from '../support/crowd/phones.ts';

// A group of twenty, each with the app running: what they see of a message, and what that costs.

const backend = await startBackend();
const { anna, ben, stranger, sql } = backend;
const members = [anna, ben];
// Anna and Ben stay at the front, and phones and apps keep this order: index 0 is Anna and index 1
// is Ben throughout. The others are called member2 to member19.
while (members.length < 20) members.push(await backend.person(`member${members.length}`));

const post = async ({ client, id }: Person, chat: string, content: string) => {
  const message = { conversation_id: chat, sender_id: id, content };
  return (await client.from('messages').insert(message).select('id').single().throwOnError()).data.id;
};

const [{ id: group }] = (await sql(
  `insert into conversations (type, name, created_by) values ('group', 'Choir', $1) returning id`,
  [anna.id],
)) as [{ id: string }];
// `unnest` turns the list of ids into rows, so one statement adds all twenty.
await sql('insert into conv_members (conversation_id, user_id) select $1, unnest($2::uuid[])', [
  group,
  members.map(({ id }) => id),
]);
// Written before any app starts, so it is already waiting unread and makes the next message Ben's
// second.
await post(anna, group, 'Welcome');

const makePhone = phoneMaker(await buildApp(), backend.url);
/**
 * Each phone takes over the session of the person's client and so is signed in as the same person.
 */
const phones = await Promise.all(
  members.map(async ({ client }) => makePhone((await client.auth.getSession()).data.session!)),
);
// In turn: on a busy machine twenty starts at once outlast the time limit of a request.
const apps: Awaited<ReturnType<Phone['start']>>[] = [];
for (const phone of phones) apps.push(await phone.start(phone.id));
afterAll(async () => {
  // The apps stop first, so that none is still running when its backend goes away.
  await Promise.all(apps.map((app) => app.stop()));
  await backend.stop();
});

const bens = apps[1]!;
/**
 * For a chat that is not in the list yet the fields are undefined instead of an error, so a poll
 * can wait for the row. The unread mark and the count come from two parts of the state, and the
 * tests compare both.
 */
const rowOf = (chat: string) => {
  const { main, states } = bens.inbox.getState();
  const row = main.rows.find(({ conversation }) => conversation.id === chat);
  return {
    line: row?.conversation.last_message_preview,
    isUnread: row?.isUnread,
    unread: states.get(chat)?.unread,
  };
};

test('a message reaches rows, banners and kept threads without a question; who reads it marks it once', async () => {
  // The last two phones have the group open, so they read the message on arrival, while Ben and
  // the others stay outside it.
  const readers = apps.slice(-2).map((app) => app.open({ id: group, convType: 'group' }));
  // Throws away the requests made so far, or they would be counted with the cost of the message.
  await takeRequests(phones);
  await phones[0]!.queries.sendMessage(group, anna.id, 'Rehearsal at eight');
  for (const app of apps.slice(1, -2))
    await vi.waitFor(() => expect(app.banners).toEqual(['anna in Choir: Rehearsal at eight']));
  for (const chat of readers)
    await vi.waitFor(() => expect(chat.getState().messages.at(-1)?.content).toBe('Rehearsal at eight'));

  // One request to send and one from each of the two readers. The seventeen other phones show the
  // banner without asking the backend for anything.
  expect(await takeRequests(phones)).toEqual(['messages', 'rpc/mark_chat_read', 'rpc/mark_chat_read']);
  expect(rowOf(group)).toEqual({ line: 'Rehearsal at eight', isUnread: true, unread: 2 });
  expect(bens.threadOf(group)).toMatchObject([
    { content: 'Welcome' },
    { content: 'Rehearsal at eight', users: { username: 'anna' } },
  ]);
});

test('the row follows when its newest message is edited, then deleted', async () => {
  const id = await post(anna, group, 'Bring cake');
  // The two unread messages and this one make 3. The edit leaves the count alone, while the
  // deletion takes it back to 2 and brings the earlier line into the row.
  await expect.poll(() => rowOf(group)).toMatchObject({ line: 'Bring cake', unread: 3 });
  await anna.client.from('messages').update({ content: 'Bring tea' }).eq('id', id).throwOnError();
  await expect.poll(() => rowOf(group)).toMatchObject({ line: 'Bring tea', unread: 3 });
  await anna.client.from('messages').delete().eq('id', id).throwOnError();
  await expect.poll(() => rowOf(group)).toMatchObject({ line: 'Rehearsal at eight', unread: 2 });
  expect(bens.threadOf(group)?.map((message) => message.id)).not.toContain(id);
});

test.each(['mark_chat_read', 'clear_history_for_me'] as const)(
  '%s on another device leaves the row read',
  async (how) => {
    // The name of the procedure serves as the text, so each round waits for a line of its own and
    // cannot be satisfied by the one before.
    await post(anna, group, how);
    await expect.poll(() => rowOf(group)).toMatchObject({ line: how, isUnread: true });
    // Ben's client is separate from his running app and plays the other device.
    await ben.client.rpc(how, { conv: group }).throwOnError();
    await expect.poll(() => rowOf(group)).toMatchObject({ isUnread: false, unread: 0 });
  },
);

test('a chat muted on another device brings no banner; the first words of a new chat do, however quick', async () => {
  const mine = { conversation_id: group, user_id: ben.id };
  await ben.client.from('conv_members').update({ muted_until: '2099-01-01' }).match(mine).throwOnError();
  await takeRequests(phones);
  // Empties the same array instead of setting a new one, because the app goes on adding to it.
  bens.banners.length = 0;
  await post(anna, group, 'Hush');
  // Chat, members and first message become visible together when the transaction ends, so the
  // message belongs to a chat Ben's app has not met before.
  const direct = await backend.database.transaction(async ({ query }) => {
    const [chat] = await query<{ id: string }>(`insert into conversations (type) values ('dm') returning id`);
    await query('insert into conv_members (conversation_id, user_id) values ($1, $2), ($1, $3)', [
      chat!.id,
      stranger.id,
      ben.id,
    ]);
    await query(`insert into messages (conversation_id, sender_id, content) values ($1, $2, 'Hello')`, [
      chat!.id,
      stranger.id,
    ]);
    return chat!.id;
  });
  // Only the greeting is there, which shows as well that Hush in the muted group brought no
  // banner.
  await expect.poll(() => bens.banners).toEqual(['stranger: Hello']);
  await post(stranger, direct, 'Anybody there?');
  await expect.poll(() => bens.banners).toEqual(['stranger: Hello', 'stranger: Anybody there?']);
  await expect.poll(() => rowOf(direct)).toMatchObject({ line: 'Anybody there?', unread: 2 });
});

test('a row counts all members of a large group, and unread messages up to a thousand', async () => {
  await sql(
    `insert into auth.users (id, email)
     select gen_random_uuid(), 'singer' || n || '@example.com' from generate_series(1, 101) n`,
  );
  await sql(
    `insert into conv_members (conversation_id, user_id) select $1, id from auth.users where email like 'singer%'`,
    [group],
  );
  const rows = await phones[1]!.queries.getInboxOrNull(ben.id, false, { limit: 50 });
  // The twenty from the start and the 101 singers make 121.
  expect(rows?.find(({ conversation }) => conversation.id === group)?.group_size).toBe(121);

  const [chat] = await sql<{ id: string }>(
    `insert into conversations (type, name) values ('group', 'Loud') returning id`,
  );
  await sql(
    `insert into messages (conversation_id, content) select $1, 'Line ' || n from generate_series(1, 1005) n`,
    [chat!.id],
  );
  await sql('insert into conv_members (conversation_id, user_id) values ($1, $2)', [chat!.id, ben.id]);
  // There are 1005 lines, and the count stops at 1000. Ben joined after they were written, yet
  // they count as unread for him.
  expect((await phones[1]!.queries.getChatListState())?.get(chat!.id)?.unread).toBe(1000);
});
