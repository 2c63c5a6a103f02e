/*
 * Changes and deletes trips, playlists, shopping items and household members through browser pages
 * that talk to a running backend. Rows are first seeded through a person's client or plain SQL,
 * then the page is worked by its labels, and the outcome is read from the screen or from the
 * table. The tests share one journey, so a query that must not count another test's rows filters
 * by id. Several tests abort or hold requests by route, and such a route has to be lifted before
 * the step that should succeed.
 */
import type { Page } from 'playwright-core';
import { afterAll, afterEach, expect, test } from 'vitest';
import { button, shown } from '../support/chatJourney.ts';
import { loseNextAnswer } from '../support/requests.ts';
import { choice, save, startEverydayJourney, type } from './journey.ts';

// Changing and removing what is there already.

const { anna, ben, stranger, sql, open, closeWindows, stop } = await startEverydayJourney();
afterAll(stop);
// Closing also empties the list of windows, so a page error is charged to the test that opened the
// page.
afterEach(async () => expect(await closeWindows()).toEqual([]));

async function pickFromMenu(page: Page, menu: string, action: string) {
  await button(page, menu).click();
  await shown(page, action).click();
}

/**
 * Anna creates the trip through her own client, while both answers are written as SQL, so neither
 * person has to accept anything on screen. Tests that start here can count on two people going.
 */
async function tripWithBen() {
  const { id } = (await anna.client.from('trips').insert({ title: 'Porto' }).select('id').single()).data!;
  await sql(
    `insert into trip_participants (trip_id, user_id, rsvp) values ($1, $2, 'yes'), ($1, $3, 'yes')`,
    [id, anna.id, ben.id],
  );
  return id;
}

// 40 split between two leaves Ben owing Anna 20, and both of them try to record that same payment.
test('a payment that both sides record counts once', async () => {
  const id = await tripWithBen();
  await anna.client
    .from('trip_expenses')
    .insert({ trip_id: id, paid_by: anna.id, amount: 40, split_among: [anna.id, ben.id] });
  const pages = [await open(`/trips/${id}`, anna), await open(`/trips/${id}`, ben)] as const;
  // Both pages must have the payment form open before either records. Otherwise the second page
  // could already show that nobody owes anything, and the clash would not occur.
  for (const page of pages) {
    await choice(page, 'Costs').click();
    await button(page, 'Paid').click();
  }
  for (const page of pages) {
    await button(page, 'Record').click();
    await shown(page, 'Everyone is even. 🎉').waitFor();
  }
  await shown(pages[1], 'The costs have changed meanwhile. Check who owes whom now.').waitFor();
  // The two rows are the cost and one payment; a third would be the payment counted twice.
  // Postgres accepts a select without columns, which is enough for counting rows.
  expect(await sql('select from trip_expenses where trip_id = $1', [id])).toHaveLength(2);
});

test('a cost is split with somebody who said yes while the trip was open', async () => {
  const id = await tripWithBen();
  await ben.client.from('trip_participants').update({ rsvp: 'no' }).match({ trip_id: id, user_id: ben.id });
  const page = await open(`/trips/${id}`, anna);
  // Waiting for the old count proves that the page loaded while Ben was not going. The later "2
  // going" must then reach it without a reload.
  await shown(page, '1 going · 1 invited or not going').waitFor();
  await ben.client.from('trip_participants').update({ rsvp: 'yes' }).match({ trip_id: id, user_id: ben.id });
  await choice(page, 'Costs').click();
  await shown(page, '2 going').waitFor();
  await button(page, 'Add a cost').click();
  // The locator asks for a ticked box, so Ben has to be part of the split by default, not merely
  // listed.
  await page.getByRole('checkbox', { name: 'ben', checked: true }).waitFor();
});

test('a cost whose answer was lost counts once, as it was corrected', async () => {
  const id = await tripWithBen();
  const page = await open(`/trips/${id}`, anna);
  await choice(page, 'Costs').click();
  await button(page, 'Add a cost').click();
  await type(page, 'Amount', '40');
  // Set up just before saving, so that the request for the 40 is the one that loses its answer.
  await loseNextAnswer(page, /trip_expenses/);
  // A plain click instead of `save`, which would wait for the Save button to go away, while here
  // the sheet stays open behind the message.
  await button(page, 'Save').click();
  await button(page, 'OK').click();
  await type(page, 'Amount', '45');
  await save(page);
  // One row of 45 shows that the second save corrected the first. Two rows, 40 and 45, would mean
  // the retry was added as a new cost. The cast to int lets the result be compared with a plain
  // number.
  expect(await sql('select amount::int from trip_expenses where trip_id = $1', [id])).toEqual([
    { amount: 45 },
  ]);
});

test('a trip is renamed over a broken line, left by a friend and deleted', async () => {
  const id = await tripWithBen();
  const page = await open(`/trips/${id}`, anna);
  // Tells that the page has moved off this trip, wherever it goes next.
  const hasLeft = ({ pathname }: URL) => !pathname.includes(id);
  await pickFromMenu(page, 'Trip options', 'Edit trip');
  await type(page, 'Trip name', 'Braga');
  // The first rename is cut off on its way. The sheet must keep "Braga" so that the second save,
  // after the route is lifted, can send it without typing it again.
  await page.route('**/rest/v1/trips?*', (route) => route.abort());
  await button(page, 'Save').click();
  await button(page, 'OK').click();
  await page.unroute('**/rest/v1/trips?*');
  await save(page);
  await button(page, 'Add a stay').click();
  await type(page, 'Name', 'Hut');
  await save(page);

  const bens = await open(`/trips/${id}`, ben);
  await Promise.all(['Braga', 'Hut'].map((text) => shown(bens, text).waitFor()));
  // Ben leaves while the trip still exists. If Anna deleted it first, "Trip not available" would
  // say nothing about his having lost access.
  await pickFromMenu(bens, 'Trip options', 'Leave trip');
  await button(bens, 'Leave').click();
  await bens.waitForURL(hasLeft);
  await bens.goto(`/trips/${id}`);
  await shown(bens, 'Trip not available').waitFor();

  await pickFromMenu(page, 'Trip options', 'Delete trip');
  await button(page, 'Delete').click();
  await page.waitForURL(hasLeft);
  expect(await sql('select from trips where id = $1', [id])).toEqual([]);
});

test('tracks are moved, renamed and removed, and the link shows the outcome', async () => {
  const { id } = (
    await anna.client.from('playlists').insert({ name: 'Mix', is_public: true }).select('id').single()
  ).data!;
  // Positions start at 0 in the order A, B, C. Moving C up gives A, C, B; renaming B gives A, C,
  // Last; removing A leaves C, Last, which is what the guest must see.
  await anna.client.from('playlist_tracks').insert(
    ['A', 'B', 'C'].map((title, position) => ({
      playlist_id: id,
      position,
      title,
      track_url: 'https://example.org/song',
    })),
  );
  const page = await open(`/music/${id}`, anna);
  await pickFromMenu(page, 'More for C', 'Move up');
  // The menu has to be gone before the next one is opened.
  await shown(page, 'Move up').waitFor({ state: 'detached' });
  await pickFromMenu(page, 'More for B', 'Edit title / artist');
  await type(page, 'Title', 'Last');
  await save(page);
  await pickFromMenu(page, 'More for A', 'Remove from playlist');
  await button(page, 'Remove').click();
  await button(page, 'More for A').waitFor({ state: 'detached' });

  const guests = await open(`/music/${id}`, stranger);
  // `all()` takes whatever is on the page at that moment without waiting, so the line with the
  // track count is awaited first.
  await shown(guests, 'By anna · 2 tracks').waitFor();
  const menus = await guests.getByRole('button', { name: /^More for/ }).all();
  expect(await Promise.all(menus.map((menu) => menu.getAttribute('aria-label')))).toEqual([
    'More for C',
    'More for Last',
  ]);
  await guests.goto('/music/nonsense');
  await shown(guests, 'Playlist not available').waitFor();
});

// Expected course: Milk and Eggs are added and ticked, Milk is unticked, clearing removes Eggs,
// and Rice is added last. If the clearing overtook the unticking, Milk would be lost as well.
test('on a slow line every tap on a shopping list counts, in its order', async () => {
  await anna.client.from('shopping_lists').insert({ title: 'Market' });
  const page = await open('/shopping', anna);
  // The empty list must have loaded before the route below is set, or that load could be held back
  // too.
  await shown(page, 'Nothing in this list yet').waitFor();
  const line = Promise.withResolvers<void>();
  // Every matching request waits for the same promise, so the taps below have to work on what the
  // page shows before the server has answered.
  await page.route('**/shopping_list_items*', (route) => line.promise.then(() => route.continue()));
  // The tick is part of the locator, so a click waits until the previous tap is visible on the
  // item.
  const item = (name: string, checked: boolean) => page.getByRole('checkbox', { name, checked });
  for (const name of ['Milk', 'Eggs']) {
    await type(page, 'Add an item…', name);
    await button(page, 'Add item').click();
    await item(name, false).click();
  }
  await item('Milk', true).click();
  await button(page, 'Clear 1 checked').click();
  await type(page, 'Add an item…', 'Rice');
  await button(page, 'Add item').click();
  line.resolve();
  await expect
    .poll(() => sql('select name, checked from shopping_list_items order by name'))
    .toEqual([
      { name: 'Milk', checked: false },
      { name: 'Rice', checked: false },
    ]);
});

test('shopping items that fail together all come back, and none is added twice', async () => {
  const { id } = (
    await ben.client.from('shopping_lists').insert({ title: 'Corner shop' }).select('id').single()
  ).data!;
  const page = await open('/shopping', ben);
  await shown(page, 'Nothing in this list yet').waitFor();
  const line = Promise.withResolvers<void>();
  await page.route('**/shopping_list_items*', async (route) => {
    // Only adding is disturbed; other methods pass on as usual.
    if (route.request().method() !== 'POST') return route.fallback();
    await line.promise;
    // Tea is really stored, then its answer is thrown away, while Jam never gets to the server. To
    // the page both look like the same failure, so adding Tea again must not make a second row.
    if (route.request().postData()?.includes('Tea')) await route.fetch();
    await route.abort();
  });
  for (const name of ['Tea', 'Jam']) {
    await type(page, 'Add an item…', name);
    await button(page, 'Add item').click();
  }
  // Released only after both items were entered, so that they fail together.
  line.resolve();
  await shown(page, 'Not added yet').waitFor();
  await page.unroute('**/shopping_list_items*');
  await button(page, 'OK').click();
  await button(page, 'Add item').click();
  // The two returned items go in one after the other, and the second click waits until the first
  // has cleared the notice.
  await shown(page, 'Not added yet').waitFor({ state: 'hidden' });
  await button(page, 'Add item').click();
  await expect
    .poll(() => sql('select name from shopping_list_items where list_id = $1 order by name', [id]))
    .toEqual([{ name: 'Jam' }, { name: 'Tea' }]);
});

test('a row that was deleted elsewhere goes when it is touched', async () => {
  await anna.client.from('household_members').insert({ name: 'Max' });
  const page = await open('/household', anna);
  await button(page, 'Remove Max').click();
  // The row disappears while the confirmation is already open, so the click on Remove finds
  // nothing to delete. The page must still drop Max.
  await sql('delete from household_members');
  await button(page, 'Remove').click();
  await shown(page, 'No household members yet').waitFor();
});
