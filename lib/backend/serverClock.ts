// Phones' clocks are often minutes off. Every reply carries the server's time; a running mean of the
// difference puts the end of a disappearing message at the right moment on this phone.

/** Slower round trips say too little about when the server looked at its clock. */
const SLOWEST_SAMPLE_MS = 3000;

let offset = 0;
let samples = 0;

/** `date` is the reply's Date header, the other two are local times around the request. */
export function noteServerDate(date: string | null | undefined, sentAt: number, arrivedAt: number) {
  const seconds = date ? Date.parse(date) : Number.NaN;
  if (Number.isNaN(seconds) || arrivedAt - sentAt > SLOWEST_SAMPLE_MS) return;
  // The header has whole seconds, so the true time lies half a second later on average.
  const sample = seconds + 500 - (sentAt + arrivedAt) / 2;
  offset = samples === 0 ? sample : 0.8 * offset + 0.2 * sample;
  samples++;
}

/** A time of the server in milliseconds of this phone's clock. */
export const serverToLocal = (timestamp: string): number => Date.parse(timestamp) - offset;
