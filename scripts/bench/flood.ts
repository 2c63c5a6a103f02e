import type { Browser, Page } from 'playwright-core';
import type { Person } from '../../tests/support/backend.ts';
import { openWindow } from '../../tests/support/browser.ts';

const A_SECOND = 10;
const SECONDS = 60;

/** Frames that the page draws in a second, for as long as the work takes. */
async function frames(page: Page, work: Promise<unknown>): Promise<number> {
  await page.evaluate(() => {
    const count = { frames: 0, since: performance.now() };
    Object.assign(globalThis, { count });
    const next = () => {
      count.frames++;
      requestAnimationFrame(next);
    };
    next();
  });
  await work;
  return page.evaluate(() => {
    const { count } = globalThis as unknown as { count: { frames: number; since: number } };
    return (count.frames * 1000) / (performance.now() - count.since);
  });
}

/**
 * A list of chats while ten messages a second arrive in one of them for a minute: how smooth it stays against a
 * quiet minute. Throws when it has miscounted.
 */
export async function flood(browser: Browser, url: string, reader: Person, writer: Person, chat: string) {
  const { data } = await reader.client.auth.getSession();
  const window = await openWindow(browser, { url, session: data.session! });
  const page = await window.newPage();
  await page.goto('/');
  await page.getByRole('tab', { name: /^All/ }).waitFor();
  await page.waitForTimeout(5000);
  const quiet = await frames(page, page.waitForTimeout(5000));

  const write = async () => {
    const sent: PromiseLike<unknown>[] = [];
    const start = Date.now();
    for (let number = 1; number <= A_SECOND * SECONDS; number++) {
      const message = { conversation_id: chat, sender_id: writer.id, content: `Flood ${number}` };
      sent.push(writer.client.from('messages').insert(message).throwOnError().then());
      await page.waitForTimeout(Math.max(0, start + (number * 1000) / A_SECOND - Date.now()));
    }
    await Promise.all(sent);
  };
  const busy = await frames(page, write());
  await page.getByRole('button', { name: new RegExp(`, ${A_SECOND * SECONDS} unread`) }).waitFor();
  await window.close();
  return {
    ratio: quiet / busy,
    detail: `${quiet.toFixed(0)} frames a second against ${busy.toFixed(0)}`,
  };
}
