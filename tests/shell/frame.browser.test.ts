/*
 * Checks the frame around the screens in a browser: what Back closes, how tabs count in the
 * history, and what is left standing when a read fails or a row is malformed. The tests share one
 * chat between anna and ben, and the message written before them is opened in the first test and
 * starred in a later one. Bad answers are put in by routes on the page, so the backend itself
 * stays whole.
 */
import type { Page } from 'playwright-core';
import { afterAll, expect, test } from 'vitest';
import { button, field, shown, startChatJourney } from '../support/chatJourney.ts';

const journey = await startChatJourney();
afterAll(journey.stop);
const { anna, ben, chat, openApp } = journey;

const say = async (message: { content: string; media_type?: string }) => {
  const row = { conversation_id: chat, sender_id: ben.id, ...message };
  return (await ben.client.from('messages').insert(row).select('id').single().throwOnError()).data.id;
};
const back = (page: Page) => page.evaluate(() => history.back());
const path = (page: Page) => new URL(page.url()).pathname;
const tab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true });
/**
 * The comma or full stop after the name keeps out longer names: "ben, Hello" fits, "bennet"
 * doesn't.
 */
const inboxRow = (page: Page) => page.getByRole('button', { name: /^ben[,.]/ });

const hello = await say({ content: 'Hello' });

test('Back closes what lies on top, and only then leaves the screen', async () => {
  const { page, errors } = await openApp('/', { as: anna });
  await inboxRow(page).click();
  await field(page).waitFor();
  await shown(page, 'Hello').click({ button: 'right' });
  await shown(page, 'Copy text').waitFor();

  await back(page);
  await shown(page, 'Copy text').waitFor({ state: 'hidden' });
  await expect.poll(() => path(page)).toBe(`/chat/${chat}`);
  expect(await field(page).isVisible()).toBe(true);

  await back(page);
  await field(page).waitFor({ state: 'hidden' });
  expect([path(page), errors]).toEqual(['/', []]);
});

test('tabs leave no trail, and Back from one leads to the inbox', async () => {
  const { page } = await openApp('/', { as: anna });
  for (const [name, address] of [
    ['Settings', '/settings'],
    ['Chats', '/'],
    ['Settings', '/settings'],
  ] as const) {
    await tab(page, name).click();
    await expect.poll(() => path(page)).toBe(address);
  }
  await back(page);
  await expect.poll(() => path(page)).toBe('/');
  await inboxRow(page).waitFor();
  // Hidden ones are counted too, so a second inbox left beneath the first would show up here.
  expect(await page.getByRole('button', { name: /^ben[,.]/, includeHidden: true }).count()).toBe(1);
});

test('a list tells a failed read, tries again, and loads anew when it is pulled down', async () => {
  const { page } = await openApp('/settings', { as: anna });
  await page.route('**/starred_messages?*', (route) =>
    route.fulfill({ status: 500, json: { message: 'No' } }),
  );
  await page.goto('/starred');
  await shown(page, 'Could not load your starred messages').waitFor();
  // Lifted before the press, so the second try reaches the real backend, which has no starred
  // messages yet.
  await page.unroute('**/starred_messages?*');
  await button(page, 'Try again').click();
  await shown(page, 'No starred messages').waitFor();

  // Written behind the page's back; the list still says it is empty until the pull makes it read
  // again.
  await anna.client.from('starred_messages').insert({ user_id: anna.id, message_id: hello }).throwOnError();
  // The pull is made of raw touch events: down at 200, then by way of 300 to 420, and let go after
  // the loop.
  const screen = await page.context().newCDPSession(page);
  for (const [type, y] of [
    ['touchStart', 200],
    ['touchMove', 300],
    ['touchMove', 420],
  ] as const) {
    await screen.send('Input.dispatchTouchEvent', { type, touchPoints: [{ x: 200, y }] });
  }
  await screen.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  await page.getByText('Direct message').waitFor();
});

test('a row that throws costs that row, and a screen that throws that screen', async () => {
  const { page } = await openApp('/settings', { as: anna });
  // The content is a number where a text belongs, which breaks the drawing of this one row. The
  // null further down has no fields at all and takes the whole screen with it.
  const broken = { id: '1', created_at: '2026-01-01T00:00:00Z', message: { id: '1', content: 7 } };
  await page.route('**/starred_messages?*', (route) => route.fulfill({ json: [broken] }));
  await page.goto('/starred');
  await shown(page, 'This can’t be shown.').waitFor();

  await page.route('**/starred_messages?*', (route) => route.fulfill({ json: [null] }));
  await page.reload();
  await shown(page, 'This screen could not be shown.').waitFor();
  await button(page, 'Go back').click();
  await inboxRow(page).waitFor();
});

test('nonsense in a message blanks nobody’s app', async () => {
  await say({
    media_type: 'location',
    content: '{"lat":1,"lng":2,"live":"x","until":"soon","label":"The pier"}',
  });
  const page = await journey.open('anna');
  await page
    .getByText('1.00000, 2.00000')
    .or(page.getByText(/location|The pier/i))
    .last()
    .waitFor();
  // The constraint would refuse a kind it doesn't know, so it has to go before the odd message can
  // be stored.
  await journey.sql(`alter table messages drop constraint if exists messages_media_type_check`);
  // Plain objects inherit a property called constructor, so a bare lookup by this kind would find
  // a function instead of undefined.
  await say({ media_type: 'constructor', content: 'Odd one' });
  await page.getByText('Odd one').filter({ visible: true }).last().click({ button: 'right' });
  await shown(page, 'Reply').click();
  await field(page).waitFor();
  expect(await page.getByText('can’t be shown').count()).toBe(0);
  expect(journey.errors.flat()).toEqual([]);
});
