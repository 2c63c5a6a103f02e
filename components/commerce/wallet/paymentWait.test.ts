/*
 * Tests `pollPayment` on fake timers with polls that hang until they are answered, so that answers
 * can overlap or come after the wait has ended. The helper notes each outcome as text in `told`,
 * and its `answer` settles the oldest open polls first.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { TopUpStatus } from '@/queries/commerce/wallet';
import { pollPayment } from './paymentWait';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A wait whose polls hang until the test answers them. */
function wait() {
  const polls: ((answer: TopUpStatus) => void)[] = [];
  const told: string[] = [];
  const stop = pollPayment(() => new Promise((answer) => polls.push(answer)), {
    paid: (wasWaiting) => told.push(wasWaiting ? 'paid' : 'paid late'),
    failed: (reason) => told.push(`failed: ${reason}`),
    timedOut: () => told.push('timed out'),
  });
  async function answer(...statuses: string[]) {
    for (const status of statuses) polls.shift()?.({ status, error: 'no money' });
    // Moves no time, but lets the code behind each `await ask()` run before the test looks at
    // `told`.
    await vi.advanceTimersByTimeAsync(0);
  }
  return { told, stop, answer };
}

test.each([
  [['pending', 'paid', 'paid'], ['paid']],
  [['cancelled', 'error', 'pending'], ['failed: no money']],
  [
    ['error', 'paid', 'paid'],
    ['failed: no money', 'paid late'],
  ],
])('overlapping answers %j tell %j', async (answers, expected) => {
  const { told, answer } = wait();
  // Polls go out at 4, 8 and 12 seconds, so three are open at once, one for each answer in a case.
  await vi.advanceTimersByTimeAsync(12_000);
  await answer(...answers);
  expect([told, vi.getTimerCount()]).toEqual([expected, 0]);
});

test('after it was closed, only a payment is still told', async () => {
  const { told, stop, answer } = wait();
  await vi.advanceTimersByTimeAsync(8000);
  stop();
  await answer('cancelled', 'paid');
  expect(told).toEqual(['paid late']);
});

test('it gives up at the 45th poll', async () => {
  const { told, answer } = wait();
  for (let poll = 0; poll < 45; poll++) {
    // Looked at before each answer, so giving up after the 44th poll would already fail here.
    expect(told).toEqual([]);
    await vi.advanceTimersByTimeAsync(4000);
    await answer('pending');
  }
  expect([told, vi.getTimerCount()]).toEqual([['timed out'], 0]);
});
