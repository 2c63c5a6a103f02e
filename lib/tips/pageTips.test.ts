/*
 * Checks when a page's tip comes up, what it lists and what is remembered of it. The table tests
 * chooseTip by itself with a given time; the other tests mostly drive pageTips as screens and
 * overlays would, and read the outcome from isBusy and from localStorage. Fake timers stand in for
 * the delays, and a new import of the module plays a restart of the app.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { PageTipDef } from '@/lib/tips/pageTipTexts';

// Only the hook usePageTips needs the router, and the tests call enterPage and leavePage
// themselves.
vi.mock('expo-router', () => ({ useFocusEffect: () => {} }));

/**
 * Has to match STATES_KEY in pageTips.ts, which isn't exported.
 */
const STATES = 'zelko:pageTips:v1';
const DAY = 86_400_000;

/**
 * The queue, the holds and the loaded states are variables of the module, so only a new import
 * clears them. localStorage stays, and that makes a second call within a test a restart on the
 * same phone.
 */
async function freshApp() {
  vi.resetModules();
  return import('@/lib/tips/pageTips');
}

/** Time for the card to come up after a screen was opened. */
const wait = (time = 900) => vi.advanceTimersByTimeAsync(time);
const stored = () => JSON.parse(localStorage.getItem(STATES) ?? '{}');

beforeEach(() => {
  localStorage.clear();
  vi.useFakeTimers();
});
afterEach(() => void vi.useRealTimers());

const def = (version: number, since?: number): PageTipDef => ({
  title: 'Page',
  icon: 'star',
  version,
  items: [
    { icon: 'star', title: 'Old', body: '' },
    { icon: 'star', title: 'Late', body: '', since },
  ],
});

// Now is day 100 in each row. A visit on day 60 is 40 days old and brings nothing; one at day 55
// less 1 ms is 45 days and 1 ms old, just past the limit, which itself doesn't count. In the row
// without additions both items count as version 1, so none is newer than the closed one and the
// whole list comes unmarked.
test.each([
  ['a first visit', def(1), undefined, 'intro: Old, Late'],
  ['a card that was never closed', def(1), { v: 0, at: 0 }, 'intro: Old, Late'],
  ['an addition', def(2, 2), { v: 1, at: 100 * DAY }, 'new: Late!'],
  ['a new version without additions', def(2), { v: 1, at: 100 * DAY }, 'new: Old, Late'],
  ['a known page', def(1), { v: 1, at: 60 * DAY }, null],
  ['a page not seen for long', def(1), { v: 1, at: 55 * DAY - 1 }, 'refresh: Old, Late'],
])('%s', async (_name, page, state, expected) => {
  const { chooseTip } = await freshApp();
  const tip = chooseTip(page, state, 100 * DAY);
  const text = tip?.items.map((item) => item.title + (item.isNew ? '!' : '')).join(', ');
  expect(tip ? `${tip.mode}: ${text}` : null).toBe(expected);
});

test('a page introduces itself once, also after a restart', async () => {
  let { pageTips } = await freshApp();
  pageTips.enterPage('inbox');
  await wait();
  expect(pageTips.isBusy('')).toBe(true);
  pageTips.dismiss();
  expect(stored().inbox.v).toBe(1);

  ({ pageTips } = await freshApp());
  pageTips.enterPage('inbox');
  await wait();
  expect(pageTips.isBusy('')).toBe(false);
});

// Leaving takes the page out of the queue but doesn't stop the timer. It still fires at 900 ms,
// finds nothing waiting and so writes nothing.
test('a page that was only passed through shows nothing and is not counted', async () => {
  const { pageTips } = await freshApp();
  pageTips.enterPage('inbox');
  await wait(500);
  pageTips.leavePage('inbox');
  await wait();
  expect(pageTips.isBusy('')).toBe(false);
  expect(stored()).toEqual({});
});

// Showing a tip stores v as 0 and only dismiss raises it, so a card that went away with its page
// still counts as unseen.
test('a tip goes with its page, and comes again at the next visit', async () => {
  const { pageTips } = await freshApp();
  pageTips.enterPage('inbox');
  await wait();
  pageTips.leavePage('inbox');
  expect(pageTips.isBusy('')).toBe(false);
  pageTips.enterPage('inbox');
  await wait();
  expect(pageTips.isBusy('')).toBe(true);
});

test('a browser is told of nothing that only a phone can do', async () => {
  const { chooseTip, PAGE_TIPS } = await freshApp();
  const titles = chooseTip(PAGE_TIPS.settings, undefined, 0)?.items.map(({ title }) => title);
  expect(titles).toEqual(['Privacy checkup', 'Notifications']);
});

test('a tip waits until the last overlay has gone', async () => {
  const { pageTips } = await freshApp();
  pageTips.hold('terms', true);
  pageTips.hold('whats-new', true);
  pageTips.enterPage('inbox');
  await wait();
  pageTips.hold('terms', false);
  expect(pageTips.isBusy('whats-new')).toBe(false);
  // Releasing the last hold calls tryShow directly, so the tip is up at once, with no timer to
  // wait for.
  pageTips.hold('whats-new', false);
  // From here on it is the tip's turn, and everybody else waits.
  expect(pageTips.isBusy('whats-new')).toBe(true);
  expect(pageTips.isBusy('update')).toBe(true);
  pageTips.dismiss();
  expect(pageTips.isBusy('update')).toBe(false);
});

test('a tip never comes up over a sheet that is open', async () => {
  const { pageTips, coverScreen } = await freshApp();
  pageTips.enterPage('inbox');
  // Opened after the visit began, so the timer is already running when the cover arrives. The page
  // stays in the queue, and closing tries again 600 ms later.
  const close = coverScreen();
  await wait(5000);
  expect(pageTips.isBusy('')).toBe(false);
  close();
  await wait();
  expect(pageTips.isBusy('')).toBe(true);
});

test('switched off, tips stay away until they are switched on again', async () => {
  let { pageTips } = await freshApp();
  pageTips.enterPage('calls');
  await wait();
  await pageTips.setEnabled(false);
  expect(pageTips.isBusy('')).toBe(false);

  ({ pageTips } = await freshApp());
  pageTips.enterPage('inbox');
  await wait();
  expect(pageTips.isBusy('')).toBe(false);
  await pageTips.reset();
  // Switching on shows nothing by itself; the next visit starts the timer. The inbox has been
  // waiting in the queue since the restart, so its tip comes before that of the calls page.
  await pageTips.setEnabled(true);
  pageTips.enterPage('calls');
  await wait();
  expect(pageTips.isBusy('')).toBe(true);
});

// The parse error is caught and leaves an empty record, so the page is introduced as on a first
// visit.
test('damaged storage counts as a new phone', async () => {
  localStorage.setItem(STATES, '{oops');
  const { pageTips } = await freshApp();
  pageTips.enterPage('inbox');
  await wait();
  expect(pageTips.isBusy('')).toBe(true);
});
