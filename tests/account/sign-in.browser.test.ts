/*
 * Walks through the ways into the app and out of it: the intro, signing up, signing in, a session
 * that ends, a suspension and a forgotten password. The tests share one journey and its database,
 * so each uses a username of its own. Pages are driven as a person would, and SQL serves to set up
 * states that the page can't bring about and to check what was stored.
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

/**
 * Waiting for this button is how the tests tell that the app itself is open.
 */
const inbox = (page: Page) => page.getByRole('button', { name: 'New chat, group or channel' });
const dialog = (page: Page, title: string) => page.getByRole('heading', { name: title });

/** An account that has been through its first steps. */
async function member(username: string): Promise<string> {
  const { data, error } = await journey.visitor.auth.signUp({
    email: `${username}@example.com`,
    password: 'secret-1',
    options: { data: { username, birthday: '2000-02-01', terms_version: LEGAL_VERSION } },
  });
  if (error) throw error;
  // The id goes back to the caller because a suspension is stored by id, not by username.
  const id = data.user!.id;
  await journey.sql(`update public.users set onboarded_at = now(), interests = '{music}' where id = '${id}'`);
  return id;
}

async function fillSignUp(page: Page, name: string, born: string) {
  await page.getByPlaceholder('Username (optional)').fill(name);
  // Coming from the sign-in page, there may be more than one such field in the document. A plain
  // locator would then throw, while last() takes the later one.
  await page.getByPlaceholder('Email').last().fill(`${name}@example.com`);
  await page.getByPlaceholder('Password', { exact: true }).last().fill('secret-1');
  await page.getByPlaceholder('Confirm password').fill('secret-1');
  // The whole date is typed key by key from the day field on, day first: 01022000 becomes
  // 2000-02-01. A plain fill would put all eight digits into that one field.
  await page.getByPlaceholder('DD').pressSequentially(born);
}

async function signIn(page: Page, name: string, password = 'secret-1') {
  await page.getByPlaceholder('Email').fill(`${name}@example.com`);
  await page.getByPlaceholder('Password').fill(password);
  await page.getByRole('button', { name: 'Sign In' }).click();
}

test('a new device shows the intro, and then never again', async () => {
  // Here the browser has not seen the intro yet, which the other tests leave out.
  const { page, errors } = await journey.openApp('/', { onboarded: false });
  await page.getByText('Skip').waitFor();
  const next = page.getByRole('button', { name: 'Next' });
  const start = page.getByRole('button', { name: 'Get started' });
  await next.click();
  await next.click();
  await start.waitFor();
  await page.waitForTimeout(1000); // for the slide to stand still
  // Back to the first one with the wheel, and on from there one by one.
  await page.mouse.move(200, 300);
  // A negative sideways delta scrolls back, and 3000 pixels are more than enough to reach the
  // first slide.
  await page.mouse.wheel(-3000, 0);
  await next.click();
  await page.waitForTimeout(1000);
  // After the wheel, one press must lead to the second slide. Had the page still counted from the
  // last one, "Get started" would be here already.
  expect(await start.count()).toBe(0);
  await next.click();
  await start.click();
  await page.getByText('Welcome back').waitFor();
  // Opening the intro by its address after it is done must end at the sign-in page.
  await page.goto(`${journey.url}/onboarding`);
  await page.getByText('Welcome back').waitFor();
  expect(new URL(page.url()).pathname).toBe('/login');
  expect(errors).toEqual([]);
});

test('signing up opens the app, and a reload keeps the person signed in', async () => {
  // Overlays are on so that tips may appear: the test checks both that none disturbs the first
  // steps and that one comes afterwards.
  const { page, errors } = await journey.openApp('/', { overlays: true });
  await page.getByText('Sign up').click();
  await fillSignUp(page, 'clara', '01022000');
  await page.getByRole('button', { name: 'Create Account' }).click();
  // The first attempt leaves the box for the terms unticked, so it must be stopped by this dialog.
  await dialog(page, 'Terms and policies').waitFor();
  await page.getByRole('button', { name: 'OK' }).click();
  await page.getByRole('checkbox').click();
  await page.getByRole('button', { name: 'Create Account' }).click();

  await page.getByText('What are you into?').waitFor();
  for (const interest of ['Travel', 'Anime', 'Books']) await page.getByText(interest).click();
  await page.getByRole('button', { name: 'Continue' }).click();
  await page.getByText('Welcome to Vantiro').waitFor();
  // This browser has no contacts to ask for.
  await page.getByText('Allow notifications', { exact: true }).waitFor();
  expect(await page.getByText('Allow contacts', { exact: true }).count()).toBe(0);
  // The tip of the page that led here would be up by now.
  await page.waitForTimeout(1500);
  expect(await page.getByText('Got it').count()).toBe(0);
  await page.getByText('Skip').click();
  await page.getByText('PRIVACY & SECURITY', { exact: true }).waitFor();
  await page.getByText('Skip', { exact: true }).last().click();
  // The tip does come once the first steps are done, which gives the count of zero above its
  // meaning.
  await page.getByText('Got it').click();
  await inbox(page).waitFor();
  await page.reload();
  await inbox(page).waitFor();
  // The birthday is cast to text so that it compares as a plain string, free of time zones.
  const [row] = await journey.sql(
    `select own_birthday::text as birthday, interests, onboarded_at is not null as onboarded
    from public.users where username = 'clara'`,
  );
  // Interests are compared in order, so they have to be stored as they were clicked.
  expect(row).toEqual({
    birthday: '2000-02-01',
    interests: ['Travel', 'Anime', 'Books'],
    onboarded: true,
  });
  expect(errors).toEqual([]);
});

test('somebody under age gets no account', async () => {
  const { page } = await journey.openApp('/signup');
  // Born on 1 January ten years ago, the child is ten on whatever day the test runs.
  await fillSignUp(page, 'kid', `0101${new Date().getFullYear() - 10}`);
  await page.getByRole('button', { name: 'Create Account' }).click();
  await dialog(page, 'You must be 18 or older').waitFor();
  // The dialog alone doesn't prove it, so the table of accounts is checked as well.
  expect(await journey.sql(`select id from auth.users where email = 'kid@example.com'`)).toEqual([]);
});

test('a wrong password stays out, the right one opens the shared link that led here', async () => {
  await member('dora');
  const { page } = await journey.openApp('/app/browser?url=https%3A%2F%2Fexample.com');
  await signIn(page, 'dora', 'wrong-1');
  await dialog(page, 'Login failed').waitFor();
  await page.getByRole('button', { name: 'OK' }).click();
  await dialog(page, 'Login failed').waitFor({ state: 'detached' });
  await signIn(page, 'dora');
  await page.getByText('https://example.com').waitFor();
  // Going back must lead to the inbox, not to the sign-in page that was passed.
  await page.goBack();
  await inbox(page).waitFor();
});

test('a session that the server ended leads back to the sign-in page', async () => {
  await member('emil');
  const { page } = await journey.openApp();
  await signIn(page, 'emil');
  await inbox(page).waitFor();
  // This ends the sessions of everybody in the shared database. The other tests don't mind, as
  // each signs in afresh.
  await journey.sql(`delete from auth.sessions`);
  // An access token stays valid by itself until it runs out, so deleting the session isn't enough.
  // An expiry of 1, a second into 1970, makes the client refresh, and the unknown refresh token
  // makes that fail.
  await page.evaluate(() => {
    const key = Object.keys(localStorage).find((name) => name.endsWith('-auth-token'))!;
    const session = JSON.parse(localStorage.getItem(key)!);
    localStorage.setItem(key, JSON.stringify({ ...session, expires_at: 1, refresh_token: 'gone' }));
  });
  await page.reload();
  await page.getByText('Welcome back').waitFor();
});

test('a suspended person sees why, and can only sign out', async () => {
  const finn = await member('finn');
  // The row gives no end, which is what the text about the end date depends on.
  await journey.sql(`insert into public.user_bans (user_id, reason) values ('${finn}', 'Spam')`);
  const { page } = await journey.openApp();
  await signIn(page, 'finn');
  await dialog(page, 'Account suspended').waitFor();
  await page.getByText('This suspension has no end date.').waitFor();
  await page.getByRole('button', { name: 'Sign out' }).click();
  await dialog(page, 'Account suspended').waitFor({ state: 'detached' });
  await page.getByText('Welcome back').waitFor();
});

test('the link of a password mail leads to a new password', async () => {
  await member('hugo');
  // With news due, which may not cover the form.
  const { page } = await journey.openApp('/login', { overlays: true });
  await page.getByPlaceholder('Email').fill('hugo@example.com');
  await page.getByText('Forgot password?').click();
  await dialog(page, 'Check your email').waitFor();
  // The link is kept because it is opened a second time at the end.
  const link = /https?:\/\/\S+/.exec(journey.outbox.sent.at(-1)!.text)![0];
  await page.goto(link);
  await page.getByText('You opened a password reset link.').waitFor();
  await page.getByPlaceholder('New password', { exact: true }).fill('secret-2');
  await page.getByPlaceholder('Confirm new password').fill('secret-2');
  await page.getByRole('button', { name: 'Update password' }).click();
  await dialog(page, 'Password changed').waitFor();
  // Signing in from outside the page proves that the server took the new password.
  const signedIn = await journey.visitor.auth.signInWithPassword({
    email: 'hugo@example.com',
    password: 'secret-2',
  });
  expect(signedIn.error).toBeNull();

  // Another browser page opens the used link, which must work only once.
  const { page: later } = await journey.openApp(link);
  await dialog(later, 'This link no longer works').waitFor();
});
