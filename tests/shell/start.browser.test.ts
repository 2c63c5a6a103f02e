/*
 * Checks how the app starts and ends in unusual conditions: an old address, a missing font, a
 * covered screen, no network, a reload midway, a suspension that is lifted. The tests share one
 * backend with its people and the direct chat of Anna and Ben, while each opens a page of its own.
 * They run from top to bottom on the same data, so a row that one of them changes is there for
 * those after it.
 */
import type { Page } from 'playwright-core';
import { afterAll, expect, test } from 'vitest';
import { button, field, shown, startChatJourney } from '../support/chatJourney.ts';

/**
 * Awaited at the top of the module, not in a hook, because the constants below are taken out of
 * the result before any test is registered.
 */
const journey = await startChatJourney();
afterAll(journey.stop);
const { anna, ben, stranger, chat, openApp, sql } = journey;

await ben.client.from('messages').insert({ conversation_id: chat, sender_id: ben.id, content: 'Hello' });

/**
 * The comma or full stop ends the name: a label that begins with "ben, " matches, one that begins
 * with "benny" doesn't.
 */
const inboxRow = (page: Page) => page.getByRole('button', { name: /^ben[,.]/ });

test('the base of shared addresses opens the inbox', async () => {
  const { page } = await openApp('/app/', { as: anna });
  await inboxRow(page).waitFor();
  expect(new URL(page.url()).pathname).toBe('/');
});

test('a font that doesn’t come breaks nothing', async () => {
  const { page, errors } = await openApp('/', { as: anna });
  // The app has loaded once by now, so the fonts are blocked for the full load that `goto` makes.
  // The listener has to stand before that load: a request that failed earlier would go unnoticed
  // and the wait would run out.
  await page.route('**/*.ttf', (route) => route.abort());
  const failed = page.waitForEvent('requestfailed', (request) => request.url().endsWith('.ttf'));
  await page.goto('/voice-rooms');
  await failed;
  await page.getByText('No voice rooms right now').waitFor();
  expect(errors).toEqual([]);
});

test('Tab reaches nothing beneath the terms', async () => {
  const { page } = await openApp(`/chat/${chat}`, { as: ben, overlays: true });
  await button(page, 'I agree').waitFor();
  // The chat's text field exists under the terms by now. Without this wait the presses could pass
  // merely because there was nothing beneath to reach.
  await page.locator('textarea').waitFor({ state: 'attached' });
  for (let presses = 0; presses < 20; presses++) {
    await page.keyboard.press('Tab');
    // Focus may be on an element marked `aria-modal`, on anything inside one, or on the body,
    // where it rests when no element has it. Checked after each of the 20 presses, since a single
    // stray stop would be missed at the end.
    expect(
      await page.evaluate(
        () =>
          !!document.activeElement?.closest('body :is([aria-modal], [aria-modal] *)') ||
          document.activeElement === document.body,
      ),
    ).toBe(true);
  }
  await button(page, 'I agree').click();
  await field(page).waitFor();
});

test('offline: settings and documents open, other screens say why not, and signing out ends at the form', async () => {
  const { page } = await openApp('/', { as: await journey.person('olga') });
  // Signing out offline ends at the sign-in form, so its script has to be here before the line is
  // cut.
  await page.waitForResponse(/login-.*\.js/);
  await page.waitForLoadState('networkidle');
  // Scripts fetched ahead come in bursts, and a quiet network may be only a gap between two. The
  // page counts its scripts twice, a second apart: 40 and then 43 gives false and another try, 43
  // and 43 gives true.
  await expect
    .poll(() =>
      page.evaluate(
        () =>
          new Promise((quiet) => {
            const count = () =>
              performance.getEntriesByType('resource').filter(({ name }) => name.endsWith('.js')).length;
            const before = count();
            setTimeout(() => quiet(count() === before), 1000);
          }),
      ),
    )
    .toBe(true);
  await page.context().setOffline(true);
  await button(page, 'Hide').click();
  await button(page, 'Hide').waitFor({ state: 'detached' });

  await button(page, 'Scan a QR code').click();
  await page.getByText('This needs a connection').waitFor();
  await page.evaluate(() => history.back());
  await page.getByRole('tab', { name: 'Settings' }).click();
  await page.getByRole('button', { name: /^Terms & policies/ }).click();
  await page.getByRole('button', { name: /Privacy Policy/ }).click();
  await page.getByText('1. What we collect').waitFor();
  await page.evaluate(() => history.back());
  await page.getByText('1. What we collect').waitFor({ state: 'hidden' });
  await page.evaluate(() => history.back());

  // After an hour without a line the session wants renewing, which nobody who leaves should wait for.
  await page.clock.setFixedTime(Date.now() + 2 * 3_600_000);
  await button(page, 'Sign out').click();
  await page.getByRole('dialog').getByRole('button', { name: 'Sign out' }).click();
  await button(page, 'Sign In').waitFor({ timeout: 15_000 });
  // `count` doesn't wait, so this comes after the form has appeared, when signing out is over and
  // a failure would have been reported.
  expect(await page.getByText('Could not sign out').count()).toBe(0);
});

test('a reload during the tour repeats no step', async () => {
  // Puts the account between two first steps: interests are chosen, but the steps aren't finished.
  // The backend creates its people with both done.
  await sql(`update users set interests = '{Music}', onboarded_at = null where id = '${stranger.id}'`);
  const { page } = await openApp('/', { as: stranger });
  await page.waitForURL('**/onboarding-tour');
  // The wait begins together with the reload, or a quick answer could slip past it. Only once the
  // person's row has been read again does the test go on, so a step that came back because of it
  // would show.
  await Promise.all([page.waitForResponse(/select=interests/), page.reload()]);
  await shown(page, 'Skip').click();
  await page.waitForURL('**/privacy-setup');
  // The journey's window skips the checkup by itself.
  await page.getByRole('button', { name: 'Search chats' }).click();
  await page.getByRole('textbox', { name: 'Search chats' }).fill('x');
  await shown(page, 'No chats found').waitFor();
  expect(new URL(page.url()).pathname).toBe('/');
});

test('when a suspension ends, the chats are there', async () => {
  await sql(
    `insert into user_bans (user_id, reason, expires_at) values ('${anna.id}', 'Spam', now() + interval '1 hour')`,
  );
  const { page } = await openApp('/', { as: anna });
  await shown(page, 'Account suspended').waitFor();
  await sql(`delete from user_bans where user_id = '${anna.id}'`);
  await page.clock.setFixedTime(Date.now() + 60_000);
  // Plays a return from the background, without a reload. The property set on the document hides
  // the browser's own, and `configurable` lets the second round of the loop define it again
  // instead of throwing.
  await page.evaluate(() => {
    for (const state of ['hidden', 'visible']) {
      Object.defineProperty(document, 'visibilityState', { value: state, configurable: true });
      document.dispatchEvent(new Event('visibilitychange'));
    }
  });
  await inboxRow(page).waitFor();
});
