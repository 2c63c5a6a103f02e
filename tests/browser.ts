import chromium from '@sparticuz/chromium';
import { type Browser, type BrowserContextOptions, type Page, chromium as playwright } from 'playwright-core';
import { buildWeb, webFolder } from '../server/build.ts';
import { startBackend } from './backend.ts';

/** The whole product in memory, and a browser to walk through it. Start one for each file of journeys. */
export async function startJourney() {
  await buildWeb(() => {});
  const backend = await startBackend({ webFolder });
  const browser: Browser = await playwright.launch({
    executablePath: await chromium.executablePath(),
    args: [...chromium.args, '--disable-background-networking', '--disable-quic'],
  });

  /** A person's own browser: nobody is signed in, and the intro was seen unless told otherwise. */
  async function openApp({
    path = '/',
    intro = false,
    ...options
  }: { path?: string; intro?: boolean } & BrowserContextOptions = {}) {
    const context = await browser.newContext({ viewport: { width: 390, height: 844 }, ...options });
    const page: Page = await context.newPage();
    const errors: string[] = [];
    page.on('pageerror', (error) => errors.push(error.message));
    if (!intro) {
      await context.addInitScript(() => {
        if (location.protocol === 'http:') localStorage.setItem('tolvek:onboarded', '1');
      });
    }
    await page.goto(backend.url + path);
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
