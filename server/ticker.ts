/*
 * Runs the database's scheduled function, where it exists, and an hourly sweep of stored files,
 * until the returned function stops the timer and hands back the work in progress.
 */
import type { Database } from './database.ts';
import type { Files } from './storage/files.ts';
import { sweepFiles } from './storage/sweep.ts';

const MINUTE_MS = 60_000;
const SWEEP_EVERY = 60;

/** Does each minute what the hosted database's own clock does there: the scheduled work in SQL. */
export function startTicker(database: Database, files: Files): () => Promise<void> {
  let minutes = 0;
  let running: Promise<void> = Promise.resolve();

  async function tick() {
    const [jobs] = await database.query<{ exist: boolean }>(
      `select to_regprocedure('public.run_scheduled_jobs()') is not null as exist`,
    );
    if (jobs?.exist) await database.query('select public.run_scheduled_jobs()');
    // Counts from 0, so the first tick sweeps and then each 60th after it.
    if (minutes++ % SWEEP_EVERY === 0) await sweepFiles(database, files);
  }

  const timer = setInterval(() => {
    // Chained, so a slow tick delays the next instead of overlapping it, and a failed one doesn't
    // end the chain.
    running = running.then(tick).catch((error) => console.error('Scheduled work failed:', error.message));
  }, MINUTE_MS);
  return () => {
    clearInterval(timer);
    return running;
  };
}
