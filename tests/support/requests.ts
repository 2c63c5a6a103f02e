import type { Page } from 'playwright-core';

/** Longer than any pause after which a screen reads by itself. */
const QUIET_MS = 3000;

/** Counts what a page asks the backend. `take` waits until it has stopped, and gives what was asked since the last time. */
export function watchRequests(page: Page) {
  const asked: string[] = [];
  let lastAt = Date.now();
  const noteTraffic = () => {
    lastAt = Date.now();
  };
  page.on('request', (request) => {
    noteTraffic();
    const [, name] = /\/(?:rest|auth|functions)\/v1\/([^?]*)/.exec(request.url()) ?? [];
    if (name)
      asked.push(
        request.method() === 'GET' || name.startsWith('rpc/') ? name : `${request.method()} ${name}`,
      );
  });
  page.on('requestfinished', noteTraffic);
  return {
    async take(): Promise<string[]> {
      noteTraffic();
      while (Date.now() - lastAt < QUIET_MS) await page.waitForTimeout(100);
      return asked.splice(0);
    },
  };
}

/** The next such request reaches the backend, but its answer doesn't come back. */
export const loseNextAnswer = (page: Page, address: string | RegExp, method = 'POST') => {
  let isLost = false;
  return page.route(address, async (route) => {
    if (isLost || route.request().method() !== method) return route.fallback();
    isLost = true;
    await route.fetch();
    await route.abort();
  });
};

/** The same for the write to this table or procedure that `act` brings about, up to the dialog that tells of it. */
export async function loseAnswer(page: Page, name: string, act: () => Promise<unknown>) {
  await loseNextAnswer(page, new RegExp(`/rest/v1/(rpc/)?${name}(\\?|$)`));
  await act();
  const told = page.getByText('Check Wi-Fi or mobile data, then try again.', { exact: true });
  await told.waitFor();
  await page.getByRole('button', { name: 'OK', exact: true }).click();
  await told.waitFor({ state: 'detached' });
}

/** Such requests wait until the answer of this is called. */
export async function holdRequests(page: Page, address: string): Promise<() => void> {
  const held = Promise.withResolvers<void>();
  await page.route(address, (route) => held.promise.then(() => route.fallback()));
  return held.resolve;
}

/** Such requests fail until the answer of this is called. */
export async function refuseRequests(page: Page, address: string | RegExp): Promise<() => Promise<void>> {
  await page.route(address, (route) => route.fulfill({ status: 500, json: { message: 'down' } }));
  return () => page.unroute(address);
}
