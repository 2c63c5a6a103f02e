/*
 * Drives the video controls with a fake player that reports play, pause, seek and rate back at
 * once, and checks both the player and the store. `watch` builds the two, waits until the kept
 * position has been read and then sends the first status, which is what starts the resuming.
 * Positions go through the real `videoPositions` module, so the film's entry is cleared before
 * each test. Time is faked, so the flash and the waits pass without delay.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { getVideoPosition, saveVideoPosition } from '@/components/message/media/videoPositions';
import { videoControls } from './videoControls';

const FILM = 'https://x.test/film.mp4';

beforeEach(async () => {
  vi.useFakeTimers();
  // A position of 0 is below the first seconds worth keeping, so this removes the entry instead of
  // writing one.
  await saveVideoPosition(FILM, 0, 0);
});
afterEach(() => vi.useRealTimers());

/** A player that does what it is told and tells it, like a real one. */
async function watch({
  duration = 60,
  startAt,
  kept = 0,
}: {
  duration?: number;
  startAt?: number;
  kept?: number;
} = {}) {
  // With a duration of 0 the length counts as unknown, so even 58 of 60 seconds is stored. Whether
  // to resume there is decided later, when the player tells its duration.
  if (kept) await saveVideoPosition(FILM, kept, 0);
  const player = { playing: true, position: 0, rate: 1 };
  const tell = () =>
    controls.onStatus({ playing: player.playing, loading: false, position: player.position, duration });
  // It has to return true, because `seekTo` takes over a position only when the player accepts it.
  const command = (change: Partial<typeof player>) => {
    Object.assign(player, change);
    tell();
    return true;
  };
  const controls = videoControls({
    uri: FILM,
    startAt,
    player: () => ({
      play: () => command({ playing: true }),
      pause: () => command({ playing: false }),
      seek: (seconds) => command({ position: seconds }),
      setRate: (rate) => command({ rate: rate }),
      setMuted: () => false,
    }),
  });
  // The kept position is read asynchronously. No status has come yet, so `begin` still waits, and
  // the seek happens in the `tell` below.
  await vi.advanceTimersByTimeAsync(10);
  tell();
  const runTo = (position: number) => {
    player.position = position;
    tell();
  };
  const end = () => {
    player.playing = false;
    runTo(duration);
    controls.onEnd();
  };
  return { controls, player, runTo, end };
}

describe('where a video begins', () => {
  // 58 lies in the last three of 60 seconds and 15 is below the shortest duration of 20, so both
  // begin at 0. A link's 30 in a video of 20 is cut to 20 - 0.5 = 19.5, and a link's 0 counts as
  // no link.
  it.each([
    ['where it was left', { kept: 30 }, 30],
    ['at its beginning when little was left', { kept: 58 }, 0],
    ['at its beginning when it is short', { kept: 10, duration: 15 }, 0],
    ['where a link says', { startAt: 12, kept: 30 }, 12],
    ['just before the end when a link says more', { startAt: 30, duration: 20 }, 19.5],
    ['where it was left when a link says 0', { startAt: 0, kept: 30 }, 30],
  ])('%s', async (_, options, begins) => {
    expect((await watch(options)).player.position).toBe(begins);
  });
});

it('notes how far it was watched when the viewer closes', async () => {
  const { controls, runTo } = await watch({ kept: 30 });
  runTo(33);
  controls.close();
  // `close` starts the save but returns no promise, so the test has to give it time.
  await vi.advanceTimersByTimeAsync(10);
  expect(await getVideoPosition(FILM)).toBe(33);
});

it('plays again from the start after the end, but goes on from where somebody went back to', async () => {
  const { controls, player, end } = await watch();
  end();
  controls.togglePlay();
  expect(player).toMatchObject({ playing: true, position: 0 });
  end();
  // The skip seeks from 60 to 50 and so clears the mark of the end; without that, playing would
  // begin at 0 again.
  controls.skip(-1);
  controls.togglePlay();
  expect(player).toMatchObject({ playing: true, position: 50 });
});

it('adds up skips to one side and starts over on the other', async () => {
  const { controls, player } = await watch();
  controls.skip(1);
  controls.skip(1);
  expect(controls.store.getState().flash).toEqual({ side: 'fwd', seconds: 20 });
  expect(player.position).toBe(20);
  controls.skip(-1);
  expect(controls.store.getState().flash).toEqual({ side: 'back', seconds: 10 });
  // Each skip restarts the 700 ms of the flash, so one more millisecond after the last one takes
  // it away.
  vi.advanceTimersByTime(701);
  expect(controls.store.getState().flash).toBeNull();
});

it('runs at double speed under a resting finger and goes back to the chosen speed', async () => {
  const { controls, player } = await watch();
  controls.setSpeed(1.5);
  // This pauses the player, so the hold has to start it as well as speed it up.
  controls.togglePlay();
  controls.startHold();
  expect(player).toMatchObject({ playing: true, rate: 2 });
  controls.endHold();
  expect(player).toMatchObject({ playing: true, rate: 1.5 });
});

it('seeks when the finger leaves the track, not when the system takes it away', async () => {
  const { controls, player } = await watch();
  controls.scrubTo(0.5);
  controls.endScrub(false);
  expect(player.position).toBe(0);
  // 1.4 is cut to 1, which means second 60; `seekTo` then stays 0.1 before the end.
  controls.scrubTo(1.4);
  controls.endScrub(true);
  expect(player.position).toBe(59.9);
});

it('shows the sound as it is when the player refuses', async () => {
  const { controls } = await watch();
  controls.toggleMute();
  expect(controls.store.getState().muted).toBe(false);
});
