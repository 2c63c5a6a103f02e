/*
 * Runs the ban watch under a fake clock against a queue of scripted answers. The tests read the
 * outcome from the callback and from the real suspension flag, which lives outside the watch and
 * so is shared between tests.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { isSuspendedNow } from '@/lib/backend/suspension';
import { type Ban, banWatch, recheckDelay } from './banWatch';

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2024-05-01T10:00:00Z') });
});

// The delay is the time left plus 3 s, kept within 5 to 120 s: 10 s left gives 13,000, while ten
// minutes would give 603,000 and is capped. No end, or an unreadable one, gets the cap too.
test.each([
  [null, 120_000],
  ['unreadable', 120_000],
  ['2024-05-01T10:00:02Z', 5000],
  ['2024-05-01T10:00:10Z', 13_000],
  ['2024-05-01T10:10:00Z', 120_000],
])('a ban until %s is looked at again after %s ms', (until, delay) => {
  expect(recheckDelay(until, Date.now())).toBe(delay);
});

function watch(answers: { ban: Ban | null; known: boolean }[]) {
  const findBan = vi.fn(async () => answers.shift() ?? { ban: null, known: true });
  const onBan = vi.fn();
  return { findBan, onBan, ...banWatch({ findBan, onBan }) };
}
const ban: Ban = { reason: 'spam', expires_at: null };

test('a permanent ban is held, asked for again, and survives a failed question', async () => {
  const { findBan, onBan, check } = watch([
    { ban, known: true },
    { ban: null, known: false },
    { ban: null, known: true },
  ]);
  await check(true);
  expect(onBan).toHaveBeenLastCalledWith(ban);
  expect(isSuspendedNow()).toBe(true);
  await vi.advanceTimersByTimeAsync(120_000);
  expect(findBan).toHaveBeenCalledTimes(2);
  expect(isSuspendedNow()).toBe(true);
  await vi.advanceTimersByTimeAsync(120_000);
  expect(onBan).toHaveBeenLastCalledWith(null);
  expect(isSuspendedNow()).toBe(false);
});

test('only forced checks follow each other within five seconds', async () => {
  const { findBan, check } = watch([]);
  await check();
  await check();
  expect(findBan).toHaveBeenCalledTimes(1);
  await check(true);
  expect(findBan).toHaveBeenCalledTimes(2);
  // Exactly 5000 ms is enough, since the spacing check is a strict less-than.
  vi.advanceTimersByTime(5000);
  await check();
  expect(findBan).toHaveBeenCalledTimes(3);
});

test("the next person does not get the last one's ban", async () => {
  const { onBan, check, clear } = watch([{ ban, known: true }]);
  // Not awaited, so it holds the queued ban while clear() cancels it and frees the running flag
  // for the next check.
  const late = check(true);
  clear();
  await check(true);
  await late;
  expect(onBan).not.toHaveBeenCalledWith(ban);
  expect(isSuspendedNow()).toBe(false);
});
