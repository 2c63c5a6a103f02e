/*
 * Checks which positions are kept, for whom and under which address, using the real module on top
 * of `localStorage`. Each `launch` loads the modules afresh, so what was in memory is gone and
 * only the storage carries over, as after a restart of the app. The storage is emptied before each
 * test.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';

async function launch() {
  // The imports must come after the reset. Both then share one new user store, and the user is set
  // before any position is read.
  vi.resetModules();
  const { setStoreUser } = await import('@/lib/user/userStore');
  await setStoreUser('ann');
  return { setStoreUser, ...(await import('@/components/message/media/videoPositions')) };
}

const FILM = 'https://x.test/film.mp4';

beforeEach(() => localStorage.clear());

describe('the place where somebody stopped watching', () => {
  // 61.27 is rounded down to tenths. Of 120 seconds the last three count as the end, so 117.5 is
  // dropped, and so is 1.9, which is below 2.
  it.each([
    ['in the middle', 61.27, 120, 61.2],
    ['before the length is known', 12, 0, 12],
    ['in the first seconds', 1.9, 120, 0],
    ['just before the end', 117.5, 120, 0],
    ['of a short video', 10, 15, 0],
    ['that is no number', Number.NaN, 120, 0],
  ])('%s', async (_, position, duration, kept) => {
    const { getVideoPosition, saveVideoPosition } = await launch();
    await saveVideoPosition(FILM, position, duration);
    expect(await getVideoPosition(FILM)).toBe(kept);
  });

  it('is found again after a restart, and forgotten once the film is over', async () => {
    const first = await launch();
    await first.saveVideoPosition(FILM, 40, 120);
    // The second launch knows only what is in the storage, so the write has to have arrived there
    // first.
    await vi.waitFor(() => expect(localStorage.getItem('zelko:videoPositions:v1')).toContain('40'));
    const second = await launch();
    expect(await second.getVideoPosition(FILM)).toBe(40);
    await second.saveVideoPosition(FILM, 119, 120);
    expect(await second.getVideoPosition(FILM)).toBe(0);
  });

  it('belongs to the person who watched', async () => {
    const { getVideoPosition, saveVideoPosition, setStoreUser } = await launch();
    await saveVideoPosition(FILM, 40, 120);
    await setStoreUser('ben');
    expect(await getVideoPosition(FILM)).toBe(0);
    await saveVideoPosition('https://x.test/other.mp4', 9, 120);
    // Ben's positions go under the same storage key, so Ann's film must not be carried over into
    // them.
    expect(localStorage.getItem('zelko:videoPositions:v1')).not.toContain('film');
  });

  it('survives a new signature of the same file, but not another query', async () => {
    const { getVideoPosition, saveVideoPosition } = await launch();
    const signed = 'https://x.test/storage/v1/object/sign/media/a.mp4';
    await saveVideoPosition(`${signed}?token=1`, 30, 120);
    await saveVideoPosition(`${FILM}?v=1`, 30, 120);
    // For signed addresses the query is left out of the key; others keep their whole address, so
    // `?v=2` is another video.
    expect(await getVideoPosition(`${signed}?token=2`)).toBe(30);
    expect(await getVideoPosition(`${FILM}?v=2`)).toBe(0);
  });

  it('keeps the two hundred newest', async () => {
    // Only the date is faked; real timers go on running for whatever waits on them.
    vi.useFakeTimers({ toFake: ['Date'] });
    const { getVideoPosition, saveVideoPosition } = await launch();
    for (let i = 0; i <= 200; i++) {
      // The newest are found by this time. The loop stores 201 entries, one more than the limit,
      // so only number 0 drops out.
      vi.setSystemTime(1000 + i);
      await saveVideoPosition(`https://x.test/${i}`, 10, 120);
    }
    vi.useRealTimers();
    expect(await getVideoPosition('https://x.test/0')).toBe(0);
    expect(await getVideoPosition('https://x.test/1')).toBe(10);
  });
});
