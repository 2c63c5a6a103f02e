import {
  canResumeAt,
  clearVideoPosition,
  getVideoPosition,
  saveVideoPosition,
} from '@/components/message/media/videoPositions';

const SAVE_EVERY_MS = 3000;
const BEFORE_END = 0.5;

/** What a player tells about its video, in seconds. A duration of 0 isn't known yet. */
export interface Watched {
  playing: boolean;
  loading: boolean;
  position: number;
  duration: number;
}

/**
 * Begins a video where it was left, or at `startAt`, and notes from then on how far it was watched. Nothing is
 * noted before the video has moved there, else its beginning would replace the place that was kept.
 */
export function resumeVideo(options: {
  uri: string;
  startAt?: number | null;
  seek: (seconds: number) => void;
}) {
  const { uri, startAt, seek } = options;
  let now: Watched = { playing: false, loading: true, position: 0, duration: 0 };
  let target = startAt && startAt > 0 ? startAt : 0;
  const isAsked = target > 0;
  let isReady = isAsked;
  let isClosed = false;
  let savedAt = 0;

  if (!isAsked) {
    getVideoPosition(uri)
      .catch(() => 0)
      .then((kept) => {
        isReady = true;
        // Whoever watches already isn't pulled away.
        if (isClosed || now.position > 1) return;
        target = kept;
        begin();
      });
  }

  function begin() {
    const { duration, loading } = now;
    if (!target || (!duration && loading)) return;
    const place = duration ? Math.max(0, Math.min(target, duration - BEFORE_END)) : target;
    const isWorthIt = isAsked || canResumeAt(target, duration);
    target = 0;
    if (!isWorthIt) return;
    savedAt = Date.now();
    now = { ...now, position: place };
    seek(place);
  }

  function save() {
    if (!isReady || target) return;
    savedAt = Date.now();
    // At worst the video starts from its beginning next time.
    saveVideoPosition(uri, now.position, now.duration).catch(() => {});
  }

  return {
    onStatus(next: Watched) {
      const hasStopped = now.playing && !next.playing;
      now = next;
      if (target) begin();
      else if (hasStopped || (next.playing && Date.now() - savedAt >= SAVE_EVERY_MS)) save();
    },
    // At worst the video starts at its old place once more.
    onEnd: () => void clearVideoPosition(uri).catch(() => {}),
    /** The video leaves the screen. */
    close() {
      if (!isClosed) save();
      isClosed = true;
    },
  };
}
