import { loadavg } from 'node:os';

export interface Figure {
  ratio: number;
  detail: string;
}

export const median = (times: number[]) => times.toSorted((a, b) => a - b)[Math.floor(times.length / 2)]!;

/** Two sets of milliseconds, by their medians. */
export function against(times: number[], others: number[]): Figure {
  const [a, b] = [median(times), median(others)];
  return { ratio: a / b, detail: `${a.toFixed(1)} ms against ${b.toFixed(1)} ms` };
}

/** Runs both in turn, so that a busy moment of the machine meets both. */
export async function compare(one: () => Promise<unknown>, other: () => Promise<unknown>, rounds = 40) {
  const times: [number[], number[]] = [[], []];
  for (let round = -5; round < rounds; round++) {
    for (const [i, run] of [one, other].entries()) {
      const start = performance.now();
      await run();
      if (round >= 0) times[i]!.push(performance.now() - start);
    }
  }
  return against(...times);
}

/** A count of requests, with how often each was made. */
export function counted(requests: string[]): Figure {
  const names = [...new Set(requests)].map((name) => {
    const times = requests.filter((other) => other === name).length;
    return times > 1 ? `${times} × ${name}` : name;
  });
  return { ratio: requests.length, detail: names.join(', ') };
}

/** Prints a figure against its goal, with the machine's load: above the number of its cores, times say little. */
export function report(what: string, { ratio, detail }: Figure, limit: number) {
  const good = ratio <= limit;
  if (!good) process.exitCode = 1;
  const value = Number.isInteger(ratio) ? ratio : ratio.toFixed(2);
  console.log(
    `${good ? 'ok     ' : 'NOT MET'} ${what}: ${value} (at most ${limit}; ${detail}; load ${loadavg()[0]!.toFixed(1)})`,
  );
}
