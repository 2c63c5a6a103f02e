const BARS = 28;
const MIDDLE = 14;
const HIGHEST = 22;
const LOWEST = 4;

/**
 * The heights of the bars that stand for a voice message, in points. They come from its address: nobody has to
 * read the sound for them, and each message keeps its own face.
 */
export function waveform(address: string): number[] {
  let seed = 0;
  for (let i = 0; i < address.length; i++) seed = (seed * 31 + address.charCodeAt(i)) % 2 ** 32;
  return Array.from({ length: BARS }, (_, bar) => {
    seed = (seed * 1_664_525 + 1_013_904_223) % 2 ** 32;
    const envelope = 1 - Math.abs(bar - MIDDLE) / ((2 * BARS) / 3);
    const factor = 0.25 + ((seed % 65_536) / 65_535) * 0.75 * envelope;
    return Math.max(LOWEST, factor * HIGHEST);
  });
}

/** How many bars are filled; the first one always is. */
export const filledBars = (progress: number): number => Math.min(BARS, Math.floor(progress * BARS) + 1);

const SPEEDS = [1, 1.5, 2];

/** The speed on offer that is nearest to the one in the settings; the slower one when two are. */
export const nearestSpeed = (speed: number): number =>
  SPEEDS.reduce((best, each) => (Math.abs(each - speed) < Math.abs(best - speed) ? each : best));

export const nextSpeed = (speed: number): number => SPEEDS[(SPEEDS.indexOf(speed) + 1) % SPEEDS.length]!;
