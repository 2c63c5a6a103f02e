import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { generateTypescript, sortGeneratorMetadata } from '@supabase/postgrest-typegen/generation';
import { introspect } from '@supabase/postgrest-typegen/introspection';
import { openDatabase } from '../server/database.ts';

// npm run types: writes lib/database.types.ts from the migrations.
// npm run types -- --check: fails when the file isn't what the migrations say.

interface PrivateColumn {
  table: string;
  column: string;
}

/** Leaves out of each row what people may not read, so that the compiler finds a query that would be refused. */
function withoutPrivateColumns(types: string, columns: PrivateColumn[]): string {
  const hidden = new Set(columns.map(({ table, column }) => `${table}.${column}`));
  let table = '';
  let inRow = false;
  return types
    .split('\n')
    .filter((line) => {
      table = /^ {6}(\w+): \{$/.exec(line)?.[1] ?? table;
      if (/^ {8}\w+: /.test(line)) inRow = line === '        Row: {';
      const column = /^ {10}(\w+): /.exec(line)?.[1];
      return !(inRow && hidden.has(`${table}.${column}`));
    })
    .join('\n');
}

const file = join(import.meta.dirname, '../lib/database.types.ts');
const database = await openDatabase();
const query = async (text: string, values?: unknown[]) => ({ rows: await database.query(text, values) });
const metadata = await introspect({ query } as never, { includedSchemas: ['public'] });
const generated = await generateTypescript(sortGeneratorMetadata(metadata), { postgrestVersion: '13' });
const types = withoutPrivateColumns(
  generated,
  await database.query<PrivateColumn>(`
    select c.relname as table, a.attname as column
    from pg_class c join pg_attribute a on a.attrelid = c.oid and a.attnum > 0 and not a.attisdropped
    where c.relnamespace = 'public'::regnamespace and has_any_column_privilege('authenticated', c.oid, 'select')
      and not has_column_privilege('authenticated', c.oid, a.attnum, 'select')`),
);
await database.close();

if (process.argv.includes('--check')) {
  let current = '';
  try {
    current = readFileSync(file, 'utf8');
  } catch {
    // A missing file is out of date too.
  }
  if (current !== types) {
    console.error('lib/database.types.ts is out of date: run "npm run types" and commit the file.');
    process.exitCode = 1;
  }
} else {
  writeFileSync(file, types);
  console.log(`lib/database.types.ts: ${types.split('\n').length} lines`);
}
