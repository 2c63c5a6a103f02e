/*
 * Plays somebody who calls a procedure, reads its answer and then undoes the transaction, and
 * checks that nothing worth knowing was in that answer. The helper peek does this with raw
 * statements in the role of a signed-in person, while calls through the client stay in force. Most
 * tests compare the two: what a peek shows before something has been committed, and what is shown
 * afterwards. They share one chat between anna and ben.
 */
import { afterAll, expect, test } from 'vitest';
import type { Queries } from '../../server/database.ts';
import { type Person, startBackend } from '../support/backend.ts';

// A hosted project lets a request fail after its procedure has answered, with the answer in the error: a cast does it.
// So whatever is counted or told once must hold against somebody who reads every answer and then rolls back.

const { anna, ben, person, sql, database, url, keys, stop } = await startBackend();
afterAll(stop);
const chat = (await anna.client.rpc('resolve_dm', { other_user: ben.id })).data!;

/** What somebody learns from these statements, or from the error that they end in. Nothing of it stays. */
async function peek({ id }: Person, ...statements: string[]): Promise<string> {
  const learnt: unknown[] = [];
  const run = async ({ query }: Queries) => {
    // Answers are gathered outside the transaction, so they outlive the rollback. A statement that
    // fails ends the loop, and its message becomes the last entry in place of 'rolled back'.
    for (const statement of statements) learnt.push(await query(statement));
    throw new Error('rolled back');
  };
  await database.asUser({ role: 'authenticated', sub: id }, run).catch((error) => learnt.push(error.message));
  return JSON.stringify(learnt);
}

test.each([
  `verify_chat_pin('${chat}', 'PIN')`,
  `remove_chat_pin('${chat}', 'PIN')`,
  `set_chat_pin('${chat}', '9999', 'PIN')`,
])('the right PIN looks like a wrong one: %s', async (call) => {
  // Starts each case without PINs or earlier tries, since the three cases use the same chat.
  await sql('delete from user_pin_codes');
  await anna.client.rpc('set_chat_pin', { p_conversation: chat, p_pin: '1234' }).throwOnError();
  // One try that was paid for opens the way for no other.
  await anna.client.rpc('verify_chat_pin', { p_conversation: chat, p_pin: '5555' }).throwOnError();
  // Both statements run in one transaction, so the second would show whether the first had changed
  // anything, such as a PIN already removed. The placeholder is replaced once per call; for
  // set_chat_pin that is the old PIN, while the new one stays 9999.
  const tries = (pin: string) => peek(anna, ...Array(2).fill(`select ${call.replace('PIN', pin)} as answer`));
  // Compares the whole transcript, errors included, so that a difference in wording would also
  // give the right PIN away.
  expect(await tries('1234')).toBe(await tries('0000'));
  expect(await tries('1234')).toContain('again');
});

test('a quiz keeps its answer until the vote stands', async () => {
  const { data } = await anna.client.rpc('send_poll', {
    p_conversation_id: chat,
    p_question: 'Which?',
    p_options: ['This', 'That'],
    p_settings: { quiz: true, correct_index: 1, explanation: 'Because of the tide' },
  });
  const { poll_id } = data as { poll_id: string };
  // The first option is a wrong answer, as correct_index points at the second. The explanation may
  // therefore be shown after the vote, but not because the vote was right.
  const [option] = await sql('select id from poll_options where poll_id = $1 and position = 0', [poll_id]);
  const vote = `select vote_poll('${poll_id}', '{${option!.id}}')`;
  // The vote inside peek is undone, so the real one that follows is still ben's first. After that,
  // voting again may show the explanation even in a transaction that rolls back.
  expect(await peek(ben, vote)).toMatch(/"explanation":null.*"correct_option_id":null/);
  await ben.client.rpc('vote_poll', { p_poll_id: poll_id, p_option_ids: [option!.id] }).throwOnError();
  expect(await peek(ben, vote)).toContain('tide');
});

test('opening a view-once photo tells nothing, and backup codes are out of reach', async () => {
  const photo = { media_url: `view-once:${anna.id}/secret.jpg`, media_type: 'image', view_once: true };
  const { data } = await anna.client
    .from('messages')
    .insert({ conversation_id: chat, sender_id: anna.id, ...photo })
    .select('id')
    .single()
    .throwOnError();
  expect(await peek(ben, `select open_view_once('${data.id}')`)).toBe(
    '[[{"open_view_once":""}],"rolled back"]',
  );
  expect(await peek(ben, `select spend_recovery_code('${ben.id}', 'x')`)).toMatch(/permission denied/);
});

test('a number is looked up only once it has been counted for good', async () => {
  await sql(`update users set phone = '+491715550100' where id = $1`, [anna.id]);
  const announce = `select announce_numbers('{+491715550100}')`;
  const lookups = [
    `select id from find_registered_contacts('{+491715550100}')`,
    `select id from search_users('+491715550100')`,
  ];
  // Announcing and looking up in the same transaction is refused, because the rollback would take
  // the count back along with it. Once the announcement is committed, the same lookups find anna,
  // even from within a peek.
  for (const lookup of lookups) expect(await peek(ben, announce, lookup)).toMatch(/not announced/);
  await ben.client.rpc('announce_numbers', { p_numbers: ['+491715550100'] }).throwOnError();
  for (const lookup of lookups) expect(await peek(ben, lookup)).toContain(anna.id);
});

test('whether a number is taken is told only to a change that stays, and not without end', async () => {
  const [holder, prober] = [await person('holder'), await person('prober')];
  const [taken, free] = ['+491715550200', '+491715550201'];
  // The holder can't be found by phone, so a refused change would be the one way left to learn
  // that the number is in use.
  await sql('update users set phone = $2, discoverable_by_phone = false where id = $1', [holder.id, taken]);
  const trying = (phone: string) => peek(prober, `update users set phone = '${phone}' where id = auth.uid()`);
  expect(await trying(taken)).toBe(await trying(free));

  const { data } = await prober.client.auth.getSession();
  // The header asks the REST interface to carry out the change and then undo it, which would be
  // the same trick as peek without any SQL. The request must be refused for that reason and not
  // say that the number is taken.
  const tryOut = await fetch(`${url}/rest/v1/users?id=eq.${prober.id}`, {
    method: 'PATCH',
    headers: {
      apikey: keys.publishable,
      authorization: `Bearer ${data.session!.access_token}`,
      'content-type': 'application/json',
      prefer: 'tx=rollback',
    },
    body: JSON.stringify({ phone: taken }),
  });
  expect((await tryOut.json()).message).toMatch(/can't be rolled back/);

  const claim = async (phone: string) =>
    (await prober.client.from('users').update({ phone }).eq('id', prober.id)).error?.message;
  expect(await claim(taken)).toMatch(/belongs to another account/);
  // Ten free numbers in a row are accepted after the one refusal. From then on a taken and a free
  // number get the same answer, so trying further tells nothing.
  for (let i = 0; i < 10; i++) expect(await claim(`+49171555030${i}`)).toBeUndefined();
  expect([await claim(taken), await claim(free)]).toEqual(
    Array(2).fill(expect.stringMatching(/Too many numbers/)),
  );
  expect(await claim('')).toBeUndefined();
});
