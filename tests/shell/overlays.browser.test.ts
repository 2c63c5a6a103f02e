/*
 * Leads one person through the overlays that come up unasked, in a single window opened with
 * `overlays` on. Each round waits for one heading, compares all that is visible with that one
 * name, and closes it, which makes room for the next. At the end a reload shows that nothing
 * closed comes back, and the database is asked for the consent.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { LEGAL_VERSION } from '../../lib/legal/index.ts';
import { startJourney } from '../support/journey.ts';

let journey: Awaited<ReturnType<typeof startJourney>>;
beforeAll(async () => {
  journey = await startJourney();
});
afterAll(() => journey?.stop());

const TERMS = 'Our terms and policies';
const NEWS = 'Vantiro has its own address';
const WARNING = 'A warning from the Vantiro team';
const TIPS = 'Your chats';

/** Which of the overlays that come up by themselves are on the screen. */
async function overlays(page: Page) {
  // `isVisible` answers at once and waits for nothing, so callers first wait for the heading they
  // expect. The names come back in the order of this list, not in the order of their appearance.
  const up: string[] = [];
  for (const name of [TERMS, NEWS, TIPS, WARNING]) {
    if (await page.getByRole('heading', { name }).isVisible()) up.push(name);
  }
  return up;
}

test('terms, news, tips and warnings come one after the other, and each only once', async () => {
  const { anna, sql } = journey;
  await sql(`update public.users set onboarded_at = now() where id = '${anna.id}'`);
  // The warning is there before the app opens, so it has to queue behind the other three from the
  // start.
  await sql(
    `insert into public.user_warnings (user_id, reason) values ('${anna.id}', 'Too many invitations.')`,
  );
  const { page, errors } = await journey.openApp('/', { as: anna, overlays: true });

  await page.getByRole('heading', { name: TERMS }).waitFor();
  // Time enough for the others to push forward.
  await page.waitForTimeout(1500);
  expect(await overlays(page)).toEqual([TERMS]);

  await page.getByRole('button', { name: 'Read the Privacy Policy' }).click();
  await page.getByText('1. What we collect').waitFor();
  await page.getByRole('link', { name: 'Terms of Service' }).first().click();
  await page.getByText('1. What these terms cover').waitFor();
  // Back leads from the terms to the policy they were opened from. Escape then closes the
  // document, and the question beneath must still be there to be agreed to.
  await page.getByRole('button', { name: 'Back' }).click();
  await page.getByText('1. What we collect').waitFor();
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'I agree' }).click();

  await page.getByRole('heading', { name: NEWS }).waitFor();
  expect(await overlays(page)).toEqual([NEWS]);
  await page.getByRole('button', { name: 'Done' }).click();

  await page.getByRole('heading', { name: TIPS }).waitFor();
  await page.waitForTimeout(1000);
  expect(await overlays(page)).toEqual([TIPS]);
  await page.getByRole('button', { name: 'Got it' }).click();

  await page.getByRole('heading', { name: WARNING }).waitFor();
  await page.waitForTimeout(1500);
  expect(await overlays(page)).toEqual([WARNING]);
  await page.getByRole('button', { name: 'Read the Community Guidelines' }).click();
  await page.getByRole('button', { name: 'Close' }).click();
  await page.getByRole('button', { name: 'I understand' }).click();

  await page.reload();
  await page.getByRole('button', { name: 'New chat, group or channel' }).waitFor();
  // An overlay that stays away gives nothing to wait for, so the test allows 2.5 seconds, longer
  // than any pause above, before it expects an empty list.
  await page.waitForTimeout(2500);
  expect(await overlays(page)).toEqual([]);
  const accepted = await sql<{ version: string }>(
    `select version from public.terms_acceptances where user_id = '${anna.id}'`,
  );
  // Exactly one row: agreeing stored the current version, and neither the documents read before
  // nor the reload added another.
  expect(accepted).toEqual([{ version: LEGAL_VERSION }]);
  expect(errors).toEqual([]);
});
