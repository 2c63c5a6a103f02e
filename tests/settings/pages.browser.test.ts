/*
 * Drives the app's pages in a real browser and checks what they show against what the database
 * holds. One journey, with Anna, Ben and a direct chat between them, is started for the whole
 * file, so rows and settings left by one test are still there in the next. Most steps go through
 * the page; direct SQL and Ben's client play the other device or the other person. The tests
 * depend on their order: the last one deletes Anna's account, so anything that signs in as her has
 * to come before it.
 */
import { readFile } from 'node:fs/promises';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startJourney } from '../support/journey.ts';

let journey: Awaited<ReturnType<typeof startJourney>>;
let chat = '';
// The chat id has to be known before the first message is written, because benWrites reads it from
// the shared variable. That message is what later tests look for in the backup and in the chat of
// the deleted account.
beforeAll(async () => {
  journey = await startJourney();
  chat = (await journey.anna.client.rpc('resolve_dm', { other_user: journey.ben.id })).data!;
  await benWrites('Hello Anna');
});
// If starting failed there is no journey, and the optional call keeps this hook from hiding that
// error behind one of its own.
afterAll(() => journey?.stop());

/**
 * Defined below the hook that uses it, which works because the hook runs after the whole module
 * has been evaluated. It throws on a refused insert; otherwise the client would just return the
 * error and a test would wait in vain.
 */
const benWrites = (content: string) =>
  journey.ben.client
    .from('messages')
    .insert({ conversation_id: chat, sender_id: journey.ben.id, content })
    .throwOnError();
/**
 * Changes Anna's row behind the page's back, as another device would. The assignment becomes part
 * of the SQL text and just the id is bound, so values need their own quotes.
 */
const annaSets = (assignment: string) =>
  journey.sql(`update users set ${assignment} where id = $1`, [journey.anna.id]);

test('the assistant’s memory is stored at once, and a refused change is taken back', async () => {
  const { page } = await journey.openApp('/settings/ai', { as: journey.anna });
  // The spaces and the capital are there on purpose: the topic has to arrive in the table as
  // 'baking'.
  await page.getByPlaceholder('e.g. cooking').fill('  Baking ');
  await page.keyboard.press('Enter');
  await expect
    .poll(() => journey.sql('select topic from ai_topic_preferences'))
    .toEqual([{ topic: 'baking' }]);
  await page.getByRole('button', { name: 'More baking' }).click();
  await expect.poll(() => journey.sql('select weight from ai_topic_preferences')).toEqual([{ weight: 2 }]);

  await page.getByPlaceholder('e.g. politics').fill('Diets');
  // Names match by substring unless told otherwise, so without exact any button whose name
  // contains "block" would match too.
  await page.getByRole('button', { name: 'Block', exact: true }).click();
  await page.getByText('diets ✕').waitFor();
  // Set up after the topic has appeared, since this pattern would catch the request that adds it
  // as well. From here on, requests to that table get a 400 and don't reach the backend.
  await page.route('**/ai_blocked_topics*', (route) =>
    route.fulfill({ status: 400, json: { message: 'Refused' } }),
  );
  await page.getByText('diets ✕').click();
  await page.getByText('Could not save').waitFor();
  // The topic has to be back in the list after the failed removal, not just the message shown.
  await page.getByText('diets ✕').waitFor();
});

test('out of office begins and ends for the people I chat with, and a bad calendar says why', async () => {
  const { page, errors } = await journey.openApp('/settings/availability', { as: journey.anna });
  // Counts the rows that Ben's own client may read, so it tests what he is allowed to see and not
  // just what is stored.
  const seenByBen = async () => (await journey.ben.client.from('ooo_messages').select('id')).data?.length;
  await page.getByRole('button', { name: '3 days' }).click();
  await page.getByText(/^Active until/).waitFor();
  expect(await seenByBen()).toBe(1);
  await page.getByRole('button', { name: 'End OOO now' }).click();
  await expect.poll(seenByBen).toBe(0);

  await page.getByRole('switch', { name: /Sync external calendar/ }).click();
  // The backend has to refuse an address on its own machine. The link is then shown with the
  // middle of its path cut out, so the word "secret" doesn't appear on the page.
  await page.getByLabel('Calendar link').fill('http://127.0.0.1/secret/basic.ics');
  await page.getByRole('button', { name: 'Connect', exact: true }).click();
  await page.getByText("Couldn't read that calendar").waitFor();
  await page.getByText('127.0.0.1/…/basic.ics').waitFor();
  expect(errors).toEqual([]);
});

test('a backup is kept over a reload and handed over as a file', async () => {
  const { page, errors } = await journey.openApp('/settings/backups', { as: journey.anna });
  await page.getByRole('button', { name: 'Back up now' }).click();
  await page.getByText(/· Manual$/).waitFor();
  // Drops everything the page holds in memory, so the file shared below must come from a backup
  // that was really stored.
  await page.reload();
  // The wait for the download has to be listening before the click, or a quick download could be
  // missed.
  const [file] = await Promise.all([
    page.waitForEvent('download'),
    page.getByText('Share latest backup file').click(),
  ]);
  expect(await readFile(await file.path(), 'utf8')).toContain('Hello Anna');
  expect(errors).toEqual([]);
});

test('a theme that one person shares is applied by another', async () => {
  const maker = await journey.openApp('/themes', { as: journey.ben });
  await maker.page.getByRole('button', { name: 'Make a theme' }).click();
  await maker.page.getByPlaceholder('Theme name').fill('Dune');
  await maker.page.getByRole('radio', { name: 'Sand' }).click();
  await maker.page.getByRole('switch', { name: /Share in the store/ }).click();
  await maker.page.getByRole('button', { name: 'Save theme' }).click();
  // Wait until the theme is saved as shared; otherwise Anna's page could load the store before it
  // is there.
  await maker.page.getByText('Yours · shared').waitFor();

  const { page, errors } = await journey.openApp('/themes', { as: journey.anna });
  await page.getByRole('button', { name: 'Dune theme' }).click();
  await page.getByRole('button', { name: 'Apply theme' }).click();
  await page.getByRole('button', { name: 'Dune theme, in use' }).waitFor();
  await page.getByText('Dune is on').waitFor();
  // Applying the theme also reaches the chat: the wallpaper picked as "Sand" is stored for Anna's
  // side of the conversation.
  expect(
    (await journey.anna.client.from('my_conv_members').select('wallpaper').eq('conversation_id', chat)).data,
  ).toEqual([{ wallpaper: 'sand' }]);
  expect([...maker.errors, ...errors]).toEqual([]);
});

test('the history lists a follow, and is cleared', async () => {
  // A failed insert wouldn't throw here; it would show as a timeout while waiting for the text
  // below.
  await journey.ben.client
    .from('user_follows')
    .insert({ follower_id: journey.ben.id, followee_id: journey.anna.id });
  const { page, errors } = await journey.openApp('/settings/notification-history', { as: journey.anna });
  await page.getByText('started following you').waitFor();
  await page.getByRole('button', { name: 'Clear' }).click();
  // Pressing Clear brings up a second button of the same name to confirm, and the last one in the
  // page is that one.
  await page.getByRole('button', { name: 'Clear' }).last().click();
  await page.getByText('No notifications yet').waitFor();
  expect(errors).toEqual([]);
});

test('what is set on another device holds here at once: hidden previews, the mirrored layout', async () => {
  const { page, errors } = await journey.openApp('/settings/notifications', { as: journey.anna });
  const hiding = page.getByRole('switch', { name: /^Hide notification preview/ }).first();
  // The page has to be open before the row changes, or the new value would just come with the
  // first load and prove nothing about live updates.
  await hiding.waitFor();
  await annaSets('hide_notification_preview = true');
  await expect.poll(() => hiding.getAttribute('aria-checked')).toBe('true');
  await benWrites('A secret');
  await page.getByText('New message', { exact: true }).waitFor();
  // Filtered to visible matches, because the text may well be in the page without being shown.
  expect(await page.getByText('A secret').filter({ visible: true }).count()).toBe(0);

  const label = page.getByText('Silence unknown senders');
  // In the mirrored layout the label sits further to the right, so its left edge must move to a
  // larger x.
  const before = (await label.boundingBox())!.x;
  await annaSets('prefer_rtl_layout = true');
  await expect.poll(async () => (await label.boundingBox())!.x).toBeGreaterThan(before);
  // Later tests open pages with the same account, so both settings are put back.
  await annaSets('prefer_rtl_layout = false, hide_notification_preview = false');
  expect(errors).toEqual([]);
});

test('holding the voice button records until it is let go', async () => {
  const { page, errors } = await journey.openApp(`/chat/${chat}`, { as: journey.anna });
  // Replaces the microphone with a tone from an oscillator, so recording needs no device or
  // permission. It must happen before the button is pressed, and a reload would undo it.
  await page.evaluate(() => {
    navigator.mediaDevices.getUserMedia = async () => {
      const sound = new AudioContext();
      const [tone, microphone] = [sound.createOscillator(), sound.createMediaStreamDestination()];
      tone.connect(microphone);
      tone.start();
      return microphone.stream;
    };
  });
  // A click would press and let go at once. Moving there first and then using the mouse directly
  // keeps the button down until the counter shows a full second.
  await page.getByRole('button', { name: 'Record a voice message' }).hover();
  await page.mouse.down();
  await page.getByText('0:01').waitFor();
  await page.mouse.up();
  await page.getByText('Recording…').waitFor({ state: 'detached' });
  await page.getByRole('button', { name: 'Send voice message' }).waitFor();
  expect(errors).toEqual([]);
});

test('the switches for times, mention hints and reading by a reaction change the chat', async () => {
  const { anna, ben, sql } = journey;
  const [group] = await sql(
    `insert into conversations (type, name, created_by) values ('group', 'Club', $1) returning id`,
    [anna.id],
  );
  // A member row that already exists, such as one for the creator, is left as it is.
  await sql(
    'insert into conv_members (conversation_id, user_id) values ($1, $2), ($1, $3) on conflict do nothing',
    [group!.id, anna.id, ben.id],
  );
  // Two messages by one sender in a single statement get the same moment, so they share one
  // visible time: the count is 1 at first and 2 once times are always shown.
  await sql(
    `insert into messages (conversation_id, sender_id, content) values ($1, $2, 'First'), ($1, $2, 'Second')`,
    [group!.id, ben.id],
  );
  // With both other ways of marking as read switched off, the double click below is what has to do
  // it.
  await annaSets('mark_read_on_focus = false, mark_read_on_scroll = false');
  const { page, errors } = await journey.openApp(`/chat/${group!.id}`, { as: anna });
  const times = () =>
    page
      .getByText(/^\d\d:\d\d$/)
      .filter({ visible: true })
      .count();
  await page.getByText('First', { exact: true }).waitFor();
  await expect.poll(times).toBe(1);
  await page.getByPlaceholder('Message…').fill('@a');
  await page.getByText('@all · notify all members').waitFor();

  await annaSets('show_timestamps_always = true, composer_show_mention_hints = false');
  await expect.poll(times).toBe(2);
  await page.getByText('@all · notify all members').waitFor({ state: 'detached' });

  // Selecting no columns still gives one empty row per match, so an unread chat yields one row and
  // a read one yields an empty list.
  const unread = () =>
    sql('select from conv_members where conversation_id = $1 and user_id = $2 and seen_at is null', [
      group!.id,
      anna.id,
    ]);
  // Makes the chat unread again, whatever opening it did, so that the reaction has something to
  // change.
  await sql('update conv_members set seen_at = null where user_id = $1', [anna.id]);
  await page.getByText('Second').last().dblclick();
  await expect.poll(unread).toEqual([]);
  expect(errors).toEqual([]);
});

test('a fact whose answer got lost is stored once, and a beacon’s detail when its field is left', async () => {
  const { page } = await journey.openApp('/settings/ai', { as: journey.ben });
  await page.getByPlaceholder(/allergic/).fill('I row');
  // The request does reach the backend and the fact is stored, but the page is told that it
  // failed. This happens once, so the second try gets its true answer and must not leave a second
  // row.
  await page.route(
    '**/ai_memory_facts',
    (route) => route.fetch().then(() => route.fulfill({ status: 502, json: { message: 'Lost' } })),
    { times: 1 },
  );
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: 'OK' }).click();
  await page.getByRole('button', { name: 'Add', exact: true }).first().click();
  await page.getByRole('button', { name: 'Forget: I row' }).waitFor();
  expect(await journey.sql('select fact from ai_memory_facts')).toEqual([{ fact: 'I row' }]);

  await page.goto('/settings/availability');
  await page.getByText('📖 Reading').click();
  await page.getByPlaceholder(/What specifically/).fill('Poems');
  await page.getByRole('button', { name: 'Save' }).click();
  await expect.poll(() => journey.sql('select detail from activity_beacons')).toEqual([{ detail: 'Poems' }]);
  await page.close();
});

test('keywords from another device show in their field, and are kept when more are typed', async () => {
  const { page } = await journey.openApp('/settings/notifications', { as: journey.anna });
  const field = page.getByPlaceholder('urgent, asap, fire');
  await field.waitFor();
  await annaSets(`notify_priority_keywords = '{fire}'`);
  await expect.poll(() => field.inputValue()).toBe('fire');
  await field.press('End');
  // Typed key by key, so a field that rebuilt its text from the parsed keywords after a key would
  // lose the trailing comma and space.
  await field.pressSequentially(', flood, ');
  expect(await field.inputValue()).toBe('fire, flood, ');
  await page.close();
});

// Has to stay last, as Anna can't sign in after it. Ben keeps the old messages, but gets no field
// to write in, and the chat with one member left must not pass for a group.
test('a direct chat whose partner deleted their account says so, and takes no more messages', async () => {
  await journey.anna.client.rpc('delete_my_account').throwOnError();
  const { page, errors } = await journey.openApp(`/chat/${chat}`, { as: journey.ben });
  await page.getByText('Hello Anna').filter({ visible: true }).waitFor();
  await page.getByRole('heading', { name: 'Deleted account' }).waitFor();
  await page.getByText('This account no longer exists').waitFor();
  expect(await page.getByPlaceholder('Message', { exact: true }).count()).toBe(0);
  expect(await page.getByText('Tap for group info').count()).toBe(0);
  expect(errors).toEqual([]);
});
