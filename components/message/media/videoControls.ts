/*
 * Stands between the player, a store for the screen and the memory of positions. Commands go to
 * the player, and its reports come back through `onStatus` into the store and on to `resume`, so
 * `playing` follows what the player tells, not what was asked. The player is fetched anew for each
 * command, as it may be null. After the end, `hasEnded` makes the next start begin at 0 until a
 * seek succeeds. `close` stops the flash timer and saves the place.
 */
import { createStore } from 'zustand';
import { resumeVideo, type Watched } from '@/components/message/media/resumeVideo';
import type { VideoHandle } from '@/platform/video';

export const SPEEDS = [0.5, 1, 1.5, 2];
const HOLD_SPEED = 2;
const SKIP_SECONDS = 10;
const FLASH_MS = 700;

interface VideoState extends Watched {
  speed: number;
  showsSpeeds: boolean;
  muted: boolean;
  /** Runs at double speed for as long as a finger rests on it. */
  holding: boolean;
  /** How far the last skips went, shown for a moment. */
  flash: { side: 'back' | 'fwd'; seconds: number } | null;
  /** Where the finger is on the track, from 0 to 1. */
  scrub: number | null;
}

export type VideoControls = ReturnType<typeof videoControls>;

/** Everything that a person can do with the video of the viewer. */
export function videoControls(options: {
  uri: string;
  startAt?: number | null;
  player: () => VideoHandle | null;
}) {
  const { uri, startAt, player } = options;
  const store = createStore<VideoState>(() => ({
    playing: true,
    loading: true,
    position: 0,
    duration: 0,
    speed: 1,
    showsSpeeds: false,
    muted: false,
    holding: false,
    flash: null,
    scrub: null,
  }));
  const { getState: now, setState: set } = store;
  let hasEnded = false;
  let flashTimer: ReturnType<typeof setTimeout> | undefined;

  function seekTo(seconds: number) {
    const { duration } = now();
    // Stays 0.1 s before a known end, so 60 of 60 becomes 59.9. While the duration is 0, only the
    // lower limit holds.
    const position = Math.max(0, duration ? Math.min(seconds, duration - 0.1) : seconds);
    // Without a player, or when it refuses, the store keeps its position and an ended video still
    // counts as ended.
    if (!player()?.seek(position)) return;
    hasEnded = false;
    // Set at once, so that a second skip before the next status counts from the new place.
    set({ position });
  }
  const resume = resumeVideo({ uri, startAt, seek: seekTo });

  function play() {
    const { duration, position } = now();
    // The 0.3 s are wider than the 0.1 s of `seekTo`: a video of 60 s dragged to 59.9 starts over
    // too, even without `onEnd`.
    if (hasEnded || (duration && position >= duration - 0.3)) seekTo(0);
    player()?.play();
  }

  function skip(direction: -1 | 1) {
    const { position, flash } = now();
    seekTo(position + direction * SKIP_SECONDS);
    const side = direction < 0 ? 'back' : 'fwd';
    // Skips to one side add up while the flash is shown, 10 and then 20; the other side begins at
    // 10 again.
    set({ flash: { side, seconds: (flash?.side === side ? flash.seconds : 0) + SKIP_SECONDS } });
    // The timer of the skip before would take the new flash away too early.
    clearTimeout(flashTimer);
    flashTimer = setTimeout(() => set({ flash: null }), FLASH_MS);
  }

  return {
    store,
    seekTo,
    skip,
    togglePlay() {
      set({ showsSpeeds: false });
      if (now().playing) player()?.pause();
      else play();
    },
    startHold() {
      if (now().holding) return;
      player()?.setRate(HOLD_SPEED);
      // A paused video starts under the finger and plays on afterwards, as `endHold` only restores
      // the speed.
      if (!now().playing) play();
      set({ holding: true });
    },
    endHold() {
      if (!now().holding) return;
      // A hold doesn't write its own rate to `speed`, so the chosen one is still there.
      player()?.setRate(now().speed);
      set({ holding: false });
    },
    toggleSpeeds: () => set({ showsSpeeds: !now().showsSpeeds }),
    setSpeed(speed: number) {
      player()?.setRate(speed);
      set({ speed, showsSpeeds: false });
    },
    toggleMute() {
      const muted = !now().muted;
      if (player()?.setMuted(muted)) set({ muted });
    },
    scrubTo: (fraction: number) => set({ scrub: Math.min(1, Math.max(0, fraction)) }),
    /** The finger left the track; taken away by the system, it seeks nowhere. */
    endScrub(isMeant: boolean) {
      const { scrub, duration } = now();
      set({ scrub: null });
      if (isMeant && scrub !== null && duration) seekTo(scrub * duration);
    },
    onStatus(status: Watched) {
      // A status with a duration of 0 doesn't wipe out one that was known before.
      set({ ...status, duration: status.duration || now().duration });
      resume.onStatus(status);
    },
    onEnd() {
      hasEnded = true;
      resume.onEnd();
    },
    close() {
      clearTimeout(flashTimer);
      resume.close();
    },
  };
}
