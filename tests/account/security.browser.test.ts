/*
 * Drives the app's account security through browser pages: two-factor sign-in, ending another
 * device's session, password reset behind a second factor, and a change of address. One journey is
 * started before the tests and shared by them all, so each test makes an account under a name of
 * its own. Accounts come from the API or from SQL, while the behaviour under test goes through the
 * page by its visible texts and roles. Most steps wait for a text or heading before the next
 * press, since the app answers asynchronously.
 */
import { TOTP } from 'otpauth';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { LEGAL_VERSION } from '../../lib/legal/index.ts';
import { startJourney } from '../support/journey.ts';

let journey: Awaited<ReturnType<typeof startJourney>>;
beforeAll(async () => {
  journey = await startJourney();
});
// The hook runs even when the start failed, and then there is no journey to stop.
afterAll(() => journey?.stop());

/**
 * This button serves as the sign that a person is signed in and past every gate.
 */
const inbox = (page: Page) => page.getByRole('button', { name: 'New chat, group or channel' });
const dialog = (page: Page, title: string) => page.getByRole('heading', { name: title });
/** A dialog stands above the screen, so its button is the last of that name. */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().click();

/** An account that has been through its first steps. */
async function member(username: string) {
  // Signing up through the API skips the form, so the metadata has to carry what the form would
  // have asked for.
  const { data, error } = await journey.visitor.auth.signUp({
    email: `${username}@example.com`,
    password: 'secret-1',
    options: { data: { username, birthday: '2000-02-01', terms_version: LEGAL_VERSION } },
  });
  if (error) throw error;
  // With these two columns filled, the first sign-in goes straight to the app instead of the first
  // steps.
  await journey.sql(
    `update public.users set onboarded_at = now(), interests = '{music}' where id = '${data.user!.id}'`,
  );
}

async function signIn(page: Page, name: string) {
  await page.getByPlaceholder('Email').fill(`${name}@example.com`);
  await page.getByPlaceholder('Password').fill('secret-1');
  await press(page, 'Sign In');
}

async function confirm(page: Page, title: string, button = 'OK') {
  await dialog(page, title).waitFor();
  await press(page, button);
  // Without this wait, a following press could still hit the closing dialog, because the last
  // button of a name wins.
  await dialog(page, title).waitFor({ state: 'detached' });
}

/** A code works once, and the present one may have been used. */
const nextCode = (app: TOTP) => app.generate({ timestamp: Date.now() + 30_000 });

test('two-step verification: set up, asked for, passed with a code and with a backup code', async () => {
  await member('vera');
  const { page, errors } = await journey.openApp('/two-factor');
  await signIn(page, 'vera');
  await press(page, 'Set up two-factor');
  // The secret is read off the screen as base32: 32 characters of 5 bits make 160 bits. With it
  // the test can compute the same codes as an authenticator app.
  const secret = await page.getByText(/^[A-Z2-7]{32}$/).innerText();
  const app = new TOTP({ secret });
  const codeField = page.getByPlaceholder('000000');
  await codeField.fill(app.generate());
  await press(page, 'Turn on two-factor');
  await confirm(page, 'Two-factor turned on');
  await page.getByText('Two-factor is on').waitFor();

  await page.goto(`${journey.url}/recovery-codes`);
  await press(page, 'Generate new codes');
  await confirm(page, 'Generate new recovery codes?', 'Generate');
  // Any one of the ten codes will do. It has to be noted now, for the sign-in at the end of the
  // test.
  const backup = await page
    .getByText(/^[A-Z2-9]{4}-[A-Z2-9]{4}$/)
    .first()
    .innerText();
  await page.getByText('10 codes remaining').waitFor();

  await page.goto(`${journey.url}/settings`);
  await press(page, 'Sign out');
  await confirm(page, 'Sign out?', 'Sign out');
  await page.getByText('Welcome back').waitFor();

  // A locator looks the heading up anew at each use, so it can be made before the dialog exists
  // and serve for every later sign-in.
  const prompt = dialog(page, 'Two-factor required');
  await signIn(page, 'vera');
  await prompt.waitFor();
  // count() doesn't wait, so it means something only after the prompt has appeared.
  expect(await inbox(page).count()).toBe(0);

  // Neither another address nor a lost connection leads past it.
  await page.goto(`${journey.url}/settings`);
  await prompt.waitFor();
  // Only the backend's paths are cut off. The page itself still loads, so the reload shows what
  // the app does when it can't ask the server.
  await page.route('**/{rest,auth,functions}/v1/**', (route) => route.abort());
  await page.reload();
  await prompt.waitFor();
  // This request is aborted on its way, so a correct code must still not open the settings.
  await codeField.fill(app.generate());
  await press(page, 'Verify');
  await page.getByText('No internet connection').waitFor();
  expect(await page.getByText('Privacy & Security').count()).toBe(0);
  // unroute needs the same pattern as route; with another one the requests would go on failing.
  await page.unroute('**/{rest,auth,functions}/v1/**');

  await codeField.fill('123 456');
  await press(page, 'Verify');
  await page.getByText('Wrong code. Try again.').waitFor();
  // The present code may have been spent when two-factor was turned on, so this takes the one for
  // the next 30 seconds. It relies on the server accepting a code one step early.
  await codeField.fill(nextCode(app));
  await press(page, 'Verify');
  await page.getByText('Privacy & Security').waitFor();

  await press(page, 'Sign out');
  await confirm(page, 'Sign out?', 'Sign out');
  await signIn(page, 'vera');
  await prompt.waitFor();
  await page.getByText('Lost your phone? Use a backup code').click();
  // The right shape with the wrong content, so that the refusal comes from checking the code and
  // not from its form.
  await page.getByPlaceholder('ABCD-2345').fill('WRNG-CODE');
  await press(page, 'Use backup code');
  await page.getByText('isn’t right').waitFor();
  // Lower case must do as well as the capitals in which the code was shown.
  await page.getByPlaceholder('ABCD-2345').fill(backup.toLowerCase());
  await press(page, 'Use backup code');
  await inbox(page).waitFor();
  // Signing in with a backup code also turns two-factor off, so the lost phone is no longer asked
  // for.
  await page.goto(`${journey.url}/two-factor`);
  await page.getByText('Two-factor is off').waitFor();
  expect(errors).toEqual([]);
});

test('a device that is signed out from another leaves at once, and can sign in again', async () => {
  await member('wim');
  // Each openApp call stands for a device with its own session.
  const phone = await journey.openApp('/');
  const lost = await journey.openApp('/');
  for (const { page } of [phone, lost]) {
    await signIn(page, 'wim');
    await inbox(page).waitFor();
  }
  await phone.page.goto(`${journey.url}/sessions`);
  // Exactly one other device is listed, which the click needs: a locator that matches two elements
  // throws.
  const other = phone.page.getByRole('button', { name: /Last active/ });
  await other.click();
  await press(phone.page, 'Sign out');
  await phone.page.getByText('No other devices').waitFor();

  // Nothing was pressed on the lost device; the dialog has to come by itself.
  await confirm(lost.page, 'Signed out');
  await lost.page.getByText('Welcome back').waitFor();
  await signIn(lost.page, 'wim');
  await inbox(lost.page).waitFor();
  await lost.page.reload();
  await inbox(lost.page).waitFor();
  // The phone has kept its own session, and now lists the other device again under its new one.
  await phone.page.reload();
  await other.waitFor();
});

test('the link of a password mail leads no further than the second factor', async () => {
  const { client } = await journey.person('yara', { terms_version: LEGAL_VERSION });
  const { data: factor } = await client.auth.mfa.enroll({ factorType: 'totp' });
  const app = new TOTP({ secret: factor!.totp.secret });
  // This spends the present code, which is why the prompt further down gets the next one.
  await client.auth.mfa.challengeAndVerify({ factorId: factor!.id, code: app.generate() });

  const { page } = await journey.openApp('/login');
  await page.getByPlaceholder('Email').fill('yara@example.com');
  await page.getByText('Forgot password?').click();
  await confirm(page, 'Check your email');
  // The newest mail in the outbox is the one just asked for, and its first address, up to the next
  // white space, is the link.
  await page.goto(/https?:\/\/\S+/.exec(journey.outbox.sent.at(-1)!.text)![0]);
  await dialog(page, 'Two-factor required').waitFor();
  // The reset form must not stand behind the prompt either. It shows only once the code is
  // verified.
  expect(await page.getByText('You opened a password reset link.').count()).toBe(0);
  await page.getByPlaceholder('000000').fill(nextCode(app));
  await press(page, 'Verify');
  await page.getByText('You opened a password reset link.').waitFor();
  // Placeholders match by part and without regard to case, so without exact this would also find
  // "Confirm new password".
  await page.getByPlaceholder('New password', { exact: true }).fill('secret-2');
  await page.getByPlaceholder('Confirm new password').fill('secret-2');
  await press(page, 'Update password');
  await dialog(page, 'Password changed').waitFor();
});

test('a new sign-in address that needs no confirmation promises no mail', async () => {
  await member('otto');
  const { page, errors } = await journey.openApp('/settings/account');
  await signIn(page, 'otto');
  // The capitals are deliberate: the address has to come back in lower case below.
  await page.getByPlaceholder('you@example.com').fill('Otto-New@example.com');
  await press(page, 'Send confirmation');
  await confirm(page, 'Email updated');
  await page.getByText('otto-new@example.com', { exact: true }).waitFor();
  expect(errors).toEqual([]);
});
