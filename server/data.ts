import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { type Keys, makeKeys } from './access.ts';
import { lock } from './lock.ts';

/** Something that whoever starts the server can put right; shown without a stack trace. */
export class StartError extends Error {}

interface DataFolder {
  database: string;
  files: string;
  outbox: string;
  keys: Keys;
  /** Call once the database is ready: remembers which version made it. */
  finish(): void;
  /** Moves what an older version made out of the way and tells where to. The keys stay. */
  keepBackup(): string;
  release(): void;
}

const isNewer = (one: string, other: string) => one.localeCompare(other, 'en', { numeric: true }) > 0;

/** Opens the folder that holds everything the server keeps. `version` is the app's. */
export function openData(folder: string, version: string): DataFolder {
  let release: ReturnType<typeof lock>;
  try {
    // Messages, password hashes and codes are nothing for other accounts of this machine.
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    // Two servers on one database would destroy it.
    release = lock(join(folder, 'in-use'));
  } catch {
    throw new StartError(`Can't write to ${folder}. Choose another folder: npm start -- --data FOLDER`);
  }
  if (typeof release === 'number') {
    throw new StartError(`Another server already uses ${folder} (process ${release}).`);
  }
  try {
    const versionFile = join(folder, 'version.json');
    if (existsSync(versionFile)) {
      const madeBy = JSON.parse(readFileSync(versionFile, 'utf8')).version as string;
      if (isNewer(madeBy, version)) {
        throw new StartError(
          `${folder} belongs to a newer version of the app (${madeBy}). Update the app or choose another folder.`,
        );
      }
    } else {
      // The first start broke off half-way: nothing in there was ever used.
      rmSync(join(folder, 'database'), { recursive: true, force: true });
    }

    const keysFile = join(folder, 'keys.json');
    if (!existsSync(keysFile)) writeFileSync(keysFile, JSON.stringify(makeKeys(), null, 2), { mode: 0o600 });
    return {
      database: join(folder, 'database'),
      files: join(folder, 'files'),
      outbox: join(folder, 'outbox'),
      keys: JSON.parse(readFileSync(keysFile, 'utf8')) as Keys,
      finish: () => writeFileSync(versionFile, JSON.stringify({ version })),
      keepBackup: () => keepBackup(folder),
      release,
    };
  } catch (error) {
    release();
    throw error;
  }
}

function keepBackup(folder: string): string {
  const time = new Date().toISOString().slice(0, 19).replaceAll(':', '-');
  const backup = join(folder, 'backups', time);
  mkdirSync(backup, { recursive: true });
  for (const name of readdirSync(folder)) {
    if (['database', 'files', 'outbox'].includes(name)) {
      renameSync(join(folder, name), join(backup, name));
    }
  }
  return backup;
}
