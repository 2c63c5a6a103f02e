import { once } from 'node:events';
import { Refusal } from '../_shared/serve.ts';
import { type BusyWindow, busyWindows } from './busyWindows.ts';

export const TOO_LARGE = 'That calendar is too large to read.';

const PATIENCE_MS = 10_000;
const MOST_MEGABYTES = 256;

async function readInThread(text: string, zone: string): Promise<BusyWindow[] | null> {
  const { Worker } = await import('node:worker_threads');
  const thread = new Worker(new URL('./reader.ts', import.meta.url), {
    workerData: { text, zone },
    resourceLimits: { maxOldGenerationSizeMb: MOST_MEGABYTES },
  });
  try {
    const [windows] = await once(thread, 'message', { signal: AbortSignal.timeout(PATIENCE_MS) });
    return windows;
  } catch (error) {
    const { code } = error as { code?: string };
    throw code === 'ABORT_ERR' || code === 'ERR_WORKER_OUT_OF_MEMORY' ? new Refusal(TOO_LARGE) : error;
  } finally {
    await thread.terminate();
  }
}

let lastReading: Promise<unknown> = Promise.resolve();

/**
 * A calendar's busy times, without letting it hold the server up: one after the other, in a thread that is cut off.
 * Hosted, a function has no threads, but runs by itself and is cut off by its host.
 */
export async function readAside(text: string, zone: string): Promise<BusyWindow[]> {
  const reading = lastReading.then(() => ('Deno' in globalThis ? busyWindows : readInThread)(text, zone));
  lastReading = Promise.allSettled([reading]);
  const windows = await reading;
  if (!windows) throw new Refusal('That link is not a calendar.');
  return windows;
}
