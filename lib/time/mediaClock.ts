/**
 * Turns a length in seconds into clock text, dropping fractions and reading NaN, infinite or
 * negative input as zero.
 */
const two = (value: number) => String(value).padStart(2, '0');
const whole = (seconds: number) => (Number.isFinite(seconds) ? Math.max(0, Math.floor(seconds)) : 0);

/** "0:07", "75:03". */
export function voiceClock(seconds: number): string {
  const s = whole(seconds);
  return `${Math.floor(s / 60)}:${two(s % 60)}`;
}

/** The same with hours: "1:05", "1:02:05". */
export function videoClock(seconds: number): string {
  const s = whole(seconds);
  // Full hours are taken out: 3725 seconds are 62 minutes, shown as 02.
  const minutes = Math.floor(s / 60) % 60;
  return s < 3600 ? voiceClock(s) : `${Math.floor(s / 3600)}:${two(minutes)}:${two(s % 60)}`;
}
