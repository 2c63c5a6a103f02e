/*
 * Drives anna's chat page in a real browser while ben acts through his client, and checks what the
 * page shows against what the database holds. Many tests hold a request back, lose its answer or
 * refuse it, then go on as a user would and count the rows to see that nothing was made twice. One
 * journey serves the whole file, but each test gets a newly opened page, and its messages are
 * deleted afterwards. Interference with requests has to be set up before the click that sends
 * them.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { button, choose, shown, startChatJourney, write } from '../support/chatJourney.ts';
import { holdRequests, loseNextAnswer, refuseRequests } from '../support/requests.ts';

let journey: Awaited<ReturnType<typeof startChatJourney>>;
let page: Page;

beforeAll(async () => {
  journey = await startChatJourney();
});
beforeEach(async () => {
  page = await journey.open('anna');
});
afterEach(async () => {
  // Closing the whole context also ends the routes and permissions that a test has set on it.
  await page.context().close();
  // Comes after the page is closed, so no open chat reacts to it. Tests that count messages rely
  // on starting from none.
  await journey.sql('delete from messages');
});
// `journey` is still undefined if the start failed; then there is nothing to stop.
afterAll(() => journey?.stop());

/**
 * All messages go in with one insert, as ben in the shared chat. A refused row throws here instead
 * of leaving the test to wait for a message that never comes.
 */
async function receive(...messages: { content: string; media_type?: string; media_url?: string }[]) {
  const rows = messages.map((one) => ({ conversation_id: journey.chat, sender_id: journey.ben.id, ...one }));
  await journey.ben.client.from('messages').insert(rows).throwOnError();
}

/**
 * The file lies in a folder named after ben's id, under a random name, so uploads never collide.
 * The result is the public address that a message carries as `media_url`.
 */
async function upload(bytes: Buffer, contentType: string) {
  const files = journey.ben.client.storage.from('chat-media');
  const { data } = await files.upload(`${journey.ben.id}/${crypto.randomUUID()}`, bytes, { contentType });
  return files.getPublicUrl(data!.path).data.publicUrl;
}

/** A WAV file. */
function silence(seconds: number) {
  // One byte for each sample, 8000 a second, after a header of 44 bytes: one second makes 8044
  // bytes. Unsigned 8-bit sound has its middle at 128, so a file full of 128 is silent, while
  // zeros would be the lowest level.
  const rate = 8000;
  const file = Buffer.alloc(44 + seconds * rate, 128);
  file.write('RIFF....WAVEfmt ');
  file.write('data', 36);
  // Keys are byte offsets, values are 32-bit little-endian numbers. Two of them fill a pair of
  // 16-bit fields at once: `0x1_0001` is format 1 with 1 channel, `0x8_0001` is 1 byte per frame
  // with 8 bits per sample. Offset 4 replaces the dots written above.
  const fields = {
    4: file.length - 8,
    16: 16,
    20: 0x1_0001,
    24: rate,
    28: rate,
    32: 0x8_0001,
    40: seconds * rate,
  };
  for (const [at, value] of Object.entries(fields)) file.writeUInt32LE(value, Number(at));
  return file;
}

test('a poll can’t be cancelled on its way, and clicks among its voters do nothing to its message', async () => {
  const letGo = await holdRequests(page, '**/rpc/send_poll');
  await button(page, 'Attach').click();
  await button(page, 'Poll').click();
  await page.getByPlaceholder('What do you want to ask?').fill('Where?');
  await page.getByPlaceholder('Option 1').fill('Harbour');
  await page.getByPlaceholder('Option 2').fill('Old town');
  // With named votes the page offers the list of voters that is opened below.
  await page
    .getByRole('switch', { name: /Anonymous voting/ })
    .first()
    .setChecked(false);
  await button(page, 'Send poll').click();
  await button(page, 'Sending…').waitFor();
  expect(await button(page, 'Cancel').isDisabled()).toBe(true);
  // Escape is a second way to cancel. The option still holding its text shows that the form stayed
  // open.
  await page.keyboard.press('Escape');
  expect(await page.getByPlaceholder('Option 1').inputValue()).toBe('Harbour');
  letGo();

  await page.getByRole('radio', { name: 'Harbour, 0 votes' }).click();
  await shown(page, 'View votes').click();
  // A double click on a message gives a reaction. Here it lands on a voter's name, and must not
  // reach the message that the list belongs to.
  await shown(page, 'You').dblclick();
  await button(page, 'Close').click();
  await shown(page, 'No votes').waitFor({ state: 'detached' });
  expect(await page.getByRole('button', { name: /^Reaction/ }).count()).toBe(0);
});

test('a checklist can’t be cancelled on its way, and is there once after a lost answer', async () => {
  // Together with the hold below, the request first waits, so that the sending state can be looked
  // at, and after `letGo` its answer is lost. The page then can't know whether the checklist was
  // made.
  await loseNextAnswer(page, '**/rpc/send_checklist');
  const letGo = await holdRequests(page, '**/rpc/send_checklist');
  await button(page, 'Attach').click();
  await button(page, 'Checklist').click();
  await page.getByRole('dialog').getByPlaceholder('e.g. Trip packing list').fill('Packing');
  await page.getByPlaceholder('Item 1').fill('Tent');
  await button(page, 'Send checklist').click();
  await button(page, 'Sending…').waitFor();
  expect(await button(page, 'Cancel').isDisabled()).toBe(true);
  await page.keyboard.press('Escape');
  letGo();
  await button(page, 'OK').click();
  // Sends the same form a second time, as a user would after the error. The single row at the end
  // shows that the repeat was recognised.
  await button(page, 'Send checklist').click();
  await page.getByPlaceholder('Item 1').waitFor({ state: 'detached' });
  await page.getByRole('checkbox', { name: 'Tent' }).click();
  await shown(page, 'Ticked by You').waitFor();
  expect(await journey.sql('select 1 from checklists')).toHaveLength(1);
});

test('a text that only begins like a checklist is asked about once', async () => {
  // Counts the page's lookups. The text starts with the sign of a checklist, so the page has to
  // ask whether there is one; the answer no must be remembered.
  let asked = 0;
  page.on('request', (request) => request.url().includes('get_checklists_for_messages') && asked++);
  await receive({ content: '☑️ Done for today' });
  await shown(page, '☑️ Done for today').waitFor();
  await shown(page, 'CHECKLIST').waitFor({ state: 'detached' });
  // Two more messages change the list and give the page occasion to ask again. The count is read
  // only after all three rows are stored.
  for (const text of ['Well done', 'See you']) await write(page, text);
  await expect.poll(() => journey.sql('select 1 from messages')).toHaveLength(3);
  expect(asked).toBe(1);
});

test('a thread names a place, a contact and a voice message in words', async () => {
  const media_url = await upload(silence(1), 'audio/wav');
  const roots = [
    { words: '📍 Location', label: '48.1', media_type: 'location', content: '{"lat":48.1,"lng":11.5}' },
    { words: '👤 Contact', label: 'Clara', media_type: 'contact', content: '{"name":"Clara","phone":"12"}' },
    { words: '🎤 Voice message', label: 'Play', media_type: 'audio', content: '1', media_url },
  ];
  // `label` is what to click in the chat, `words` what the thread must call it. The rest is the
  // message itself, so neither of the two reaches the database.
  for (const { words, label, ...root } of roots) {
    await receive(root);
    // Some of these cards are found as a button and others by their text. The last visible match
    // is the one just received.
    await page
      .getByRole('button', { name: label })
      .or(page.getByText(label))
      .filter({ visible: true })
      .last()
      .click({ button: 'right' });
    await button(page, 'Reply in thread').click();
    await page.getByRole('dialog').getByText(words, { exact: true }).waitFor();
    await button(page, 'Close').click();
  }
});

test('a thread that can’t be read says so, and takes a reply once after a lost answer', async () => {
  await receive({ content: 'Who drives?' });
  // Refuses the thread's data before it is opened, so the very first load fails. `mend` lifts
  // that, and the page's own button must then be enough to recover.
  const mend = await refuseRequests(page, /message_threads/);
  await choose(page, 'Who drives?', 'Reply in thread');
  await shown(page, 'Could not load the thread').waitFor();
  await mend();
  await button(page, 'Try again').click();
  await shown(page, 'No replies yet. Be the first.').waitFor();

  await loseNextAnswer(page, /rest\/v1\/messages/);
  const reply = page.getByRole('textbox', { name: 'Reply in thread' });
  await reply.fill('I do');
  await reply.press('Enter');
  await button(page, 'OK').click();
  // The reply is still in its field after the lost answer and is sent again unchanged. The field
  // empties only on success, so the test waits for that before counting.
  await button(page, 'Send reply').click();
  await expect.poll(() => reply.inputValue()).toBe('');
  await page.getByRole('dialog').getByText('1 REPLY', { exact: true }).waitFor();
  expect(await journey.sql(`select 1 from messages where content = 'I do'`)).toHaveLength(1);
});

test('a voice message plays on when its row is gone, and ends with its chat', async () => {
  // Enters the chat by way of the list, so that going back later leaves the chat without loading a
  // new document.
  await page.goto('/');
  await page.getByText('ben', { exact: false }).first().click();
  // An audio element made by a script need not be in the document, where no selector would find
  // it. So `play` is wrapped to note each element that starts; a set counts one that is played
  // twice only once. The handle keeps the set alive in the page, and would be lost on a full page
  // load.
  const sounds = await page.evaluateHandle(() => {
    const played = new Set<HTMLMediaElement>();
    const { play } = HTMLMediaElement.prototype;
    HTMLMediaElement.prototype.play = function () {
      if (this.src.includes('chat-media')) played.add(this);
      return play.call(this);
    };
    return played;
  });
  const heard = () => sounds.evaluate((all) => [...all].filter(({ paused }) => !paused).length);
  // Two minutes, so that the sound can't come to its own end during the test and pass for having
  // been stopped.
  await receive({ content: '120', media_type: 'audio', media_url: await upload(silence(120), 'audio/wav') });
  await button(page, 'Play').click();
  await button(page, 'Pause').waitFor();

  const another = { content: '1', media_type: 'audio', media_url: await upload(silence(1), 'audio/wav') };
  // 45 further messages push the playing one out of the part of the list that is drawn. They share
  // one uploaded file. The hidden Pause button shows that its row has gone, while the sound must
  // go on.
  await receive(...Array.from({ length: 45 }, () => another));
  await write(page, 'Still listening');
  await button(page, 'Pause').waitFor({ state: 'hidden' });
  expect(await heard()).toBe(1);
  await page.goBack();
  await expect.poll(heard).toBe(0);
});

test('thousands of marks show as they were typed', async () => {
  // 2000 times four characters, less the last space: 7999. The search is for the backticks as
  // well, so it fails if they are turned into formatting.
  const content = '`a` '.repeat(2000).trim();
  await receive({ content });
  await page.getByText(content).last().waitFor();
});

test('without a share sheet, a link and my username are copied, and that is said', async () => {
  // Reading the clipboard back needs a permission that a page doesn't have by itself.
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  const copied = () => page.evaluate(() => navigator.clipboard.readText());
  await receive({ content: 'http://127.0.0.1:1/menu' });
  // A press of 900 milliseconds counts as a long one and brings the link's menu instead of
  // following it.
  await page.getByRole('link', { name: 'http://127.0.0.1:1/menu' }).click({ delay: 900 });
  await button(page, 'Share').click();
  await shown(page, 'Copied').waitFor();
  expect(await copied()).toBe('http://127.0.0.1:1/menu');

  await page.goto('/my-qr');
  await shown(page, 'Share my username').click();
  await shown(page, 'Copied').waitFor();
  expect(await copied()).toContain('Add me on Vantiro');
});

test('without an address book, a contact is saved as a card', async () => {
  await receive({
    content: JSON.stringify({ name: 'Cleo Park', phone: '+4915112345678' }),
    media_type: 'contact',
  });
  // Starts waiting before the click; a download that began in between would otherwise be missed.
  const [download] = await Promise.all([page.waitForEvent('download'), shown(page, 'Save contact').click()]);
  expect(readFileSync(await download.path(), 'utf8')).toContain('FN:Cleo Park');
});

test('a new group holds its name to what is stored, and says who was left out', async () => {
  // Ben's setting outlives this test, as only messages are cleared between tests.
  await journey.sql(`update users set who_can_add_to_groups = 'nobody' where id = '${journey.ben.id}'`);
  await page.goto('/new-group');
  // If the field let through more than the database takes, the group could not be made and the
  // notice below would never come.
  await page.getByPlaceholder('Group name').fill('n'.repeat(201));
  await page.getByPlaceholder('Search people to add…').fill('ben');
  await page.getByRole('checkbox', { name: /^ben/ }).click();
  await page.getByRole('button', { name: /^Create group/ }).click();
  await shown(page, '1 person doesn’t allow being added to groups by you.').waitFor();
});

test('a paid video can’t be cancelled on its way, is posted once, and opens in the viewer', async () => {
  const { client } = journey.anna;
  const channel = { type: 'channel', name: 'Films' };
  const { data } = await client.from('conversations').insert(channel).select('id').single().throwOnError();
  const me = { conversation_id: data.id, user_id: journey.anna.id, role: 'admin' };
  await client.from('conv_members').insert(me).throwOnError();
  await page.goto(`/chat/${data.id}?convType=channel`);
  await button(page, 'Attach').click();
  await button(page, 'Paid post').click();
  const add = page.getByText('Add a photo or video to the locked part');
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), add.click()]);
  await chooser.setFiles(join(import.meta.dirname, '../support/film.webm'));
  await loseNextAnswer(page, '**/rpc/create_paid_post');
  const letGo = await holdRequests(page, '**/rpc/create_paid_post');
  await button(page, 'Post for 50 coins').click();
  // While the post is on its way, neither Close nor Escape may take the form away, as the same
  // form is needed for the second attempt.
  await expect.poll(() => button(page, 'Close').isDisabled()).toBe(true);
  await page.keyboard.press('Escape');
  letGo();
  await button(page, 'OK').click();
  await button(page, 'Post for 50 coins').click();
  await shown(page, 'Video added').waitFor({ state: 'detached' });
  expect(await journey.sql('select 1 from paid_posts')).toHaveLength(1);
  await button(page, 'Video').click();
  await page.waitForURL(/media-viewer.*type=video/);
  expect(journey.errors.flat()).toEqual([]);
});

test('a paid photo of a protected channel isn’t offered for sale again, nor for saving', async () => {
  const { anna, ben, sql } = journey;
  const channel = { type: 'channel', name: 'Prints' };
  const { data } = await ben.client
    .from('conversations')
    .insert(channel)
    .select('id')
    .single()
    .throwOnError();
  await sql(`insert into conv_members (conversation_id, user_id, role)
    values ('${data.id}', '${ben.id}', 'admin'), ('${data.id}', '${anna.id}', 'member')`);
  await sql(`update conversations set restrict_saving = true where id = '${data.id}'`);
  // Ten coins would pay the price of 5 twice, so it isn't an empty wallet that keeps the post from
  // being sold again.
  await sql(`select grant_coins('${anna.id}', 10)`);
  const p_media_url = await upload(
    readFileSync(join(import.meta.dirname, '../../assets/icon.png')),
    'image/png',
  );
  await ben.client
    .rpc('create_paid_post', { p_conversation: data.id, p_teaser: '', p_body: '', p_media_url, p_price: 5 })
    .throwOnError();
  await page.goto(`/chat/${data.id}?convType=channel`);
  await page.getByRole('button', { name: 'Unlock for 5' }).click();
  // Set between the offer and the purchase: the payment goes through, but reading the opened post
  // fails. The page must then offer to load it again, not to buy it again.
  const mend = await refuseRequests(page, '**/rpc/get_paid_post');
  await page.getByRole('dialog').getByRole('button', { name: 'Unlock for 5' }).click();
  const again = shown(page, 'Couldn’t load this post. Tap to try again.');
  await again.waitFor();
  await mend();
  await again.click();
  await page.getByLabel('Photo', { exact: true }).click();
  await page.waitForURL(/media-viewer.*held=/);
});
