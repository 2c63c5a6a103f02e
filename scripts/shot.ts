/*
 * Opens one route of the running app in a browser, taps through it as the options ask and saves a
 * picture. Control runs straight down: the options are read, the server is asked whether it is up,
 * a session is fetched or an account made, and only then is a browser started and given that
 * session. The page is left to come to rest after loading and after each tap, so that the next
 * step finds a finished screen.
 */
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import { createClient, type Session } from '@supabase/supabase-js';
import type { Page } from 'playwright-core';
import { publishableKey } from '../server/access.ts';
import { DEMO_PASSWORD, FIRST_STEPS_DONE, openBrowser, openWindow } from '../tests/support/browser.ts';

const HELP = `npm run shot <route> -- [options]    takes a picture of a screen of the running app into shots/
  --as NAME    signed in as this person (anna); made when missing. "nobody" is signed out
  --dark       in the dark scheme
  --wide       in a wide window instead of a phone
  --port N     port of the running server (4000)
  --tap TEXT   first taps what shows this text; may be given again`;

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    as: { type: 'string', default: 'anna' },
    dark: { type: 'boolean', default: false },
    wide: { type: 'boolean', default: false },
    port: { type: 'string', default: '4000' },
    tap: { type: 'string', multiple: true, default: [] },
    help: { type: 'boolean', default: false },
  },
});
const [route] = positionals;
if (values.help || !route) {
  console.log(HELP);
  // Asking for help succeeds with 0, while a forgotten route ends with 1, so that a calling script
  // notices.
  process.exit(values.help ? 0 : 1);
}

async function signIn(url: string, name: string): Promise<Session> {
  const client = createClient(url, publishableKey, { auth: { persistSession: false } });
  const { auth } = client;
  const account = { email: `${name}@example.com`, password: DEMO_PASSWORD };
  // Signing in comes first, so an account is only made when this yields no session. If signing up
  // fails too, its error is the one thrown.
  const known = await auth.signInWithPassword(account);
  if (known.data.session) return known.data.session;
  const display_name = name[0]!.toUpperCase() + name.slice(1);
  const options = { data: { username: name, display_name, birthday: '1990-05-17' } };
  const added = await auth.signUp({ ...account, options });
  if (!added.data.session) throw added.error ?? new Error(`${name} could not sign in.`);
  // The client keeps the new session in memory even without `persistSession`, so this update runs
  // as the new person.
  await client.from('users').update(FIRST_STEPS_DONE).eq('id', added.data.session.user.id);
  return added.data.session;
}

/** `npm run dev` bundles the app when it is first asked for. */
const BUILD_MS = 180_000;
const QUIET_MS = 600;
const LONGEST_MS = 15_000;

/** Waits until nothing on the page has changed for a moment, and its pictures are there. */
async function settle(page: Page) {
  // A page that keeps asking the server never gets idle. The timeout is swallowed so that the
  // picture is then taken anyway.
  await page.waitForLoadState('networkidle', { timeout: LONGEST_MS }).catch(() => {});
  await page.evaluate(
    ([quiet, longest]) =>
      new Promise<void>((resolve) => {
        let timer = setTimeout(resolve, quiet);
        // The observer never clears this second timer, so a page that keeps changing is still let
        // through after 15 seconds.
        setTimeout(resolve, longest);
        new MutationObserver(() => {
          clearTimeout(timer);
          timer = setTimeout(resolve, quiet);
        }).observe(document, { subtree: true, childList: true, characterData: true });
      }),
    [QUIET_MS, LONGEST_MS],
  );
}

const url = `http://127.0.0.1:${values.port}`;
const reachable = await fetch(`${url}/auth/v1/health`).catch(() => null);
if (!reachable?.ok) {
  console.error(`No server answers at ${url}. Start one: npm start -- --port ${values.port}`);
  process.exit(1);
}
const session = values.as === 'nobody' ? undefined : await signIn(url, values.as);
const browser = await openBrowser();
try {
  const window = await openWindow(browser, {
    url,
    session,
    dark: values.dark,
    wide: values.wide,
    sharp: true,
  });
  const page = await window.newPage();
  page.on('pageerror', (error) => console.error(`Error on the page: ${error.message}`));
  page.on('console', (message) => {
    const text = message.text();
    // Messages about failed loading are dropped because the response listener below reports error
    // answers in more detail.
    if (message.type() === 'error' && !text.startsWith('Failed to load'))
      console.error(`Console: ${text.slice(0, 300)}`);
  });
  page.on('response', async (reply) => {
    if (reply.status() < 400) return;
    const said = await reply.text().catch(() => '');
    console.error(
      `${reply.status()} ${reply.request().method()} ${reply.url().slice(0, 200)}\n  ${said.slice(0, 300)}`,
    );
  });
  await page.goto(`/${route.replace(/^\//, '')}`, { timeout: BUILD_MS });
  await settle(page);
  for (const text of values.tap) {
    // The label finds buttons that show only an icon. Of several matches the last in the document
    // is tapped.
    await page
      .getByText(text, { exact: true })
      .or(page.getByLabel(text, { exact: true }))
      .last()
      .click();
    await settle(page);
  }
  // Route `/settings/account` with the tap `Log out` becomes `settings-account-Log-out`; the route
  // `/` leaves nothing and becomes `index`.
  const name =
    [route, ...values.tap]
      .join('-')
      .replace(/[^\w-]+/g, '-')
      .replace(/^-+|-+$/g, '') || 'index';
  const folder = join(import.meta.dirname, '../shots');
  mkdirSync(folder, { recursive: true });
  const file = join(folder, `${name}-${values.dark ? 'dark' : 'light'}${values.wide ? '-wide' : ''}.png`);
  await page.screenshot({ path: file });
  console.log(file);
} finally {
  await browser.close();
}
