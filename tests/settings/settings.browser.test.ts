/*
 * Walks through the settings pages as Anna and compares them with her stored row. Changes take
 * effect on screen at once, gather across pages and reach the database together on Save.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startJourney } from '../support/journey.ts';

let journey: Awaited<ReturnType<typeof startJourney>>;
beforeAll(async () => {
  journey = await startJourney();
});
afterAll(() => journey?.stop());

test('settings are tried on, saved together, and leave alone what another device has set', async () => {
  const { anna, sql } = journey;
  const { page, errors } = await journey.openApp('/settings', { as: anna });
  const ground = () => page.evaluate(() => getComputedStyle(document.body).backgroundColor);

  await page.getByText('Appearance', { exact: true }).click();
  await expect.poll(ground).toBe('rgb(255, 255, 255)');
  await page.getByRole('radio', { name: 'Dark' }).click();
  await expect.poll(ground).toBe('rgb(13, 13, 26)');
  await page.getByRole('radio', { name: 'Extra large' }).click();
  const stored = () =>
    sql('select dark_mode_pref, text_size, who_can_message, bubble_style from public.users where id = $1', [
      anna.id,
    ]);
  // The page is already dark, but nothing may be stored before Save.
  expect(await stored()).toMatchObject([{ dark_mode_pref: 'system', text_size: 'medium' }]);
  // Changed elsewhere while edits are pending. That 'square' survives the save below shows that
  // untouched settings aren't written back.
  await sql(`update public.users set bubble_style = 'square' where id = $1`, [anna.id]);

  // What was changed on one page is saved from the next.
  await page.goBack();
  await page.getByText('Privacy & Security').click();
  await page.getByText('Who can message me', { exact: false }).scrollIntoViewIfNeeded();
  // Every div around the heading matches, and the last in document order is the innermost, which
  // keeps the click out of other groups with the same choice.
  await page
    .locator('div', { has: page.getByRole('heading', { name: 'WHO CAN MESSAGE ME' }) })
    .last()
    .getByRole('radio', { name: 'Contacts only' })
    .click();
  await page.getByRole('button', { name: 'Save' }).click();
  await page.getByText('Settings saved').waitFor();
  expect(await stored()).toEqual([
    { dark_mode_pref: 'dark', text_size: 'xl', who_can_message: 'contacts_only', bubble_style: 'square' },
  ]);
  expect(errors).toEqual([]);
});
