/*
 * Walks through the ways in and out of an account: intro, sign-up, sign-in, a session that ended,
 * a suspension. All tests share one journey, and each opens a window with its own storage, so
 * nobody is signed in at the start. Accounts stay in the shared database, which is why each test
 * uses a name of its own. Where the screen alone proves too little, the tests also look at the
 * address or the rows.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { startJourney } from './journey.ts';

// This covers the tests, not the hooks: `beforeAll` gets its own, longer limit as its second
// argument.
vi.setConfig({ testTimeout: 60_000 });

let journey: Awaited<ReturnType<typeof startJourney>>;
beforeAll(async () => {
  journey = await startJourney();
}, 180_000);
// If the start failed there is no journey, and the `?.` keeps this hook from adding a second error
// to the real one.
afterAll(() => journey?.stop());

const inbox = (page: Page) => page.getByRole('tab', { name: 'Chats' });
const dialog = (page: Page, title: string) => page.getByRole('heading', { name: title });

async function fillSignUp(page: Page, name: string, born: string) {
  await page.getByPlaceholder('Username (optional)').fill(name);
  // `last` takes the form on top when the sign-in form still lies beneath with the same
  // placeholders. `exact` is needed because "Password" would otherwise also match "Confirm
  // password".
  await page.getByPlaceholder('Email').last().fill(`${name}@example.com`);
  await page.getByPlaceholder('Password', { exact: true }).last().fill('secret-1');
  await page.getByPlaceholder('Confirm password').fill('secret-1');
  // Typed key by key, beginning at the day, so that the form handles each digit as it would for a
  // person.
  await page.getByPlaceholder('DD').pressSequentially(born);
}

async function signIn(page: Page, name: string, password = 'secret-1') {
  await page.getByPlaceholder('Email').fill(`${name}@example.com`);
  await page.getByPlaceholder('Password').fill(password);
  await page.getByRole('button', { name: 'Sign In' }).click();
}

test('a new device shows the intro, and then never again', async () => {
  const { page, errors } = await journey.openApp('/', { onboarded: false });
  await page.getByText('Skip').waitFor();
  await page.getByRole('button', { name: 'Next' }).click();
  await page.getByRole('button', { name: 'Next' }).click();
  await page.getByRole('button', { name: 'Get started' }).click();
  await page.getByText('Welcome back').waitFor();
  // A full load, so the app can know only from storage that the intro was seen.
  await page.goto(`${journey.url}/onboarding`);
  await page.getByText('Welcome back').waitFor();
  expect(new URL(page.url()).pathname).toBe('/login');
  expect(errors).toEqual([]);
});

test('signing up opens the app, and a reload keeps the person signed in', async () => {
  const { page, errors } = await journey.openApp();
  await page.getByText('Sign up').click();
  await fillSignUp(page, 'clara', '01022000');
  // The first press comes with the box unticked and must end in the dialog, not in an account. The
  // same form, still filled in, goes through after the tick.
  await page.getByRole('button', { name: 'Create Account' }).click();
  await dialog(page, 'Terms and policies').waitFor();
  await page.getByRole('button', { name: 'OK' }).click();
  await page.getByRole('checkbox').click();
  await page.getByRole('button', { name: 'Create Account' }).click();
  await inbox(page).waitFor();
  await page.reload();
  await inbox(page).waitFor();
  const [row] = await journey.sql<{ username: string; birthday: string }>(
    `select username, own_birthday::text as birthday from public.users where username = 'clara'`,
  );
  // The day comes first: 01 02 2000 is 1 February. Read with the month first, it would be stored
  // as 2000-01-02.
  expect(row).toEqual({ username: 'clara', birthday: '2000-02-01' });
  expect(errors).toEqual([]);
});

test('somebody under age gets no account', async () => {
  const { page } = await journey.openApp('/signup');
  // 1 January ten years back: in 2030 that is 01012020, a child who is ten on whatever day the
  // test runs.
  await fillSignUp(page, 'kid', `0101${new Date().getFullYear() - 10}`);
  await page.getByRole('button', { name: 'Create Account' }).click();
  await dialog(page, 'You must be 18 or older').waitFor();
  expect(await journey.sql(`select id from auth.users where email = 'kid@example.com'`)).toEqual([]);
});

test('a wrong password stays out, the right one opens the shared link that led here', async () => {
  // The account is made through a client outside the browser, so the window itself remains signed
  // out.
  await journey.visitor.auth.signUp({ email: 'dora@example.com', password: 'secret-1' });
  const { page } = await journey.openApp('/app/browser?url=https%3A%2F%2Fexample.com');
  await signIn(page, 'dora', 'wrong-1');
  await dialog(page, 'Login failed').waitFor();
  await page.getByRole('button', { name: 'OK' }).click();
  // The second try has to wait until the dialog is gone, or it could meet a form that is still
  // covered.
  await dialog(page, 'Login failed').waitFor({ state: 'detached' });
  await signIn(page, 'dora');
  await page.getByText('https://example.com').waitFor();
  // The link was opened over the inbox, so going back has somewhere to lead.
  await page.goBack();
  await inbox(page).waitFor();
});

test('a session that the server ended leads back to the sign-in page', async () => {
  await journey.visitor.auth.signUp({ email: 'emil@example.com', password: 'secret-1' });
  const { page } = await journey.openApp();
  await signIn(page, 'emil');
  await inbox(page).waitFor();
  // Ends the sessions of everybody in this database, not just Emil's. Later tests sign in afresh
  // and don't depend on one.
  await journey.sql(`delete from auth.sessions`);
  await page.evaluate(() => {
    const key = Object.keys(localStorage).find((name) => name.endsWith('-auth-token'))!;
    const session = JSON.parse(localStorage.getItem(key)!);
    // Deleting the row isn't noticed while the stored access token still counts as valid. An
    // `expires_at` of 1, one second into 1970, makes the client renew it, and the refresh token
    // "gone" belongs to no session, so the renewal is refused.
    localStorage.setItem(key, JSON.stringify({ ...session, expires_at: 1, refresh_token: 'gone' }));
  });
  await page.reload();
  await page.getByText('Welcome back').waitFor();
});

test('a suspended person sees why, and can only sign out', async () => {
  const { data } = await journey.visitor.auth.signUp({ email: 'finn@example.com', password: 'secret-1' });
  // No `expires_at` is given, which is what brings up the sentence about a missing end date below.
  await journey.sql(`insert into public.user_bans (user_id, reason) values ('${data.user!.id}', 'Spam')`);
  const { page } = await journey.openApp();
  await signIn(page, 'finn');
  await dialog(page, 'Account suspended').waitFor();
  await page.getByText('This suspension has no end date.').waitFor();
  await page.getByRole('button', { name: 'Sign out' }).click();
  await dialog(page, 'Account suspended').waitFor({ state: 'detached' });
  await page.getByText('Welcome back').waitFor();
});

test('an address that would ring somebody opens the inbox instead', async () => {
  const { page } = await journey.openApp();
  await journey.visitor.auth.signUp({ email: 'gina@example.com', password: 'secret-1' });
  await signIn(page, 'gina');
  // Signing in has to finish first: leaving the page earlier could lose the session, and the inbox
  // would then not appear for another reason.
  await inbox(page).waitFor();
  await page.goto(`${journey.url}/call/1?role=caller&otherUserId=2`);
  await inbox(page).waitFor();
  expect(new URL(page.url()).pathname).toBe('/');
});
