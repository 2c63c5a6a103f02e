/** Timers of disappearing messages. Short ones count from reading, long ones from sending. */

type TimerOption = { seconds: number; label: string };

/**
 * Every value here stays below 3600, the limit under which a timer counts from reading.
 */
export const AFTER_READ_OPTIONS: TimerOption[] = [
  { seconds: 3, label: '3 seconds' },
  { seconds: 5, label: '5 seconds' },
  { seconds: 10, label: '10 seconds' },
  { seconds: 30, label: '30 seconds' },
  { seconds: 60, label: '1 minute' },
  { seconds: 300, label: '5 minutes' },
];

export const DISAPPEARING_OPTIONS: TimerOption[] = [
  { seconds: 3600, label: '1 hour' },
  { seconds: 86_400, label: '1 day' },
  { seconds: 604_800, label: '1 week' },
  { seconds: 2_592_000, label: '1 month' },
  { seconds: 7_776_000, label: '3 months' },
  { seconds: 15_552_000, label: '6 months' },
  { seconds: 31_536_000, label: '1 year' },
];

/**
 * Largest first, because the search takes the first unit that fits. A month is 30 days and a year
 * 365.
 */
const UNITS: [seconds: number, name: string][] = [
  [31_536_000, 'year'],
  [2_592_000, 'month'],
  [86_400, 'day'],
  [3600, 'hour'],
  [60, 'minute'],
  [1, 'second'],
];

/**
 * Null, undefined and zero mean no timer, so they give false; exactly one hour already counts from
 * sending.
 */
const countsFromRead = (seconds: number | null | undefined) => !!seconds && seconds < 3600;

/**
 * A value outside both lists is rounded to its largest fitting unit: 5400 is 1.5 hours and reads
 * "2 hours".
 */
export function disappearingLabel(seconds: number | null | undefined): string {
  if (!seconds) return 'Off';
  const option = [...AFTER_READ_OPTIONS, ...DISAPPEARING_OPTIONS].find((item) => item.seconds === seconds);
  if (option) return countsFromRead(seconds) ? `${option.label} after reading` : option.label;
  const [size, name] = UNITS.find(([unit]) => seconds >= unit) ?? [1, 'second'];
  const count = size === 1 ? seconds : Math.round(seconds / size);
  return `${count} ${name}${count === 1 ? '' : 's'}`;
}

/** "45s" below a minute, else "5:00". */
export function shortTimerText(seconds: number): string {
  // Rounding up comes before the choice of format, so 59.2 becomes 60 and shows "1:00". Negative
  // time shows "0s", and minutes don't roll over into hours: 3600 gives "60:00".
  const whole = Math.max(0, Math.ceil(seconds));
  return whole < 60 ? `${whole}s` : `${Math.floor(whole / 60)}:${String(whole % 60).padStart(2, '0')}`;
}
