import type { Page } from 'playwright-core';
import type { Person } from '../support/backend.ts';
import { button } from '../support/chatJourney.ts';
import { startJourney } from '../support/journey.ts';

export const type = (page: Page, label: string, text: string) =>
  page.getByRole('textbox', { name: label, exact: true }).fill(text);
export const choice = (page: Page, name: string) => page.getByRole('radio', { name, exact: true });

/** Sends a sheet's form and waits for the sheet to have slid away: the next one has the same button. */
export async function save(page: Page) {
  await button(page, 'Save').click();
  await page.getByRole('button', { name: /^(Save|Please wait…)$/ }).waitFor({ state: 'detached' });
}

/** A journey whose windows are closed, and asked for what they threw, in one go. */
export async function startEverydayJourney() {
  const journey = await startJourney();
  const windows: Awaited<ReturnType<typeof journey.openApp>>[] = [];

  async function open(path: string, as: Person) {
    const app = await journey.openApp(path, { as });
    windows.push(app);
    return app.page;
  }

  async function closeWindows() {
    const closing = windows.splice(0);
    await Promise.all(closing.map(({ page }) => page.close()));
    return closing.flatMap(({ errors }) => errors);
  }

  return { ...journey, open, closeWindows };
}
