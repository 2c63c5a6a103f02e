/*
 * Drives the trips, shopping, music and recipe pages in real browser windows, mostly with Anna and
 * Ben side by side. What one of them does has to turn up in the other's window, and `sql` checks
 * what the pages don't show. The people, their contact rows and their direct chat are set up once
 * and shared by the tests. Each test opens its own windows, which are closed after it.
 */
import type { Page } from 'playwright-core';
import { afterAll, afterEach, expect, test } from 'vitest';
import { tune } from '../../scripts/demo/tune.ts';
import { button, choose, shown, write } from '../support/chatJourney.ts';
import { choice, save, startEverydayJourney, type } from './journey.ts';

// The tools that several people use at once.

const { anna, ben, sql, open, closeWindows, stop } = await startEverydayJourney();
afterAll(stop);
// `closeWindows` returns a list that has to be empty, so whatever it reports fails the test whose
// windows they were.
afterEach(async () => expect(await closeWindows()).toEqual([]));

await sql('insert into user_contacts (user_id, contact_id) values ($1, $2), ($2, $1)', [anna.id, ben.id]);
/**
 * The chat is opened here because the shopping test goes straight to its address.
 */
const { data: chat } = await anna.client.rpc('resolve_dm', { other_user: ben.id });

/**
 * Left out, `checked` matches a box in either state. Passing true makes a wait last until the box
 * is ticked.
 */
const box = (page: Page, name: string | RegExp, checked?: boolean) =>
  page.getByRole('checkbox', { name, checked });

test('a trip is planned, a friend comes along, and the two settle up', async () => {
  const page = await open('/trips', anna);
  await button(page, 'Plan a trip').first().click();
  await type(page, 'Trip name', 'Lisbon');
  await button(page, 'Create trip').click();
  await button(page, 'Add to the route').click();
  await type(page, 'To', 'Sintra');
  await save(page);
  // No starting place was typed, so the route shows a question mark for it.
  await button(page, 'Car from ? to Sintra').waitFor();

  await choice(page, 'People').click();
  await button(page, 'Invite friends').click();
  await box(page, /ben/).click();
  await page.getByRole('button', { name: /^Invite \(?1/ }).click();
  await button(page, 'Send message').click();
  // The message is stored some time after the click, hence the polling. The doubled apostrophe is
  // SQL for a single one, and the pattern also wants a link to the trip in the text.
  await expect
    .poll(() => sql(`select from messages where content like 'I''ve added you to my trip "Lisbon"%/trips/%'`))
    .toHaveLength(1);

  const bens = await open('/trips', ben);
  await shown(bens, 'Lisbon').click();
  // Ben can already read the trip but has to answer before he can add to it, so "Going" comes
  // before the packing list.
  await shown(bens, "Say you're going (or maybe) to add to the plan.").waitFor();
  await choice(bens, 'Going').click();
  await choice(bens, 'Packing').click();
  await type(bens, 'Add an item, e.g. sunscreen', 'Hat');
  await button(bens, 'Add item').click();
  await box(bens, 'Hat').click();
  await shown(bens, '1 of 1 packed').waitFor();

  await choice(bens, 'Costs').click();
  await button(bens, 'Add a cost').click();
  // The comma separates thousands. 1250 shared by two leaves Ben owed 625.00, and `\D*` lets any
  // currency sign stand before it.
  await type(bens, 'Amount', '1,250');
  await save(bens);
  await bens.getByText(/^You are owed \D*625\.00$/).waitFor();
  await choice(page, 'Costs').click();
  await button(page, 'Paid').click();
  await button(page, 'Record').click();
  await shown(page, 'Everyone is even. 🎉').waitFor();
  // The recorded payment is a row in the same table as the cost, which makes two.
  expect(await sql('select from trip_expenses')).toHaveLength(2);

  await choice(page, 'Photos').click();
  // The wait starts before the click, since the event could otherwise pass before anybody listens.
  // The screenshot is simply a valid PNG at hand.
  const chooser = page.waitForEvent('filechooser');
  await button(page, 'Add photos').click();
  await (await chooser).setFiles({
    name: 'view.png',
    mimeType: 'image/png',
    buffer: await page.screenshot(),
  });
  await page.getByLabel('Trip photo').waitFor();
});

test('two people tick one shopping list, and a message goes onto it', async () => {
  const page = await open('/shopping', anna);
  await button(page, 'Create a list').click();
  await type(page, 'Title (e.g. Groceries)', 'Saturday');
  await button(page, 'Create list').click();
  await shown(page, 'Nothing in this list yet').waitFor();
  // Shared through Anna's client, not through the page. Ben's window opens after this, so the list
  // is there for him from the start.
  await anna.client
    .from('shopping_lists')
    .update({ shared_with: [ben.id] })
    .eq('title', 'Saturday');

  const bens = await open('/shopping', ben);
  await type(bens, 'Add an item…', 'Milk');
  await button(bens, 'Add item').click();
  // Anna's window has been open since before Ben added Milk and isn't reloaded, so the item has to
  // arrive by itself. Her tick then has to reach Ben the same way.
  await box(page, 'Milk').click();
  await box(bens, 'Milk', true).waitFor();
  await button(bens, 'Clear 1 checked').click();
  await shown(page, 'Nothing in this list yet').waitFor();

  await bens.goto(`/chat/${chat}`);
  await write(bens, 'Lemons');
  // The reload below could cut off a message that is still being sent, so the test waits until it
  // is stored.
  await expect.poll(() => sql(`select from messages where content = 'Lemons'`)).toHaveLength(1);
  await bens.reload();
  await choose(bens, 'Lemons', 'Add to shopping list');
  await shown(bens, '"Lemons" added to Saturday.').waitFor();
  await box(page, 'Lemons').waitFor();

  await button(bens, 'OK').click();
  // Ben needs a journal for the message to go into. The entry's title then names the other person
  // in the chat, and its body names the sender.
  await ben.client.from('journals').insert({ title: 'Days' });
  await choose(bens, 'Lemons', 'Save to journal');
  await shown(bens, 'Added to "Days".').waitFor();
  expect(await sql('select title, body from journal_entries')).toEqual([
    { title: 'From chat — anna', body: 'ben: Lemons' },
  ]);
});

test('uploaded music plays on past a link to the next file, and a friend sees it', async () => {
  const page = await open('/music', anna);
  await page.getByRole('switch', { name: "Show friends what I'm playing" }).click();
  await button(page, 'New playlist').first().click();
  await type(page, 'Name', 'Mix');
  await button(page, 'Create playlist').click();

  // With `seconds` it uploads a generated tone of that length, without it a link is added. An
  // upload gets no title typed in: "Short.wav" becomes "Short". It returns once the dialog has
  // gone, so that the next call doesn't press buttons in the old one.
  async function add(title: string, seconds?: number) {
    await button(page, 'Add track').click();
    if (seconds) {
      await choice(page, 'Upload a file').click();
      const chooser = page.waitForEvent('filechooser');
      await button(page, 'Choose an audio file').click();
      await (await chooser).setFiles({
        name: `${title}.wav`,
        mimeType: 'audio/wav',
        buffer: tune([440], seconds),
      });
      await button(page, `${title}.wav`).waitFor();
    } else {
      await type(page, 'Link', 'example.org/song');
      await type(page, 'Title', title);
    }
    await button(page, 'Add to playlist').click();
    await button(page, `More for ${title}`).waitFor();
    await shown(page, 'Add a track').waitFor({ state: 'detached' });
  }
  // The order is the test: a file of half a second ends by itself, a link that can't be played
  // here follows, and the player has to go on to the file after it.
  await add('Short', 0.5);
  await add('Elsewhere');
  await add('Long', 120);

  await button(page, 'Short, Audio file').click();
  // Matches only once the position has left 0:00 in a track of 2:00, the 120 seconds of Long. So
  // Long is really playing, not just selected.
  await page.getByText(/^(?!0:00)\d:\d\d \/ 2:00$/).waitFor();
  await button(page, 'Pause').click();
  await button(page, 'Play').waitFor();
  // Elsewhere is missing because the player passed over the link, which doesn't count as a play.
  expect(await sql('select title from listening_history order by played_at')).toEqual([
    { title: 'Short' },
    { title: 'Long' },
  ]);

  await button(page, 'Share').click();
  await button(page, 'Allow and share').click();
  await page.getByRole('button', { name: /ben/ }).click();
  await shown(page, 'Shared with ben.').waitFor();

  const bens = await open('/music', ben);
  // Anna has paused by now, and Long still shows to Ben.
  await bens.getByText(/^🎵 Long/).waitFor();
  await bens.goto(`/user/${anna.id}`);
  await bens.getByRole('link', { name: 'Listening to Long' }).waitFor();
});

test('a recipe that arrived in part is completed, and opens for somebody else in Discover', async () => {
  const page = await open('/recipes', anna);
  await button(page, 'Add a recipe').click();
  await type(page, 'Title', 'Soup');
  // Blank lines and outer spaces are there to be dropped: the steps must end up as two rows, Chop
  // and Boil.
  await type(page, 'Ingredients, one per line', 'Water\n\n Leek ');
  await type(page, 'Steps, one per line', 'Chop\n\nBoil');
  await page.getByRole('switch', { name: 'Show in Discover so others can see it' }).click();
  // Only the first request for the steps fails, so the recipe itself is saved without them and the
  // second attempt gets through.
  await page.route('**/recipe_steps*', (route) => route.fulfill({ status: 403, json: { message: 'No.' } }), {
    times: 1,
  });
  await button(page, 'Create recipe').click();
  await shown(page, 'Recipe saved, but not all of it').waitFor();
  await button(page, 'OK').click();
  await button(page, 'Save the rest').click();
  await button(page, 'Save the rest').waitFor({ state: 'detached' });
  await expect.poll(() => sql('select from recipe_steps')).toHaveLength(2);
  // Saving the rest completes the recipe that is already there. A second row would mean it had
  // been created again.
  expect(await sql('select from recipes')).toHaveLength(1);

  const bens = await open('/recipes', ben);
  await shown(bens, 'Discover').click();
  await button(bens, 'Soup').click();
  await Promise.all(['Leek', '2', 'Boil'].map((text) => shown(bens, text).waitFor()));
  // `count` doesn't wait, so it comes after the waits above, when the recipe is on the page.
  expect(await button(bens, 'Delete recipe').count()).toBe(0);

  await button(page, 'Soup').click();
  await button(page, 'Delete recipe').click();
  await button(page, 'Delete').click();
  await shown(page, 'No recipes yet').waitFor();
});
