import type { Page } from 'playwright-core';

/** The first write to this table or procedure that `act` brings about arrives, and its answer doesn't. The app says so. */
export async function loseAnswer(page: Page, name: string, act: () => Promise<unknown>) {
  const isAsked = ({ pathname }: URL) => pathname.startsWith('/rest/') && pathname.endsWith(`/${name}`);
  await page.route(isAsked, (route) =>
    route.request().method() === 'POST' ? route.fetch().then(() => route.abort()) : route.fallback(),
  );
  await act();
  const told = page.getByText('Check Wi-Fi or mobile data, then try again.', { exact: true });
  await told.waitFor();
  await page.unroute(isAsked);
  await page.getByRole('button', { name: 'OK', exact: true }).click();
  await told.waitFor({ state: 'detached' });
}
