import { afterAll, expect, test } from 'vitest';
import { fillScreens, PARAMETER, ROUTES } from '../support/demoScreens.ts';
import { startJourney } from '../support/journey.ts';
import { NOT_THERE, RIGHTLY_REFUSED, startWalk } from '../support/screenWalk.ts';

// Somebody who has nothing and knows nobody follows a link to each screen, and to each of anna's things.

const journey = await startJourney();
afterAll(journey.stop);
const { pathOf } = await fillScreens(journey);
const { visit } = await startWalk(journey, await journey.person('newcomer'));

/** What anybody may look at; a link opens no call at all. A route that isn't named here has to refuse. */
const OPEN_TO_ALL = [
  '/call/[id]',
  '/campaigns/[id]',
  '/community/[id]',
  '/courses/[id]',
  '/courses/lesson/[id]',
  '/courses/quiz/[id]',
  '/creator/[id]',
  '/event/[id]',
  '/follows/[id]',
  '/forms/[id]',
  '/games/[gameId]',
  '/games/drel/[id]',
  '/join/[token]',
  '/live/[id]',
  '/market/[id]',
  '/music/[id]',
  '/newsletters/[id]',
  '/newsletters/issue/[id]',
  '/stories/[userId]',
  '/user/[id]',
  '/video-room/[id]',
  '/voice-room/[id]',
];

test.each(ROUTES)('a link to %s', async (route) => {
  const isClosed = PARAMETER.test(route) && !OPEN_TO_ALL.includes(route);
  const { faults } = await visit(await pathOf(route), {
    afresh: true,
    says: isClosed ? NOT_THERE : undefined,
  });
  expect(faults).toEqual(RIGHTLY_REFUSED[route] ?? []);
});
