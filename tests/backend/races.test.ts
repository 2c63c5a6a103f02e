/*
 * Lets a second request arrive while something else is still being decided, and checks that the
 * answer is the same as if they had come in turn. Two tests hold a deletion open inside a
 * transaction until a rival insert waits for its lock; they share the channel, the direct chat and
 * the two members made at the top. The last one sends forty guesses at once and runs without a
 * Postgres server too.
 */
import { randomUUID } from 'node:crypto';
import { afterAll, expect, test } from 'vitest';
import { type Person, startBackend } from '../support/backend.ts';

// Requests that run side by side, which only a Postgres server allows.

const onPostgres = test.runIf(process.env.TEST_DATABASE_URL);
const { anna, ben, database, sql, stop } = await startBackend();
afterAll(stop);
/**
 * Anna creates the channel and ben merely joins it, which the refusals expected below depend on.
 */
const [channel] = await sql(
  `with made as (
      insert into conversations (type, name, created_by, is_public) values ('channel', 'News', $1, true) returning id
    ) insert into conv_members (conversation_id, user_id) select id, unnest($2::uuid[]) from made returning conversation_id`,
  [anna.id, [anna.id, ben.id]],
);
const conversation_id = channel!.conversation_id as string;
const dm = (await ben.client.rpc('resolve_dm', { other_user: anna.id })).data!;

/** Sends the request while a deletion of the same person is under way, which ends once the request waits for it. */
async function duringDeletion<T>({ id }: Person, deletion: string, request: PromiseLike<T>): Promise<T> {
  let answer: PromiseLike<T> | undefined;
  await database.asUser({ role: 'authenticated', sub: id }, async ({ query }) => {
    await query(deletion);
    // The client's requests are lazy and leave when then is called, so this one starts after the
    // deletion has run but before its transaction ends.
    answer = request.then((reply) => reply);
    const waiting = () =>
      sql(`select from pg_stat_activity where datname = current_database() and wait_event_type = 'Lock'`);
    // One session waiting for a lock shows that the request has met the deletion. Returning
    // earlier would let the two run one after the other, and the test would prove nothing.
    await expect.poll(waiting, { timeout: 20_000 }).toHaveLength(1);
  });
  // Awaited by the caller after the transaction is over. Inside it, the request would wait for the
  // deletion and the deletion for the request.
  return answer!;
}

onPostgres('the id of a message that is being deleted opens no other chat', async () => {
  const message = { id: randomUUID(), sender_id: ben.id, content: 'We have moved' };
  await ben.client
    .from('messages')
    .insert({ ...message, conversation_id: dm })
    .throwOnError();
  // The insert reuses the id of the vanishing message but names the channel, so it must be judged
  // by the channel's rules and not by those of the chat where ben may write.
  const { error } = await duringDeletion(
    ben,
    `delete from messages where id = '${message.id}'`,
    ben.client.from('messages').insert({ ...message, conversation_id }),
  );
  expect(error?.message).toBe('Only admins can post here.');
});

onPostgres('a subscriber who is just leaving doesn’t come back as an admin', async () => {
  const { error } = await duringDeletion(
    ben,
    `delete from conv_members where conversation_id = '${conversation_id}' and user_id = '${ben.id}'`,
    ben.client.from('conv_members').insert({ conversation_id, user_id: ben.id, role: 'admin' }),
  );
  expect(error?.message).toBe('Only the group owner can make or remove admins.');
});

test('many tries at a PIN at once are five tries', async () => {
  await anna.client.rpc('set_chat_pin', { p_conversation: dm, p_pin: '1234' }).throwOnError();
  const ask = async (p_pin: string) =>
    (await anna.client.rpc('verify_chat_pin', { p_conversation: dm, p_pin }).throwOnError()).data;
  // The guesses run from 2000 to 2039, so none is the right 1234. Five are answered as tries and
  // the rest are turned away, after which even the right PIN finds the chat locked.
  const answers = await Promise.all(Array.from({ length: 40 }, (_, i) => ask(String(2000 + i))));
  expect(answers.filter((answer) => JSON.stringify(answer).includes('again'))).toHaveLength(5);
  expect(await ask('1234')).toMatchObject({ reason: 'locked' });
});
