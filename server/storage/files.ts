import { createReadStream, existsSync, mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { open, readdir, rename, rm, stat } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Readable } from 'node:stream';

/** The contents of stored files, each named by the version in its row: names from people never reach the disk. */
export interface Files {
  write(version: string, bytes: Uint8Array): Promise<void>;
  read(version: string, start: number, end: number): ReadableStream;
  has(version: string): boolean;
  remove(versions: string[]): Promise<void>;
  /** What lies there, older than that many milliseconds. */
  list(olderThan: number): Promise<string[]>;
  close(): void;
}

/** Keeps files in `folder`, or in a temporary one that goes when closed. */
export function openFiles(folder?: string): Files {
  const place = folder ?? mkdtempSync(join(tmpdir(), 'vantiro-files-'));
  mkdirSync(place, { recursive: true });
  const at = (version: string) => join(place, version);
  return {
    // Complete under its name or not there at all, and on the disk before anybody hears of it.
    async write(version, bytes) {
      const unfinished = at(`${version}.part`);
      const file = await open(unfinished, 'w');
      try {
        await file.writeFile(bytes);
        if (folder) await file.sync();
      } finally {
        await file.close();
      }
      await rename(unfinished, at(version));
    },
    read: (version, start, end) =>
      Readable.toWeb(createReadStream(at(version), { start, end })) as ReadableStream,
    has: (version) => existsSync(at(version)),
    async remove(versions) {
      await Promise.all(versions.map((version) => rm(at(version), { force: true })));
    },
    async list(olderThan) {
      const names = await readdir(place);
      const old = await Promise.all(
        names.map(async (name) => {
          const file = await stat(at(name)).catch(() => null);
          return file && Date.now() - file.mtimeMs > olderThan ? name : null;
        }),
      );
      return old.filter((name) => name !== null);
    },
    close() {
      if (!folder) rmSync(place, { recursive: true, force: true });
    },
  };
}
