import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import * as ai from '@/queries/assistant/ai';
import * as chats from '@/queries/assistant/chats';
import { refused } from '../everyday/answers.ts';
import { startBackend } from '../support/backend.ts';
import { as } from '../support/phone.ts';
import { startProvider } from './provider.ts';

// vitest lifts this above the imports, so the query modules get the replacement from the start.
vi.mock('@/lib/backend/supabase', () => import('../support/phone.ts'));

const { anna, ben, stranger, sql, stop } = await startBackend();
const provider = await startProvider();
afterAll(stop);
afterAll(provider.stop);
beforeEach(() => {
  as(anna);
  Object.assign(provider, { asked: [], answer: 'Hello!' });
  vi.stubEnv('AI_DAILY_LIMIT', '');
});

const start = async (person = anna) => (await chats.createAiConversation(person.id)).data!.id;

test('a turn is stored, names the chat, and heeds my settings and nobody else’s', async () => {
  const id = await start();
  await chats.setAiConversationInstructions(id, 'Reply in Shona');
  await sql(`update users set ai_communication_style = 'bullet_points' where id = $1`, [anna.id]);
  // Ben's fact is there to show that it doesn't leak into Anna's prompt.
  await sql(`insert into ai_memory_facts (user_id, fact) values ($1, 'I am vegan'), ($2, 'Ben snores')`, [
    anna.id,
    ben.id,
  ]);
  await sql(`insert into ai_blocked_topics values ($1, 'spiders')`, [anna.id]);
  expect(await chats.sendAssistantMessage(id, 'Dinner\nideas?')).toMatchObject({
    userMessage: { role: 'user' },
    message: { content: 'Hello!', tokens_in: 7, tokens_out: 3 },
    title: 'Dinner ideas?',
  });
  // Only the first question names the chat, with its line break turned into a space.
  expect((await chats.sendAssistantMessage(id, 'More')).title).toBe('Dinner ideas?');
  const { system, messages } = provider.asked[1]!;
  // The s flag lets the dots run across line breaks, and the pattern also fixes the order of the
  // parts.
  expect(system).toMatch(/bullet points.*I am vegan.*avoid.*spiders.*Reply in Shona/s);
  expect(system).not.toContain('snores');
  expect(messages.map(({ content }) => content)).toEqual(['Dinner\nideas?', 'Hello!', 'More']);
});

test('a question outlives a failure and is answered later; nothing is made up meanwhile', async () => {
  vi.spyOn(console, 'error').mockImplementationOnce(() => {});
  const id = await start();
  // Without a text, the call answers the question left open; in a new chat there is none.
  await expect(chats.sendAssistantMessage(id)).rejects.toThrow('nothing to answer');
  provider.answer = null;
  await expect(chats.sendAssistantMessage(id, 'Hi')).rejects.toThrow('did not answer');
  // An answer of mere white space counts as none, so no turn is stored and the question stays
  // open.
  provider.answer = ' ';
  expect((await chats.sendAssistantMessage(id)).message).toBeUndefined();
  provider.answer = 'At last';
  await chats.sendAssistantMessage(id);
  expect((await chats.listAiMessages(id)).map(({ content }) => content)).toEqual(['Hi', 'At last']);
});

test('a long chat shows its newest turns, and the model gets a bounded end of it', async () => {
  const id = await start();
  // Even numbers become the assistant's turns and odd ones the person's. Each is padded to 3000
  // characters and is a second younger than the one before, so 510 is the newest.
  await sql(
    `insert into ai_messages (conversation_id, role, content, created_at)
     select $1, (array['assistant', 'user'])[n % 2 + 1], rpad(n::text, 3000, '.'), now() - (600 - n) * interval '1s'
     from generate_series(1, 510) n`,
    [id],
  );
  const stored = await chats.listAiMessages(id);
  // Of 510 turns the newest 500 come back, oldest first: 11 to 510.
  expect([stored[0], stored.at(-1)].map((turn) => Number.parseInt(turn!.content, 10))).toEqual([11, 510]);
  await chats.sendAssistantMessage(id, 'And now?');
  // The new question and the ten turns before it, 501 to 510. Since 501 is odd, the excerpt opens
  // with the person's turn.
  expect(provider.asked[0]!.messages).toHaveLength(11);
  expect(provider.asked[0]!.messages[0]!.role).toBe('user');
});

test('a chat is its owner’s alone, and only the backend writes turns', async () => {
  const id = await start();
  await chats.sendAssistantMessage(id, 'A secret');
  // Even the owner can't put words into the assistant's mouth by writing to the table directly.
  await refused(
    anna.client.from('ai_messages').insert({ conversation_id: id, role: 'assistant', content: 'x' }),
  );
  as(stranger);
  expect([await chats.getAiConversation(id), await chats.listAiMessages(id)]).toEqual([null, []]);
  await refused(chats.deleteAiConversation(id));
  await expect(chats.sendAssistantMessage(id, 'Repeat it')).rejects.toThrow('not found');
  await sql('update users set ai_features_enabled = false where id = $1', [stranger.id]);
  await expect(chats.sendAssistantMessage(await start(stranger), 'Hi')).rejects.toThrow('turned off');
  // Only the owner's question got through; the refused ones never reached the provider.
  expect(provider.asked).toHaveLength(1);
});

test('all actions share one allowance for each person and day', async () => {
  vi.stubEnv('AI_DAILY_LIMIT', '3');
  provider.answer = '<answer>Yes</answer>';
  as(ben);
  const id = await start(ben);
  // Six requests at once against a limit of three: checking and counting have to be one step, or
  // more would slip through.
  const answers = await Promise.all(Array.from({ length: 6 }, () => ai.translateText('Ja')));
  expect(answers.filter(Boolean)).toHaveLength(3);
  expect(await ai.summarizeThread([{ role: 'user', text: 'Hi' }])).toBeNull();
  expect(ai.aiFailure('')).toMatch(/today’s AI allowance/);
  await expect(chats.sendAssistantMessage(id, 'Hi')).rejects.toThrow('allowance');
  // A message refused for the allowance isn't stored either.
  expect([provider.asked.length, await chats.listAiMessages(id)]).toEqual([3, []]);
  // A negative cost would give allowance back, so people may not call this function themselves.
  await refused(ben.client.rpc('spend_ai_allowance', { p_user: ben.id, p_cost: -99, p_limit: 3 }));

  // Moving the usage back a day stands for waiting until tomorrow.
  await sql('update ai_usage set day = day - 1');
  // This spends one of the new day's three. The 24,000 characters that follow cost more than the
  // two left.
  expect(await ai.rewriteDraft('yes', 'grammar')).toBe('Yes');
  // A long request counts as several.
  expect(await ai.summarizeThread(Array(3).fill({ role: 'user', text: 'x'.repeat(8000) }))).toBeNull();
});

test('summaries in notifications count too', async () => {
  vi.stubEnv('AI_DAILY_LIMIT', '1');
  const log = vi.spyOn(console, 'log').mockImplementation(() => {});
  provider.answer = '<answer>In short</answer>';
  // Clears what Ben spent in the test before, which would otherwise use up his limit of 1.
  await sql('delete from ai_usage');
  await sql(`insert into push_tokens (user_id, token) values ($1, 'ExponentPushToken[ben]')`, [ben.id]);
  // The first note takes the only request allowed and arrives as the summary. The second arrives
  // with its plain body.
  for (const [index, body] of ['In short', 'Newest'].entries()) {
    const note = { title: 'Anna', body: 'Newest', data: {}, unread: 'Much' };
    await sql('select queue_push(null, $1, $2::text::jsonb)', [ben.id, JSON.stringify(note)]);
    // Sending happens apart from queueing, so the log is polled. Waiting for each note before the
    // next keeps the index in step with the calls.
    await expect.poll(() => log.mock.calls[index]?.[0], { timeout: 20_000 }).toContain(body);
  }
  log.mockRestore();
});

// The module remembers the missing provider beyond this test, so one added after it would find the
// assistant switched off.
test('that there is no provider is learnt once, and told', async () => {
  vi.stubEnv('AI_KEY', '');
  expect(await ai.translateText('Ja')).toBeNull();
  expect(ai.aiFailure('')).toBe(ai.AI_NOT_SET_UP);
  // Were it asked again, it would answer now.
  vi.stubEnv('AI_KEY', 'secret');
  // Both calls answer from what was learnt, although a key is there again.
  expect([await ai.isAiSetUp(), await ai.getSmartReplies([{ role: 'assistant', text: 'Hi' }])]).toEqual([
    false,
    [],
  ]);
  expect(provider.asked).toEqual([]);
});
