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
