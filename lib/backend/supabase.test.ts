/*
 * Exercises the backend client through a stubbed `fetch`: time limits, the signal a refusal sends,
 * the server's clock and the replacing of channels. The modules are loaded once for the whole
 * file, so their state carries over from test to test. The clock test relies on starting without
 * samples, which holds because the replies stubbed before it have no Date header.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { noteServerDate, serverToLocal } from '@/lib/backend/serverClock';
import { fetchWithTimeout, freshChannel, supabase } from '@/lib/backend/supabase';
import { onSuspensionSignal } from '@/lib/backend/suspension';

const REST = 'http://localhost/rest/v1/users';
const FILE = 'http://localhost/storage/v1/object/chat-media/a/b.jpg';

// The suspension tests wait on real timers, so the fake ones must be gone by then.
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

describe('time limits', () => {
  beforeEach(() => vi.useFakeTimers());

  // The long limit needs both a storage address and a method other than GET; a missing method
  // counts as GET.
  it.each([
    ['a table', REST, { method: 'POST' }, 25_000],
    ['a download', FILE, { method: 'GET' }, 25_000],
    ['a download by default', FILE, undefined, 25_000],
    ['an upload', FILE, { method: 'POST' }, 180_000],
  ])('ends %s in time', async (_, address, options, limit) => {
    let signal: AbortSignal | undefined;
    vi.stubGlobal('fetch', (_target: string, given: RequestInit) => {
      signal = given.signal ?? undefined;
      return new Promise((_resolve, reject) => {
        signal?.addEventListener('abort', () => reject(new DOMException('signal is aborted', 'AbortError')));
      });
    });
    // The catch is attached before the clock moves, so the rejection never goes unhandled.
    const outcome = fetchWithTimeout(address, options).catch((error: Error) => error.message);
    await vi.advanceTimersByTimeAsync(limit - 1);
    expect(signal?.aborted).toBe(false);
    await vi.advanceTimersByTimeAsync(1);
    expect(signal?.aborted).toBe(true);
    // As any lost connection reads: what sounds given up is not told to anybody.
    expect(await outcome).toBe('Network request failed');
  });

  it('a read that nobody answers fails once, and is not asked again and again', async () => {
    const fetch = vi.fn(
      (_target: string, { signal }: RequestInit) =>
        new Promise((_resolve, reject) => signal?.addEventListener('abort', () => reject(signal.reason))),
    );
    vi.stubGlobal('fetch', fetch);
    const answer = supabase
      .from('users')
      .select('id')
      .then(({ error }) => error?.message);
    // Long enough for retries to show: four tries of 25 s and some 7 s of pauses would end after
    // about 107 s.
    await vi.advanceTimersByTimeAsync(200_000);
    expect(await answer).toContain('Network request failed');
    expect(fetch).toHaveBeenCalledOnce();
  });

  it("leaves a request with its caller's own signal alone", async () => {
    const own = new AbortController();
    let signal: AbortSignal | null | undefined;
    vi.stubGlobal('fetch', (_target: string, given: RequestInit) => {
      signal = given.signal;
      return new Promise(() => {});
    });
    fetchWithTimeout(FILE, { method: 'POST', signal: own.signal });
    // Well past both limits, so a timer of `fetchInTime` would have shown itself.
    await vi.advanceTimersByTimeAsync(600_000);
    expect(signal).toBe(own.signal);
    expect(own.signal.aborted).toBe(false);
  });
});

describe('the signal of a suspended account', () => {
  const refused =
    (body: string, status = 403) =>
    () =>
      Promise.resolve(new Response(body, { status }));

  // A signal takes status 401 or 403, an address under `/rest/v1/` and a JSON body with the right
  // code. Each row that expects 0 breaks one of these.
  it.each([
    ['a table', REST, refused('{"code":"PT403"}'), 1],
    ['a procedure', 'http://localhost/rest/v1/rpc/send_poll', refused('{"code":"PT403"}'), 1],
    ['another refusal', REST, refused('{"code":"42501"}'), 0],
    ['a page of text', REST, refused('<html>'), 0],
    ['a function', 'http://localhost/functions/v1/x', refused('{"code":"PT403"}'), 0],
    ['another status', REST, refused('{"code":"PT403"}', 400), 0],
  ])('comes from %s as it should, and the reply stays readable', async (_, address, fetch, times) => {
    vi.stubGlobal('fetch', fetch);
    // Registered ahead of `heard`, which must still be called although this one throws.
    const failing = onSuspensionSignal(() => {
      throw new Error('must not stop the next one');
    });
    const heard = vi.fn();
    const stop = onSuspensionSignal(heard);
    const reply = await fetchWithTimeout(address);
    // Works only because the check reads a clone; a body can be read just once.
    await reply.text();
    // The check runs beside the caller. Without this pause the rows that expect 0 would pass
    // before a wrong signal could arrive.
    await new Promise((resolve) => setTimeout(resolve, 5));
    await vi.waitFor(() => expect(heard).toHaveBeenCalledTimes(times));
    failing();
    stop();
  });
});

it("follows the server's clock, ignoring slow replies", () => {
  const noon = Date.parse('2026-05-01T12:00:00Z');
  const date = new Date(noon).toUTCString();
  const stamp = '2026-05-01T12:00:10.000Z';
  // The middle of the trip is noon - 300, so the sample is 500 + 300 = 800 ms and, being the
  // first, becomes the whole offset.
  noteServerDate(date, noon - 500, noon - 100);
  expect(serverToLocal(stamp)).toBe(noon + 10_000 - 800);
  // This sample is 500 - 200 = 300 ms, and the mean moves to 0.8 * 800 + 0.2 * 300 = 700.
  noteServerDate(date, noon, noon + 400);
  expect(serverToLocal(stamp)).toBe(noon + 10_000 - 700);
  // One millisecond over the slowest trip that counts; this and the two unreadable dates leave the
  // offset at 700.
  noteServerDate(date, noon, noon + 3001);
  noteServerDate('nonsense', noon, noon);
  noteServerDate(null, noon, noon);
  expect(serverToLocal(stamp)).toBe(noon + 10_000 - 700);
});

it('opens a channel anew instead of handing out the one that is closing', () => {
  const first = freshChannel('inapp:messages');
  const second = freshChannel('inapp:messages');
  expect(second).not.toBe(first);
  // The client lists topics with `realtime:` in front, which is why `freshChannel` compares both
  // forms.
  expect(supabase.getChannels().filter(({ topic }) => topic === 'realtime:inapp:messages')).toEqual([second]);
});
