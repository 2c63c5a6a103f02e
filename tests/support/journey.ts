import { buildWeb, webFolder } from '../../server/build.ts';
import { serveWeb } from '../../server/web.ts';
import { type Person, startBackend } from './backend.ts';
import { openBrowser, openWindow, type WindowOptions } from './browser.ts';

/** The whole product in memory, and a browser to walk through it. Start one for each file of journeys. */
export async function startJourney() {
  const said: string[] = [];
  // Else the journey would walk through the app from before the change.
  if (!(await buildWeb((line) => said.push(line)))) throw new Error(said.join('\n'));
  const backend = await startBackend({ web: serveWeb(webFolder) });
  const browser = await openBrowser();

  /** A window of its own, with this person signed in. `errors` collects what the page threw, or was forbidden to load. */
  async function openApp(
    path = '/',
    { as, ...options }: Omit<WindowOptions, 'url' | 'session'> & { as?: Person } = {},
  ) {
    const session = (await as?.client.auth.getSession())?.data.session ?? undefined;
    const context = await openWindow(browser, { url: backend.url, session, ...options });
    const page = await context.newPage();
    const errors: string[] = [];
    page.on('pageerror', (error) => errors.push(error.message));
    page.on('console', (line) => {
      if (line.text().includes('Content Security Policy')) errors.push(line.text());
    });
    // It comes after each sign-in on a device, whatever the journey is about.
    if (!options.overlays) {
      await page.addLocatorHandler(page.getByText('PRIVACY & SECURITY', { exact: true }), () =>
        page
          .getByText('Skip', { exact: true })
          .click({ timeout: 5000 })
          .catch(() => {}),
      );
    }
    await page.goto(path);
    return { page, errors };
  }

  return {
    ...backend,
    browser,
    openApp,
    async stop() {
      await browser.close();
      await backend.stop();
    },
  };
}
