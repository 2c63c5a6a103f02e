import { afterAll, expect, test } from 'vitest';
import { DOCKS, fillScreens, PARAMETER, ROUTES, WITH_ID } from '../support/demoScreens.ts';
import { startJourney } from '../support/journey.ts';
import { NOT_THERE, RIGHTLY_REFUSED, startWalk } from '../support/screenWalk.ts';

const journey = await startJourney();
afterAll(journey.stop);
const { anna, pathOf } = await fillScreens(journey);
const { visit } = await startWalk(journey, anna);

test('the routes are found', () => expect(ROUTES.length).toBeGreaterThan(140));

test.each(ROUTES)('%s opens', async (route) => {
  // The inbox shows before the room or stream that opens above it.
  const button = DOCKS.test(route) && !route.startsWith('/call') ? 'Leave' : undefined;
  const { text, faults } = await visit(await pathOf(route), { button });
  expect(faults).toEqual([]);
  // Else it was given a row that anna may not see.
  if (PARAMETER.test(route)) expect(text).not.toMatch(/not found|(not|isn.t) available|no longer exists/i);
});

/** A link opens no call, and the player closes when there are no stories: both leave the inbox. */
const saysOf = (route: string) => (/^\/(call|stories)\//.test(route) ? undefined : NOT_THERE);

test.each(WITH_ID)('%s says so when its id names nothing', async (route) => {
  const path = route.replace(PARAMETER, '00000000-0000-4000-8000-000000000000');
  const { faults } = await visit(path, { says: saysOf(route) });
  expect(faults).toEqual(RIGHTLY_REFUSED[route] ?? []);
});

test.each(WITH_ID)('%s says so when its id is none', async (route) => {
  const { faults } = await visit(route.replace(PARAMETER, 'it%27s-none'), { says: saysOf(route) });
  expect(faults.filter((fault) => !fault.startsWith('400 for /rest/'))).toEqual([]);
});
