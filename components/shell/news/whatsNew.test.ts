import { beforeEach, expect, test, vi } from 'vitest';
import { cardsAfter, whatsNew } from '@/components/shell/news/whatsNew';
import { WHATS_NEW } from '@/components/shell/news/whatsNewCards';

/**
 * Hoisted because the mock factories run before the rest of the module. A `finished` of `null`
 * means that no answer came.
 */
const phone = vi.hoisted(() => ({
  user: { id: 'ann' } as { id: string } | null,
  finished: true as boolean | null | Promise<null>,
}));
// Reads `phone` at each call, so a test can change the user after the import.
vi.mock('@/lib/user/session', () => ({ getCurrentUser: async () => ({ data: { user: phone.user } }) }));
vi.mock('@/queries/people/users', () => ({ hasFinishedTour: async () => phone.finished }));

/**
 * Must match the key in `whatsNew.ts`, which doesn't export it.
 */
const SEEN = 'zelko:whatsNew:seenBuild';

beforeEach(() => {
  localStorage.clear();
  phone.user = { id: 'ann' };
  phone.finished = true;
});

test('an update brings the cards of every build in between, newest first and at most eight', () => {
  // Builds 29 to 32 bring 1 + 2 + 2 + 1 cards.
  expect(cardsAfter(28, 32)).toMatchObject({ build: 32, cards: { length: 6 } });
  expect(cardsAfter(20, 32)?.cards).toHaveLength(8);
  expect(cardsAfter(20, 32)?.cards[0]?.title).toBe('Vantiro has its own address');
  expect(cardsAfter(32, 32)).toBeNull();
  // Cards of a build that is not out yet stay out of sight.
  expect(cardsAfter(30, 31)?.build).toBe(31);
});

test('a new phone of a known account gets the newest build alone', async () => {
  // With no mark stored, only the app's own build counts as news.
  expect(await whatsNew.due()).toMatchObject({ build: 32, cards: { length: 1 }, auto: true });
});

test.each([
  ['an account that is still new passes them over for good', false, '32'],
  ['without an answer they wait for the next start', null, null],
])('%s', async (_name, finished, mark) => {
  phone.finished = finished;
  expect(await whatsNew.due()).toBeNull();
  expect(localStorage.getItem(SEEN)).toBe(mark);
});

test('signed out nothing is decided', async () => {
  phone.user = null;
  expect(await whatsNew.due()).toBeNull();
  expect(localStorage.getItem(SEEN)).toBeNull();
});

test('an older app on a phone that knew a newer one tells nothing and keeps the mark', async () => {
  localStorage.setItem(SEEN, '40');
  expect(await whatsNew.due()).toBeNull();
  await whatsNew.markSeen();
  expect(localStorage.getItem(SEEN)).toBe('40');
});

test('the cards are complete and short enough for a small phone', () => {
  // Builds 32 down to 16, without a gap.
  expect(WHATS_NEW.map((release) => release.build)).toEqual(Array.from({ length: 17 }, (_, at) => 32 - at));
  const cards = WHATS_NEW.flatMap((release) => release.cards);
  expect(cards).toHaveLength(42);
  expect(cards.filter((card) => card.tryIt?.label)).toHaveLength(9);
  for (const { title, body } of cards) {
    expect(body.length, title).toBeGreaterThanOrEqual(87);
    expect(body.length, title).toBeLessThanOrEqual(193);
  }
});
