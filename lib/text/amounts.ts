/**
 * Turns numbers into short labels for counts, sizes and durations, with the size units built from
 * powers of 1024.
 */
const KB = 1024;
const MB = 1024 * KB;
const GB = 1024 * MB;

type Amount = number | string | null | undefined;

/** "1 lesson", "1,500 lessons". */
export const countOf = (count: number, one: string, many = `${one}s`): string =>
  `${count.toLocaleString()} ${count === 1 ? one : many}`;

/** "1 coin", "1,500 coins". What is no number counts as none. */
export const coins = (amount: Amount): string => countOf(Math.round(Number(amount)) || 0, 'coin');

export function formatBytes(size: Amount): string {
  const bytes = Number(size) || 0;
  if (bytes < KB) return `${bytes} B`;
  // The unit is chosen before rounding, so 1,048,575 bytes stay here and read "1024 KB".
  if (bytes < MB) return `${Math.round(bytes / KB)} KB`;
  if (bytes < GB) return `${(bytes / MB).toFixed(bytes < 10 * MB ? 1 : 0)} MB`;
  return `${(bytes / GB).toFixed(1)} GB`;
}

/** "45 min", "2 h", "1 h 35 min". */
export function formatMinutes(length: number): string {
  // Rounding comes before the split into hours: 59.5 becomes 60 and then "1 h". NaN and negative
  // lengths become 0.
  const minutes = Math.max(0, Math.round(length) || 0);
  if (minutes < 60) return `${minutes} min`;
  const hours = `${Math.floor(minutes / 60)} h`;
  return minutes % 60 ? `${hours} ${minutes % 60} min` : hours;
}
