import { afterAll, afterEach, expect, test, vi } from 'vitest';
import { startEverydayJourney, type } from '../everyday/journey.ts';
import { button, shown, write } from '../support/chatJourney.ts';
import { startProvider } from './provider.ts';

const { anna, ben, sql, open, closeWindows, stop } = await startEverydayJourney();
const provider = await startProvider();
afterAll(stop);
afterAll(provider.stop);
// Windows are closed after each test, and whatever closing them reports has to be an empty list.
afterEach(async () => expect(await closeWindows()).toEqual([]));

test('a chat with the assistant survives failures, and one left empty goes', async () => {
  // Swallows a single console.error, since the failure provoked below is expected; a second one
  // would still be printed.
  vi.spyOn(console, 'error').mockImplementationOnce(() => {});
  const page = await open('/assistant', anna);
  await button(page, 'New chat').first().click();
  await shown(page, 'What can I help with?').waitFor();
  await page.goBack();
  // The removal follows the navigation, so it is polled. A select without columns gives an empty
  // object for each row, and [] means that there is none.
  await expect.poll(() => sql('select from ai_conversations')).toEqual([]);

  await button(page, 'New chat').first().click();
  const field = page.getByRole('textbox', { name: 'Message Vantiro AI' });
  // A half-written draft must outlast pressing a suggestion, which is sent in its own right.
  await field.fill('Why is');
  await button(page, 'Explain something simply').click();
  await shown(page, 'Hello!').waitFor();
  expect(await field.inputValue()).toBe('Why is');

  // Only the first request is cut off. It never reached the backend, so the question returns to
  // the field.
  await page.route('**/ai-assist', (route) => route.abort(), { times: 1 });
  await type(page, 'Message Vantiro AI', 'Why is the sky blue?');
  await button(page, 'Send').click();
  await page.getByRole('alert').waitFor();
  expect(await field.inputValue()).toBe('Why is the sky blue?');

  // Now the backend is reached but the provider fails. The question is stored by then, so the
  // field empties and "Try again" needs no text.
  provider.answer = null;
  await field.press('Enter');
  await shown(page, 'AI help did not answer. Try again later.').waitFor();
  expect(await field.inputValue()).toBe('');
  provider.answer = 'Air scatters blue light most.';
  await button(page, 'Try again').click();
  await shown(page, 'Air scatters blue light most.').waitFor();

  await button(page, 'Chat options').last().click();
  await shown(page, 'Add instructions for this chat').click();
  await type(page, 'Instructions for this chat', 'Reply in Shona');
  await button(page, 'Save').click();
  await shown(page, 'Vantiro AI will follow these in this chat').waitFor();
  await page.goBack();
  // The chat took its name from the first question, the suggestion.
  await page.getByRole('button', { name: /^Explain something simply, / }).waitFor();
  // Two questions and two answers. The cut-off request left no row, and trying again didn't store
  // the question twice.
  expect(await sql('select from ai_messages')).toHaveLength(4);
});

test('without a provider the assistant and the chat say so', async () => {
  vi.stubEnv('AI_KEY', '');
  const NOT_SET_UP = 'The assistant isn’t set up on this server.';
  await shown(await open('/assistant', ben), NOT_SET_UP).waitFor();
  const { data: chat } = await anna.client.rpc('resolve_dm', { other_user: ben.id });
  await anna.client.from('messages').insert({ conversation_id: chat!, sender_id: anna.id, content: 'Hej' });
  const page = await open(`/chat/${chat}?otherUserId=${anna.id}`, ben);
  // A right click opens the menu of the message. The filter leaves out copies of the text that are
  // in the document but not visible.
  await page.getByText('Hej', { exact: true }).filter({ visible: true }).click({ button: 'right' });
  await shown(page, 'Translate').click();
  await shown(page, NOT_SET_UP).waitFor();
});

test('a bot is made, learns a command, joins a group and posts through its webhook', async () => {
  const made = await anna.client
    .from('conversations')
    .insert({ type: 'group', name: 'Flat' })
    .select('id')
    .single();
  // Making the group doesn't by itself put her in it here, so the membership is added by hand.
  await anna.client.from('conv_members').insert({ conversation_id: made.data!.id, user_id: anna.id });
  const page = await open('/bots', anna);
  await button(page, 'Create a bot').click();
  await type(page, 'Name', 'Flat Helper');
  await button(page, 'Create bot').click();
  await button(page, 'Add a command').click();
  // Saved with a capital and used below as "/rules", so case must not matter. In the reply, {name}
  // becomes the name of whoever sent the command.
  await type(page, 'Command', '/Rules');
  await type(page, 'Reply', 'Be kind, {name}.');
  await button(page, 'Save command').click();
  await button(page, 'Add to a group or channel').click();
  await button(page, 'Flat').click();
  await shown(page, 'Flat Helper joined Flat').waitFor();

  // The link is on, also when its state can't be read afterwards.
  await page.route('**/functions/v1/bots', (route) =>
    route.request().postData()?.includes('token_status') ? route.abort() : route.continue(),
  );
  await button(page, 'Create webhook link').click();
  // The link stands in quotes within the curl example. The lazy match stops at the first closing
  // quote and so leaves out the rest of the command.
  const link = /"(http.*?)"/.exec(await page.getByText(/^curl -X POST/).innerText())![1]!;
  await button(page, 'Done').click();
  await shown(page, 'Webhook is on').waitFor();

  const chat = await open(`/chat/${made.data!.id}`, anna);
  await write(chat, '/rules');
  await shown(chat, 'Be kind, anna.').waitFor();
  // The request comes from the test and not from a page, without any sign-in: the link is all it
  // takes to post.
  await fetch(link, { method: 'POST', body: '{"text":"The washing is done"}' });
  await shown(chat, 'The washing is done').waitFor();

  await shown(page, 'Try it in a private chat').click();
  await write(page, '/help');
  await page
    .getByText(/^Commands:/)
    .filter({ visible: true })
    .waitFor();
  // A bot can't be called, so its private chat has to end up without this button.
  await button(page, 'Voice call').waitFor({ state: 'detached' });
});
