/*
 * Opens the routes one after another on a single phone that stays up for the whole run, and
 * expects no faults, stray texts or refused requests. A listener on the backend counts the
 * requests under way and notes the refusals; the test waits for that count to rest, then empties
 * the lists, so that a fault is laid to the route that caused it.
 */
import { afterAll, expect, test, vi } from 'vitest';
import { startBackend } from '../support/backend.ts';
import { DOCKS, fillScreens, ROUTES } from '../support/demoScreens.ts';
import { buildPhoneApp } from '../support/phone/bundle.ts';
import { openPhone } from '../support/phone/phone.ts';

const backend = await startBackend();
const [app, { anna, pathOf }] = await Promise.all([buildPhoneApp(backend.url), fillScreens(backend)]);

let underWay = 0;
const refused: string[] = [];
backend.httpServer.on('request', (request, response) => {
  underWay++;
  response.once('close', () => {
    underWay--;
    // No update is on offer.
    if (response.statusCode >= 400 && !request.url?.startsWith('/version.json'))
      refused.push(`${response.statusCode} for ${request.url}`);
  });
});

const phone = await openPhone(app, (await anna.client.auth.getSession()).data.session!);
afterAll(async () => {
  phone.close();
  await backend.stop();
});

const SOON = { interval: 1, timeout: 30_000 };

/** An answer leads to the next request, so it has to stay quiet for a while. */
async function answered() {
  let quiet = 0;
  const isQuiet = () => {
    // One open request starts the count over; nine quiet looks in a row, 15 ms apart, end the
    // wait.
    quiet = underWay ? 0 : quiet + 1;
    return quiet > 8;
  };
  await vi.waitUntil(isQuiet, { ...SOON, interval: 15 });
}

// Calls, rooms and streams have a test of their own.
test.each(ROUTES.filter((route) => route !== '/' && !DOCKS.test(route)))('%s opens', async (route) => {
  await vi.waitFor(() => expect(phone.screens()).toBe(1), SOON);
  phone.router.push((await pathOf(route)) as '/');
  await vi.waitFor(() => expect(phone.screens()).toBeGreaterThan(1), SOON);
  await answered();
  const faults = [...phone.faults.splice(0), ...phone.strayTexts(), ...refused.splice(0)];
  // Dismissed before the check, so a failing route doesn't leave its screen up for the next one.
  if (phone.router.canDismiss()) phone.router.dismissTo('/');
  expect(faults).toEqual([]);
});
