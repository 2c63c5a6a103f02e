/*
 * Runs `liveViews` against a small vote counter, with fake timers and a fake realtime backend.
 * `held` is what the backend knows, `reads` records each batch of ids asked for, and `live.open`
 * holds the handlers of the open channels, so a test can send a row change or a rejoin by hand.
 * The waits follow the timers in `liveViews`: 30 ms to batch, 250 ms after a burst, 5 s to retry,
 * 15 s before a channel closes.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

/** Row changes and joins of the open channels, by name. */
const live = vi.hoisted(() => ({
  open: new Map<string, { change: () => void; status: (status: string) => void }>(),
}));
vi.mock('@/lib/backend/supabase', () => ({
  freshChannel(name: string) {
    const handlers = { change: () => {}, status: (_: string) => {} };
    const channel = {
      name,
      on: (_kind: string, _filter: unknown, change: () => void) => {
        handlers.change = change;
        return channel;
      },
      subscribe: (status: (status: string) => void) => {
        handlers.status = status;
        live.open.set(name, handlers);
        // Joins synchronously, so the first join is over before `watch` returns. Calling the kept
        // `status` again therefore counts as a rejoin.
        status('SUBSCRIBED');
        return channel;
      },
    };
    return channel;
  },
  closeChannel: ({ name }: { name: string }) => live.open.delete(name),
}));

const { liveViews } = await import('@/queries/interactive/liveViews');

interface Count {
  id: string;
  votes: number;
}
let held: Record<string, number>;
let reads: string[][];
let isDown: boolean;
let counts: ReturnType<typeof liveViews<Count>>;
const redraw = vi.fn();

beforeEach(() => {
  vi.useFakeTimers();
  live.open.clear();
  redraw.mockClear();
  held = { a: 1, b: 2 };
  reads = [];
  isDown = false;
  counts = liveViews<Count>({
    table: 'counts',
    channel: 'count',
    read: async (ids) => {
      reads.push(ids);
      if (isDown) return null;
      return ids.filter((id) => id in held).map((id) => ({ id, votes: held[id]! }));
    },
    keyOf: (view) => view.id,
    rowOf: (id) => id,
  });
});
afterEach(() => vi.useRealTimers());

const votes = (id = 'a') => counts.get(id).view?.votes;
/**
 * The async variant also lets promises settle between timers, which a read and its retry need.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
const vote = (answer: () => Promise<{ data: Count | null; error: { message: string } | null }>) =>
  counts.change('a', (view) => ({ ...view, votes: view.votes + 1 }), answer);

it('shares one read and one channel among all cards', async () => {
  counts.watch('a', redraw);
  counts.watch('a', redraw);
  counts.watch('b', redraw);
  await pass(30);
  expect([reads, votes('a'), votes('b')]).toEqual([[['a', 'b']], 1, 2]);
  expect([...live.open.keys()]).toEqual(['count:a', 'count:b']);
});

it('asks again after a failed read, for as long as a card is there', async () => {
  isDown = true;
  counts.watch('a', redraw);
  counts.watch('b', redraw)();
  await pass(30_000);
  isDown = false;
  // Each failed read is followed by the next 5030 ms later, so one falls within these 6 s. `b` has
  // no card, and its retries ended once its channel closed after 15 s.
  await pass(6000);
  expect([votes('a'), votes('b')]).toEqual([1, undefined]);
});

it('looks again once after a burst of changes, and after a lost connection', async () => {
  counts.watch('a', redraw);
  await pass(30);
  held.a = 9;
  for (let n = 0; n < 5; n++) {
    live.open.get('count:a')!.change();
    await pass(40);
  }
  // The changes come 40 ms apart, and each restarts the 250 ms wait. 250 + 30 ms after the last
  // one, the single read has run.
  await pass(280);
  expect([reads.length, votes()]).toEqual([2, 9]);
  live.open.get('count:a')!.status('SUBSCRIBED');
  await pass(280);
  expect(reads).toHaveLength(3);
});

it('stays open while a card scrolls away and back', async () => {
  const leave = counts.watch('a', redraw);
  await pass(30);
  leave();
  await pass(10_000);
  const leaveAgain = counts.watch('a', redraw);
  await pass(30_000);
  // Ten seconds is less than the 15 s of lingering, so the channel was kept and coming back caused
  // no read.
  expect([reads.length, live.open.size]).toEqual([1, 1]);
  leaveAgain();
  await pass(15_000);
  expect([live.open.size, votes()]).toEqual([0, 1]);
  counts.watch('a', redraw);
  await pass(30);
  expect([reads.length, live.open.size]).toEqual([2, 1]);
});

it('shows a change at once, and takes it back when it was refused', async () => {
  counts.watch('a', redraw);
  await pass(30);
  const refused = vote(async () => ({ data: null, error: { message: 'The poll is closed.' } }));
  // The guess is drawn before `change` first waits, so it shows without awaiting anything.
  expect(votes()).toBe(2);
  expect(await refused).toBe('The poll is closed.');
  expect(votes()).toBe(1);
});

it('lets nothing read meanwhile undo a change, and lets the last answer count', async () => {
  counts.watch('a', redraw);
  await pass(30);
  const answers: ((answer: { data: Count; error: null }) => void)[] = [];
  const slow = () => new Promise<{ data: Count; error: null }>((resolve) => answers.push(resolve));
  const both = [vote(slow), vote(slow)];
  live.open.get('count:a')!.change();
  await pass(300);
  // The read triggered by the row change found 1 vote, but two changes are pending, so it only
  // marks the entry stale.
  expect(votes()).toBe(3);
  answers[0]!({ data: { id: 'a', votes: 2 }, error: null });
  await both[0];
  // One change is still pending, so the first answer of 2 is not shown.
  expect(votes()).toBe(3);
  answers[1]!({ data: { id: 'a', votes: 7 }, error: null });
  await both[1];
  expect(votes()).toBe(7);
  held.a = 8;
  // The stale mark makes the last answer trigger a fresh read, which brings the 8.
  await pass(300);
  expect(votes()).toBe(8);
});
