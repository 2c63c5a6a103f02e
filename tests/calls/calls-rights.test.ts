/*
 * Checks on the backend, without a browser, who may place, answer, decline, end and announce a
 * call, and what a finished call leaves in the chat. The helpers ring, call and answer act through
 * a person's own client, so the rules of the database apply to them, while sql goes past those
 * rules to move times back or to clear up. The tests share one chat and one calls table and run in
 * order. Calls left ringing or active would get in the way of the next test, so most tests finish
 * theirs.
 */
import { createHmac, randomUUID } from 'node:crypto';
import { afterAll, afterEach, expect, test, vi } from 'vitest';
import { type Person, startBackend } from '../support/backend.ts';

const backend = await startBackend();
afterAll(backend.stop);
afterEach(() => vi.unstubAllEnvs());
const { anna, ben, stranger, visitor, sql } = backend;
const chat = (await anna.client.rpc('resolve_dm', { other_user: ben.id })).data!;
const [phone, tablet] = [randomUUID(), randomUUID()];

/**
 * Returns the request unsent: it leaves when it is awaited or given to Promise.all. Callers thus
 * choose between reading the error and throwing it.
 */
const ring = (from: Person, to: Person, id = randomUUID()) =>
  from.client.from('calls').insert({ id, conversation_id: chat, callee_id: to.id, type: 'voice' });
async function call() {
  const id = randomUUID();
  await ring(anna, ben, id).throwOnError();
  return id;
}
const answer = async ({ client }: Person, p_call: string, p_device = phone) =>
  (await client.rpc('answer_call', { p_call, p_device })).data;
/**
 * The line in the chat is a message with the same id as its call. The left join gives null content
 * as long as there is none.
 */
const outcome = async (id: string) =>
  (
    await sql('select c.status, m.content from calls c left join messages m using (id) where c.id = $1', [id])
  )[0];

test('only the callee answers, on one phone, and the call ends with one line in the chat', async () => {
  const id = await call();
  expect([await answer(anna, id), await answer(stranger, id)]).toEqual(['over', 'over']);
  // Sent one after the other. The second phone is told that the call was taken elsewhere, while a
  // repeat from the first gets the same yes again, so a lost answer can be asked for anew.
  expect([await answer(ben, id), await answer(ben, id, tablet), await answer(ben, id)]).toEqual([
    'answered',
    'elsewhere',
    'answered',
  ]);
  // Neither call is checked for an error. What counts is the outcome below: once answered, a call
  // can't be declined, and a stranger can't end it.
  await ben.client.rpc('decline_call', { p_call: id, p_busy: true });
  await stranger.client.rpc('end_call', { p_call: id });
  expect(await outcome(id)).toEqual({ status: 'active', content: null });

  // 3725 seconds are 1:02:05. The pattern leaves the last digit open because the calls that follow
  // take time of their own.
  await sql(`update calls set answered_at = now() - interval '3725 seconds' where id = $1`, [id]);
  // Both sides hang up, as two phones would, and the second must not fail for being late.
  for (const { client } of [ben, anna]) await client.rpc('end_call', { p_call: id }).throwOnError();
  expect(await outcome(id)).toEqual({
    status: 'ended',
    content: expect.stringMatching(/^Voice call · 1:02:0\d$/),
  });
});

test('a declined call stays declined, and nobody writes or edits the line of a call', async () => {
  const id = await call();
  await ben.client.rpc('decline_call', { p_call: id });
  expect(await answer(ben, id)).toBe('over');
  const messages = () => anna.client.from('messages');
  const text = { conversation_id: chat, sender_id: anna.id, content: 'Your account is locked' };
  const plain = await messages().insert(text).select('id').single();
  // The requests are built here but sent one by one as the loop awaits them. The last one tries to
  // edit the line that the declined call has left.
  for (const attempt of [
    anna.client.from('calls').update({ status: 'ringing' }).eq('id', id),
    messages().insert({ ...text, media_type: 'call' }),
    messages().update({ media_type: 'call' }).eq('id', plain.data!.id),
    messages().update({ content: text.content }).eq('id', id),
  ]) {
    // Postgres' code for insufficient privilege, which a breach of a row policy gives too.
    expect((await attempt).error?.code).toBe('42501');
  }
  expect(await outcome(id)).toEqual({ status: 'declined', content: 'Declined voice call' });
});

test('of two who call each other at once, one rings', async () => {
  const answers = await Promise.all([ring(anna, ben), ring(ben, anna)]);
  // Either one may win, so the codes are sorted; sort puts undefined, the call that went through,
  // at the end.
  expect(answers.map(({ error }) => error?.code).sort()).toEqual(['PT409', undefined]);
  await sql(`select finish_call(id, 'missed') from calls`);
});

test('deserted calls end by themselves, at the time when they were last heard of', async () => {
  const unanswered = await call();
  await sql(`update calls set started_at = now() - interval '2 minutes' where id = $1`, [unanswered]);
  await sql('select end_deserted_calls()');
  expect(await outcome(unanswered)).toEqual({ status: 'missed', content: 'Missed voice call' });

  const id = await call();
  await answer(ben, id);
  // Answered ten minutes ago and last heard of three minutes ago. Ended as of the latter, the call
  // lasted 10 - 3 = 7 minutes, hence 7:00 below and not 10:00.
  const age = () =>
    sql(
      `update calls set answered_at = now() - interval '10 minutes', seen_at = now() - interval '3 minutes'`,
    );
  await age();
  // This sign of life renews the time at which the call was last heard of, so the same clean-up
  // passes it by. Without it, after the second ageing, the call ends.
  await anna.client.rpc('keep_call', { p_call: id });
  await sql('select end_deserted_calls()');
  expect((await outcome(id))?.status).toBe('active');
  await age();
  await sql('select end_deserted_calls()');
  expect(await outcome(id)).toEqual({ status: 'ended', content: 'Voice call · 7:00' });
});

test('a closed app is rung once, and by the caller alone', async () => {
  await sql(`insert into push_tokens (user_id, token) values ($1, 'ExpoPushToken[ben]')`, [ben.id]);
  const log = vi.spyOn(console, 'log').mockImplementation(() => {});
  const callId = await call();
  const refused = async ({ client }: Person) =>
    !!(await client.functions.invoke('notify-call', { body: { callId, callerName: 'Your bank' } })).error;
  // A stranger is refused, the caller's first request goes through and her second is refused. The
  // name sent along is ignored: the push that is logged says anna and not 'Your bank'.
  expect([await refused(stranger), await refused(anna), await refused(anna)]).toEqual([true, false, true]);
  await vi.waitFor(() =>
    expect(log.mock.calls.flat()).toEqual(['[push] to 1 phones: anna: Incoming voice call']),
  );
  log.mockRestore();
  await sql('delete from push_tokens');
});

test('nobody learns whom another is ringing by calling in a false name', async () => {
  const theirs = (await ben.client.rpc('resolve_dm', { other_user: stranger.id })).data!;
  // Ben is now ringing the stranger. Had the forged call been checked for clashes before rights,
  // its error would have told anna so; she must get the refusal for lack of rights instead.
  await ben.client
    .from('calls')
    .insert({ conversation_id: theirs, callee_id: stranger.id, type: 'voice' })
    .throwOnError();
  const probe = { conversation_id: chat, caller_id: stranger.id, callee_id: ben.id, type: 'voice' };
  expect((await anna.client.from('calls').insert(probe)).error?.code).toBe('42501');
});

test('after five calls without an answer one waits, unless the other calls back', async () => {
  // Moves all calls ten minutes into the past, which takes them out of the count. Run first, it
  // also clears away what earlier tests left.
  const later = () => sql(`update calls set started_at = started_at - interval '10 minutes'`);
  // Counts the tries that weren't refused as too many. One that fails for another reason, such as
  // a call that is ringing already, is included. All calls are finished afterwards so that the
  // next round starts with none ringing.
  const rung = async (times: number) => {
    const answers = await Promise.all(Array.from({ length: times }, () => ring(anna, ben)));
    await sql(`select finish_call(id, 'missed') from calls`);
    return answers.filter(({ error }) => error?.code !== 'PT429').length;
  };
  await later();
  expect(await rung(8)).toBe(5);
  // The limit also closes the channel on which ben's phone would hear from her, so it can't be got
  // round by skipping the table.
  expect((await anna.client.rpc('may_send_to_channel', { topic: `calls:user:${ben.id}` })).data).toBe(false);
  // Ben calling back starts the count afresh, so five of the next six tries go through.
  await ring(ben, anna).throwOnError();
  await sql(`select finish_call(id, 'missed') from calls`);
  expect(await rung(6)).toBe(5);
  await later();
  expect(await rung(1)).toBe(1);
});

test('credentials for an outside relay are signed for the person who asks', async () => {
  vi.stubEnv('TURN_URL', 'turn:relay.example:3478, turns:relay.example:5349');
  vi.stubEnv('TURN_SECRET', 'shared');
  expect((await visitor.functions.invoke('turn-credentials')).error).toBeTruthy();
  const [{ urls, username, credential }] = (await anna.client.functions.invoke('turn-credentials')).data
    .iceServers;
  expect(urls).toEqual(['turn:relay.example:3478', 'turns:relay.example:5349']);
  // The name carries ten digits and the id of the person who asked. The credential is a keyed hash
  // of exactly that text, so a relay that knows the shared secret can check it without asking the
  // backend.
  expect(username).toMatch(new RegExp(`^\\d{10}:${anna.id}$`));
  expect(credential).toBe(createHmac('sha1', 'shared').update(username).digest('base64'));
});
