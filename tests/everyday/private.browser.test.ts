/*
 * Walks through wellness, breathing, journal, household, notebook and places in a browser page,
 * from the first tap to the stored row. Requests are refused, or their answers lost, at chosen
 * moments, to see that the page returns to the true state and that a retry doesn't count twice.
 * Tables are often read without a filter, so a test that adds rows to one of them can disturb the
 * others. Each test opens its own page, and errors thrown there fail it when the windows close.
 */
import { afterAll, afterEach, expect, test } from 'vitest';
import { button, shown } from '../support/chatJourney.ts';
import { loseAnswer } from '../support/requests.ts';
import { choice, save, startEverydayJourney, type } from './journey.ts';

// The tools that somebody keeps for themselves.

const { anna, ben, sql, open, closeWindows, stop } = await startEverydayJourney();
afterAll(stop);
afterEach(async () => expect(await closeWindows()).toEqual([]));

/**
 * Stands in for the server's answer, so a request fulfilled with it never reaches the backend.
 */
const REFUSAL = { status: 403, json: { message: 'Not now.' } };

test('wellness opens with a consent, keeps a day, and forgets it with the consent', async () => {
  const page = await open('/wellness', anna);
  await button(page, 'I agree').click();
  await choice(page, 'Low').click();
  await type(page, "What's on your mind? (optional)", 'Rain');
  await save(page);
  await shown(page, 'Today: low · “Rain”').waitFor();

  // A triple click arrives as three taps, and each has to count: 3 × 250 = 750.
  await button(page, '+ Glass (250 ml)').click({ clickCount: 3 });
  await expect.poll(() => sql('select ml from water_intake')).toEqual([{ ml: 750 }]);
  await button(page, '+ Add goal').click();
  await type(page, 'Target (ml a day)', '500');
  await save(page);
  await shown(page, 'Today: 750 ml of 500 ml ✓').waitFor();
  await button(page, 'Sleep: Not logged').click();
  // The sheet is saved as it opens, so its preset times alone must yield a duration.
  await save(page);
  await page.getByRole('button', { name: /^Sleep: \d h/ }).waitFor();

  await shown(page, 'People I can call').click();
  await button(page, 'Add someone').click();
  await type(page, 'Name', 'Mum');
  await type(page, 'Phone number', '+44 (0) 12-3');
  await save(page);
  // Spaces, brackets and the dash are dropped from the number, while the leading plus stays.
  await shown(page, '+440123').waitFor();

  await page.goto('/wellness/history');
  await button(page, 'Delete entry').click();
  await button(page, 'Delete').click();
  await shown(page, 'Nothing logged in the last 90 days').waitFor();

  await page.goto('/wellness');
  await button(page, 'Withdraw consent and delete my logs').click();
  await button(page, 'Withdraw and delete').click();
  await page.waitForURL((url) => !url.pathname.includes('wellness'));
  // One row left in either table would make the union non-empty.
  expect(await sql('select 1 from water_intake union all select 1 from crisis_contacts')).toEqual([]);
  await page.goto('/wellness/breathe');
  await shown(page, 'Before you start').waitFor();
});

test('an unanswered consent check keeps the gate closed, and refused water comes back as it was', async () => {
  await ben.client.rpc('give_wellness_consent', { p_version: '1' });
  // The Swedish locale writes a date as year-month-day, and in local time, which is the form the
  // day is passed in.
  await ben.client.rpc('wellness_add_water', { p_day: new Date().toLocaleDateString('sv'), p_ml: 100 });
  // Opened on another screen first, so that the route is in place before wellness asks for
  // consent.
  const page = await open('/apps', ben);
  await page.route('**/rpc/wellness_*', (route) => route.fulfill(REFUSAL));
  await page.goto('/wellness');
  await shown(page, 'Could not check your consent').waitFor();
  // Playwright tries the route added last first. The consent check now gets through, while the
  // other wellness calls are still refused.
  await page.route('**/rpc/wellness_consented', (route) => route.continue());
  await button(page, 'Try again').click();
  await button(page, 'Undo 250').click();
  await shown(page, 'Could not save').waitFor();
  // Undoing 250 from 100 could at most leave 0. After the refusal the page must return to the
  // stored 100, not add 250 to whatever it showed.
  await shown(page, '100 ml of 2 L').waitFor();

  // A glass whose answer was lost counts once, and the one after it counts again.
  await button(page, 'OK').click();
  await page.unroute('**/rpc/wellness_*');
  const drink = () => button(page, '+ Glass (250 ml)').click();
  const stored = () => sql('select ml::int from water_intake where user_id = $1', [ben.id]);
  await loseAnswer(page, 'wellness_add_water', drink);
  // Listening starts together with the tap, so a quick answer can't be missed. The total is then
  // 100 + 250 = 350, because this tap only settles the lost glass; the next one makes 600.
  await Promise.all([page.waitForResponse('**/rpc/wellness_add_water'), drink()]);
  expect(await stored()).toEqual([{ ml: 350 }]);
  await drink();
  await expect.poll(stored, { timeout: 10_000 }).toEqual([{ ml: 600 }]);
});

test('a breathing session is logged once, when it has run its length', async () => {
  await ben.client.rpc('give_wellness_consent', { p_version: '1' });
  const page = await open('/wellness/breathe', ben);
  await choice(page, '1 min').click();
  await button(page, 'Start').click();
  // The first session is broken off and must leave no row behind.
  await button(page, 'Stop').click();
  await button(page, 'Start').click();
  // Stop on screen shows that the second session is running; moving the clock earlier would shift
  // its start as well.
  await button(page, 'Stop').waitFor();
  // Moves the page's date 90 seconds on while its timers keep running, so a one-minute session is
  // over without the wait. It must be stored with its length of 60, not the 90 that passed.
  await page.clock.setFixedTime(Date.now() + 90_000);
  await shown(page, 'Well done').waitFor();
  await expect
    .poll(() => sql('select kind, duration_s, completed from meditation_sessions'))
    .toEqual([{ kind: 'breathing:calm', duration_s: 60, completed: true }]);
});

test('a prompt leads to a first journal, and its entry begins a streak', async () => {
  const page = await open('/journal', anna);
  await page.getByRole('button', { name: /^Which small thing/ }).click();
  await type(page, 'Title (e.g. Morning pages)', 'Days');
  await button(page, 'Create journal').click();
  await button(page, 'Write an entry').click();
  // Nothing is typed before saving, so the stored body has to be the prompt that was tapped.
  await button(page, 'Save entry').click();
  await shown(page, 'day streak 🔥').waitFor();
  expect(await sql('select body from journal_entries')).toEqual([
    { body: expect.stringMatching(/^Which small thing.*\?$/) },
  ]);
});

test('a pet gets a task, which goes with it', async () => {
  const page = await open('/household', anna);
  await button(page, 'Add a member').click();
  await type(page, 'Name', 'Max');
  await choice(page, 'Pet').click();
  await button(page, 'Save member').click();
  await shown(page, 'Care').click();
  await button(page, 'Add a care task').click();
  await type(page, 'Task name (e.g. give Max his pill)', 'Pill');
  await choice(page, 'Max').click();
  await button(page, 'Save task').click();
  await button(page, 'Mark Pill done').click();
  // No frequency was picked, so daily is the preset, and the next date has to appear once the task
  // is marked done.
  await page.getByText(/^daily · for Max · next /).waitFor();
  await shown(page, 'Members').click();
  await button(page, 'Remove Max').click();
  await button(page, 'Remove').click();
  await shown(page, 'Care').click();
  await shown(page, 'No care tasks yet').waitFor();
});

test('a note opens as it was saved, and stays open when it can’t be deleted', async () => {
  const page = await open('/notebook', anna);
  await button(page, 'New note').click();
  await type(page, 'Title', 'Ideas');
  await type(page, 'Start writing…', 'A boat');
  await save(page);
  await button(page, 'Ideas').click();
  await type(page, 'Start writing…', 'A red boat');
  // Saving still works but reading the list again fails. The reopened note must therefore show the
  // text just saved, not the older "A boat" that was loaded before.
  await page.route('**/notebook_pages*', (route) =>
    route.request().method() === 'GET' ? route.fulfill(REFUSAL) : route.continue(),
  );
  await save(page);
  await button(page, 'Ideas').click();
  expect(await page.getByRole('textbox', { name: 'Start writing…' }).inputValue()).toBe('A red boat');
  await page.unroute('**/notebook_pages*');

  // Only the next request is refused, which is the first attempt to delete. The second goes
  // through, and it starts from the open note without choosing it again.
  await page.route('**/notebook_pages*', (route) => route.fulfill(REFUSAL), { times: 1 });
  await button(page, 'Delete note').click();
  await button(page, 'Delete').click();
  await shown(page, 'Could not delete').waitFor();
  await button(page, 'OK').click();
  await button(page, 'Delete note').click();
  await button(page, 'Delete').click();
  await shown(page, 'No notes yet').waitFor();
});

test('home is pinned where the phone is, and sent into a chat once though the answer is lost', async () => {
  // Creates the chat with Ben, so that he can be offered as somebody to send to.
  await anna.client.rpc('resolve_dm', { other_user: ben.id });
  const page = await open('/places', anna);
  await page.context().grantPermissions(['geolocation']);
  // Permission and position must be set before the page asks where the phone is.
  await page.context().setGeolocation({ latitude: 12.5, longitude: -3.25 });
  await button(page, 'Add home').click();
  await button(page, 'Save').click();
  // Saving without a location is stopped with a question, and the sheet stays open for the pin.
  await shown(page, 'Where is it?').waitFor();
  await button(page, 'OK').click();
  await button(page, 'Use where I am now').click();
  await shown(page, 'Pinned at 12.50000, -3.25000').waitFor();
  await save(page);
  await button(page, 'Share Home').click();
  const sendToBen = () => button(page, 'Send to ben').click();
  // The first tap's answer is lost and the second tap repeats the sending, yet the table may hold
  // one message only. It carries the coordinates as numbers, 12.5 rather than the 12.50000 on
  // screen.
  await loseAnswer(page, 'messages', sendToBen);
  await sendToBen();
  await shown(page, 'Shared with ben.').waitFor();
  expect(await sql('select content from messages')).toEqual([
    { content: '{"lat":12.5,"lng":-3.25,"label":"Home"}' },
  ]);
});
