import { userStore } from '@/lib/user/userStore';

// Where somebody stopped watching a video, on this phone only.

/** `t` in seconds; `at` is when it was noted. */
type Positions = Record<string, { t: number; at: number }>;

/** Shorter videos always begin at their beginning. */
const MIN_RESUME_DURATION = 20;
const MOST = 200;
const END_MARGIN = 3;
const FIRST_SECONDS = 2;
const SMALLEST_MOVE = 0.5;

const positions = userStore<Positions>({
  key: 'zelko:videoPositions:v1',
  initial: () => ({}),
  revive: (stored) => (stored && typeof stored === 'object' ? (stored as Positions) : {}),
});

/** A signed address changes with each signing, its file doesn't. */
function keyFor(uri: string): string {
  try {
    const url = new URL(uri);
    return url.pathname.includes('/storage/v1/object/sign/') ? url.origin + url.pathname : url.href;
  } catch {
    return uri;
  }
}

const isOver = (position: number, duration: number) => duration > 0 && position >= duration - END_MARGIN;

/** Whether it makes sense to begin there. */
export const canResumeAt = (position: number, duration: number): boolean =>
  !isOver(position, duration) && !(duration > 0 && duration < MIN_RESUME_DURATION);

/** Seconds; 0 when nothing is known. */
export async function getVideoPosition(uri: string | null | undefined): Promise<number> {
  const t = uri ? (await positions.load())[keyFor(uri)]?.t : 0;
  return typeof t === 'number' ? t : 0;
}

/** A duration of 0 isn't known yet. */
export async function saveVideoPosition(uri: string, position: number, duration: number): Promise<void> {
  if (!uri || !Number.isFinite(position)) return;
  if (position < FIRST_SECONDS || !canResumeAt(position, duration)) return clearVideoPosition(uri);
  const key = keyFor(uri);
  const known = (await positions.load())[key];
  if (known && Math.abs(known.t - position) < SMALLEST_MOVE) return;
  await positions.update((now) =>
    newest({ ...now, [key]: { t: Math.floor(position * 10) / 10, at: Date.now() } }),
  );
}

export async function clearVideoPosition(uri: string): Promise<void> {
  const key = keyFor(uri);
  if (!(key in (await positions.load()))) return;
  await positions.update(({ [key]: _gone, ...others }) => others);
}

function newest(all: Positions): Positions {
  const entries = Object.entries(all);
  if (entries.length <= MOST) return all;
  return Object.fromEntries(entries.sort(([, a], [, b]) => b.at - a.at).slice(0, MOST));
}
