/*
 * Tries the rights on the tables of a running database through its REST address, and judges writes
 * by the rows that sql finds before and after. The catalog is read and the checks are dropped
 * while the module loads, since describe.each needs its tables before a test can be registered.
 * beforeAll then fills the empty tables, because a table without rows would look private whatever
 * its policies allow.
 */
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { startBackend } from '../support/backend.ts';

// Every table there is, tried by people whom its rows don't concern: a new one is tried without being named here.

const backend = await startBackend();
afterAll(backend.stop);
const { anna, ben, stranger, sql, url, keys } = backend;

interface Column {
  name: string;
  type: string;
  required: boolean;
  /**
   * Taken from a foreign key whose first column is this one. It is compared as a bare name, such
   * as 'users', which regclass gives for a table on the search path.
   */
  points_to: string | null;
  key: boolean;
  reads: boolean;
  adds: boolean;
  changes: boolean;
}
interface Table {
  name: string;
  columns: Column[];
}

/** What everybody who is signed in may read of others. */
const PUBLIC = [
  'ad_settings',
  'boost_packages',
  'campaigns',
  'communities',
  'creator_profiles',
  'creator_tiers',
  'custom_reactions',
  'journal_prompts',
  'product_categories',
  'product_listings',
  'newsletters',
  'drel_members',
  'game_drels',
  'game_profiles',
  'games',
  'user_games',
  'gifts',
  'profile_likes',
  'story_highlights',
  'themes',
  'user_follows',
  'user_photos',
  'users',
];

/**
 * A domain is resolved to its base type and lengths are dropped, so valueFor sees 'character
 * varying' for a varchar(20). Views have another relkind and stay out.
 */
const tables = await sql<Table>(`
  select c.relname as name, json_agg(json_build_object(
    'name', a.attname, 'type', (
      select format_type(coalesce(nullif(t.typbasetype, 0), t.oid), null) from pg_type t where t.oid = a.atttypid
    ),
    'required', a.attnotnull and not a.atthasdef and a.attidentity = '',
    'points_to', (
      select k.confrelid::regclass::text from pg_constraint k
      where k.conrelid = c.oid and k.contype = 'f' and k.conkey[1] = a.attnum limit 1
    ),
    'key', exists (select from pg_index i where i.indrelid = c.oid and i.indisprimary and a.attnum = any (i.indkey)),
    'reads', has_column_privilege('authenticated', c.oid, a.attnum, 'select'),
    'adds', has_column_privilege('authenticated', c.oid, a.attnum, 'insert'),
    'changes', has_column_privilege('authenticated', c.oid, a.attnum, 'update')
  ) order by a.attnum) as columns
  from pg_class c join pg_attribute a on a.attrelid = c.oid and a.attnum > 0 and not a.attisdropped
  where c.relnamespace = 'public'::regnamespace and c.relkind = 'r'
  group by c.relname order by c.relname`);

// Without their checks any value fits any column, so that what refuses a stranger can only be a right.
const drops = await sql<{ statement: string }>(`
  select case when contypid = 0 then format('alter table %s drop constraint %I', conrelid::regclass, conname)
    else format('alter domain %s drop constraint %I', contypid::regtype, conname) end as statement
  from pg_constraint where contype = 'c' and connamespace = 'public'::regnamespace`);
await backend.database.exec(drops.map(({ statement }) => statement).join(';'));

const someId = '00000000-0000-4000-8000-000000000001';

function valueFor({ type }: Column): unknown {
  if (type === 'uuid') return someId;
  if (type.endsWith('[]')) return ['a', 'b'];
  if (/int|double|numeric|real/.test(type)) return 1;
  if (/timestamp|date/.test(type)) return '2026-01-01';
  if (type.startsWith('time ')) return '12:00';
  if (type === 'boolean') return true;
  return type === 'jsonb' ? {} : 'x';
}

/**
 * Whole rows as text in sorted order, so that two calls can be compared even when an update has
 * moved a row.
 */
const rowsOf = async (table: string) =>
  (await sql<{ row: string }>(`select t::text as row from public.${table} t order by 1`)).map(
    ({ row }) => row,
  );

/** One row of Anna's in every table, as it would stand there; who else it names is Ben. */
beforeAll(async () => {
  // The one row that a stranger has for having an account.
  await sql('delete from settings_changes where user_id = $1', [stranger.id]);
  const { data: chat } = await anna.client.rpc('resolve_dm', { other_user: ben.id });
  for (const { name, columns } of tables) {
    if ((await rowsOf(name)).length) continue;
    // Made anew for each table: the first column that points to users gets Anna, the second Ben,
    // and from a third on shift gives undefined.
    const people = [anna.id, ben.id];
    const row = columns
      .filter(({ required, points_to }) => required || points_to === 'users' || points_to === 'conversations')
      .map((column) => {
        const { points_to } = column;
        const value =
          points_to === 'users' ? people.shift() : points_to === 'conversations' ? chat : valueFor(column);
        return [column.name, value] as const;
      });
    // Two columns give ['$1', '$2'], and the template below joins names and places alike with
    // commas.
    const places = row.map((_, i) => `$${i + 1}`);
    // The setting is local to the transaction, so the tests run with triggers and foreign keys in
    // force. Not null holds even here, hence the required columns in the row.
    await backend.database.transaction(async ({ query }) => {
      // Past triggers and foreign keys.
      await query('set local session_replication_role = replica');
      await query(
        `insert into public.${name} (${row.map(([column]) => `"${column}"`)}) values (${places})`,
        row.map(([, value]) => value),
      );
    });
  }
});

/**
 * Without a token only the app's key is sent, which makes the caller a visitor. As return=minimal
 * wants no row back, a write doesn't fail for lack of a right to read its result.
 */
async function ask(token: string | null, method: string, path: string, body?: object) {
  const reply = await fetch(`${url}/rest/v1/${path}`, {
    method,
    headers: {
      apikey: keys.publishable,
      'content-type': 'application/json',
      prefer: 'return=minimal',
      ...(token && { authorization: `Bearer ${token}` }),
    },
    body: body && JSON.stringify(body),
  });
  return { status: reply.status, rows: await reply.json().catch(() => null) };
}

const tokenOf = async ({ client }: typeof anna) =>
  (await client.auth.getSession()).data.session!.access_token;

describe.each(tables.map((table) => [table.name, table] as const))('%s', (name, { columns }) => {
  const named = (kind: 'reads' | 'adds' | 'changes') => columns.filter((column) => column[kind]);

  test('a stranger reads it only when it is public', async () => {
    // One column without a grant would get the whole request refused, so only readable ones are
    // named.
    const select = named('reads').map((column) => column.name);
    if (!select.length) return;
    const { status, rows } = await ask(await tokenOf(stranger), 'GET', `${name}?select=${select}`);
    expect(status).toBe(200);
    // Checked both ways: a public table has to show its row, while a policy hides the row of
    // another without an error, as 200 with an empty list.
    expect(rows.length > 0).toBe(PUBLIC.includes(name));
  });

  // The replies to writes are not looked at, since one that matches no row may well succeed; only
  // the rows count. Each column is patched by itself, so that the refusal of one can't hide a
  // right to another.
  test('a stranger changes, removes and forges nothing', async () => {
    const token = await tokenOf(stranger);
    const before = await rowsOf(name);
    const [whose] = columns.filter(({ points_to }) => points_to === 'users');
    // Without a filter, so that no right to read stands in the way.
    for (const column of named('changes'))
      await ask(token, 'PATCH', name, { [column.name]: valueFor(column) });
    // The first column that points to users names Anna, so a row that gets in would pass for hers
    // and show up in the comparison below.
    const forged = Object.fromEntries(
      named('adds').map((column) => [column.name, column === whose ? anna.id : valueFor(column)]),
    );
    await ask(token, 'POST', name, forged);
    if (name !== 'users') await ask(token, 'DELETE', name);
    const after = await rowsOf(name);
    const own = (row: string) => row.includes(stranger.id);
    expect(after.filter((row) => !own(row))).toEqual(before.filter((row) => !own(row)));
  });

  // Stricter than for a stranger: an empty list with status 200 would fail here, because even GET
  // has to be refused.
  test('a visitor gets nowhere', async () => {
    const before = await rowsOf(name);
    const [column] = columns as [Column];
    for (const [method, body] of [
      ['GET'],
      ['POST', { [column.name]: valueFor(column) }],
      ['PATCH', { [column.name]: valueFor(column) }],
      ['DELETE'],
    ] as const)
      expect((await ask(null, method, name, body)).status, method).toBeGreaterThanOrEqual(400);
    expect(await rowsOf(name)).toEqual(before);
  });
});
