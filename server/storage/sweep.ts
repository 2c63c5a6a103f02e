import type { Database } from '../database.ts';
import type { Files } from './files.ts';

const ORPHAN_MS = 3_600_000;

/** Removes contents whose rows are gone: deleted by SQL, or left by a write that broke off. */
export async function sweepFiles(database: Database, files: Files): Promise<void> {
  const there = await files.list(ORPHAN_MS);
  for (let i = 0; i < there.length; i += 1000) {
    const slice = there.slice(i, i + 1000);
    const known = await database.query<{ version: string }>(
      'select version from storage.objects where version = any($1::text[])',
      [slice],
    );
    const kept = new Set(known.map(({ version }) => version));
    await files.remove(slice.filter((version) => !kept.has(version)));
  }
}
