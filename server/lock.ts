import { readFileSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs';

const HEARTBEAT_MS = 10_000;
const SILENCE_MS = 60_000;

function isAlive(pid: number): boolean {
  try {
    process.kill(pid, 0);
    return true;
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'EPERM';
  }
}

/**
 * Keeps a second process off something, by a file that names the first. Gives how to release it, or the id of the
 * process that has it. A crash leaves nothing locked: the mark of a dead process doesn't count.
 */
export function lock(file: string): (() => void) | number {
  for (;;) {
    try {
      writeFileSync(file, String(process.pid), { flag: 'wx' });
      break;
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
      const holder = holderOf(file);
      if (holder) return holder;
      rmSync(file, { force: true });
    }
  }
  const heartbeat = setInterval(() => {
    try {
      utimesSync(file, new Date(), new Date());
    } catch {
      // The folder is gone: there is nothing left to hold.
    }
  }, HEARTBEAT_MS);
  return () => {
    clearInterval(heartbeat);
    rmSync(file, { force: true });
  };
}

function holderOf(file: string): number | null {
  try {
    const pid = Number(readFileSync(file, 'utf8'));
    // After a restart of the machine another program may have the number.
    const isFresh = Date.now() - statSync(file).mtimeMs < SILENCE_MS;
    return pid !== process.pid && isFresh && isAlive(pid) ? pid : null;
  } catch {
    return null;
  }
}
