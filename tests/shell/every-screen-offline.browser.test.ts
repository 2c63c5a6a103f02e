/*
 * Fills in the demo data and starts anna's walk while the line still works, then cuts it and
 * visits the routes one by one. Screens that need the server have to offer another try, and no
 * visit may report a fault.
 */
import { afterAll, expect, test } from 'vitest';
import { DOCKS, fillScreens, ROUTES } from '../support/demoScreens.ts';
import { startJourney } from '../support/journey.ts';
import { startWalk } from '../support/screenWalk.ts';

const journey = await startJourney();
afterAll(journey.stop);
const { anna, pathOf } = await fillScreens(journey);
const { visit, cutTheLine } = await startWalk(journey, anna);
await cutTheLine();

/** They show what the phone has, or begin with a form. Every other screen has to offer another try. */
const NEED_NO_LINE = `
  / /add-members/[id] /apps /avatar-viewer /browser /campaigns/edit /chat-labels /chat/[id] /discover /drafts /forward
  /interests /join /join/[token] /market/edit /media-viewer /my-qr /new-channel /new-dm /new-group /newsletters/write
  /onboarding-tour /payment-return /privacy-setup /recovery-codes /scan-qr /search /story-create /wiki/edit
`.split(/\s+/);

/**
 * Docks and settings are let off by pattern, so /settings/privacy passes without being on the
 * list.
 */
const needsLine = (route: string) =>
  !NEED_NO_LINE.includes(route) && !DOCKS.test(route) && !route.startsWith('/settings');

test.each(ROUTES)('%s without a connection', async (route) => {
  const { faults } = await visit(await pathOf(route), { says: needsLine(route) ? /Try again/ : undefined });
  expect(faults).toEqual([]);
});
