import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { startJourney } from './journey.ts';

export const field = (page: Page) => page.getByRole('textbox', { name: 'Message' });
export const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
export const shown = (page: Page, text: string) => page.getByText(text, { exact: true }).last();

export async function write(page: Page, text: string) {
  await field(page).fill(text);
  await button(page, 'Send message').click();
}

/** What a message offers, by the mouse's right button. */
export async function choose(page: Page, text: string, action: string) {
  // The inbox beneath has the same words, and may have them first.
  await page.getByText(text, { exact: true }).filter({ visible: true }).last().click({ button: 'right' });
  await shown(page, action).click();
}

/** The direct chat of Anna and Ben, open in a window for each of them. */
export async function startChatJourney() {
  const journey = await startJourney();
  const { data } = await journey.anna.client.rpc('resolve_dm', { other_user: journey.ben.id });
  const chat = data!;
  const errors: string[][] = [];

  async function open(name: 'anna' | 'ben', id = chat, more = '') {
    const partner = journey[name === 'anna' ? 'ben' : 'anna'].id;
    const kind = id === chat ? `otherUserId=${partner}` : 'convType=group';
    const app = await journey.openApp(`/chat/${id}?${kind}${more}`, { as: journey[name] });
    errors.push(app.errors);
    await field(app.page).waitFor();
    return app.page;
  }

  return { ...journey, chat, errors, open };
}

/** The inbox fetches the chat's code ahead, when it is idle. Waits until that has come, before the line is cut. */
export async function chatCodeHasCome(page: Page) {
  const scripts = () =>
    page.evaluate(() =>
      performance
        .getEntriesByType('resource')
        .flatMap(({ name }) => (name.endsWith('.js') ? [decodeURI(name)] : [])),
    );
  await expect.poll(async () => (await scripts()).join(), { timeout: 30_000 }).toContain('/[id]-');
  // With it come the pieces that it shares with other screens.
  for (let before = 0; before !== (await scripts()).length; ) {
    before = (await scripts()).length;
    await page.waitForTimeout(1000);
  }
}
