/*
 * Reads the Postgres catalogs of a migrated database and lists whatever breaks a rule of the
 * schema. Nearly every test has the same shape: a query selects the offenders by name, and the
 * list must be empty or equal the few exceptions written out in the test. A new table, view,
 * column or function is thus covered without being named here, and a failure shows its name. The
 * connection is opened once and shared, and the tests only read.
 */
import { afterAll, expect, test } from 'vitest';
import { openDatabase } from '../../server/database.ts';

// What must hold for every table and function, whoever adds the next one.

const database = await openDatabase();
afterAll(() => database.close());

const names = async (text: string) => (await database.query<{ name: string }>(text)).map((row) => row.name);

// Ordinary and partitioned tables are both looked at. Row level security has to be switched on for
// each; whether policies exist is the concern of a later test.
test('every table chooses its rows by person', async () => {
  const open = await names(`
    select relname as name from pg_class
    where relnamespace = 'public'::regnamespace and relkind in ('r', 'p') and not relrowsecurity`);
  expect(open).toEqual([]);
});

test('every table says what a row is', async () => {
  const silent = await names(`
    select relname as name from pg_class
    where relnamespace = 'public'::regnamespace and relkind = 'r' and obj_description(oid, 'pg_class') is null`);
  expect(silent).toEqual([]);
});

test('every function has a fixed search path', async () => {
  // A function without any settings has a null proconfig, which unnests to no rows, so it is
  // listed as well.
  const loose = await names(`
    select p.proname as name from pg_proc p
    where pronamespace = 'public'::regnamespace
      and not exists (select from unnest(proconfig) setting where setting like 'search_path=%')`);
  expect(loose).toEqual([]);
});

test('visitors who are not signed in get three functions and no table', async () => {
  // Postgres lets everybody execute a new function unless that right is revoked, and
  // has_function_privilege counts such inherited rights. A function added without a revoke
  // therefore turns up in this list.
  const functions = await names(`
    select proname as name from pg_proc
    where pronamespace = 'public'::regnamespace and has_function_privilege('anon', oid, 'execute')
    order by proname`);
  expect(functions).toEqual(['check_request', 'purge_expired_messages', 'record_age_rejection']);

  // Asks for rights on any column, as a grant on a single column wouldn't show in a check of the
  // whole table.
  const tables = await names(`
    select c.relname as name from pg_class c
    where c.relnamespace = 'public'::regnamespace and c.relkind in ('r', 'v', 'm', 'p')
      and has_any_column_privilege('anon', c.oid, 'select, insert, update, references')`);
  expect(tables).toEqual([]);
});

test('a table that may be written has a rule for whose rows', async () => {
  // Restrictive policies don't count, since they can only narrow what a permissive one has let in.
  const ruleless = await names(`
    select c.relname as name from pg_class c
    where c.relnamespace = 'public'::regnamespace and c.relkind = 'r'
      and has_any_column_privilege('authenticated', c.oid, 'select, insert, update')
      and not exists (select from pg_policy where polrelid = c.oid and polpermissive)`);
  expect(ruleless).toEqual([]);
});

test('an account can be deleted: whatever points at a person says what happens then', async () => {
  // The letters stand for cascade and set null. A foreign key with any other action is listed,
  // including the default one, which would make the deletion of a person fail.
  const stuck = await names(`
    select conrelid::regclass || '.' || conname as name from pg_constraint
    where contype = 'f' and confrelid = 'public.users'::regclass and confdeltype not in ('c', 'n')`);
  expect(stuck).toEqual([]);
});

test('a deletion finds the rows that point at it by an index', async () => {
  // The first column of an index has to be one of the key's columns, or it is no help in finding
  // the rows; indkey counts from 0 and conkey from 1. A partial index passes only if its condition
  // is that the column isn't null, because a search for an id never needs the rows left out. For
  // an index without a condition the comparison is null, which coalesce turns into true.
  const unindexed = await names(`
    select k.conrelid::regclass || ' (' || a.attname || ')' as name
    from pg_constraint k join pg_attribute a on a.attrelid = k.conrelid and a.attnum = k.conkey[1]
    where k.contype = 'f' and k.connamespace = 'public'::regnamespace and not exists (
      select from pg_index i where i.indrelid = k.conrelid and i.indkey[0] = any (k.conkey)
        and coalesce(pg_get_expr(i.indpred, i.indrelid) = format('(%I IS NOT NULL)', a.attname), true)
    )
    order by 1`);
  expect(unindexed).toEqual([]);
});

test('whatever names a picture or a file names one of our storage, and keeps it there', async () => {
  // Columns are found by the ending of their names, such as avatar_url or media_urls. One is
  // listed if its type admits any web address, or if no count_files_named trigger on its table has
  // the column's name among its arguments. A picture column named in another way isn't noticed
  // here.
  const loose = await names(`
    select c.relname || '.' || a.attname as name from pg_class c join pg_attribute a on a.attrelid = c.oid
    where c.relnamespace = 'public'::regnamespace and c.relkind = 'r'
      and a.attname ~ '(avatar|banner|cover|hero|image|logo|media|photo|picture|thumbnail)_urls?$'
      and (a.atttypid = 'public.web_address'::regtype or not exists (
        select from pg_trigger t where t.tgrelid = c.oid and t.tgname = 'count_files_named'
          and pg_get_triggerdef(t.oid) like '%' || quote_literal(a.attname) || '%'
      ))
    order by 1`);
  // The first is the backend's own copy of a page's picture, the second only ever a copy of own_avatar_url.
  expect(loose).toEqual(['link_previews.image_url', 'users.avatar_url']);
});

test('views that read past the rules of their tables name the person they are for', async () => {
  // Without security_invoker a view reads with the rights of its owner, so the rules of its tables
  // don't filter by the person who asks. Such a view has to do that itself, which is recognised by
  // a call of auth.uid() or of a function whose name starts with my_.
  const views = await database.query<{ name: string; definition: string }>(`
    select viewname as name, definition from pg_views v
    where schemaname = 'public' and not exists (
      select from pg_class c where c.oid = format('public.%I', v.viewname)::regclass
        and 'security_invoker=true' = any (c.reloptions)
    )`);
  const forEverybody = views.filter(({ definition }) => !/auth\.uid\(\)|my_\w+\(/.test(definition));
  // Whose profile is boosted is public.
  expect(forEverybody.map(({ name }) => name)).toEqual(['active_profile_boosts']);
});

test('whatever a client can write has a bound: a length, a size and depth, a range, or a set of values', async () => {
  // Collects the columns that a signed-in person may insert or update, each with the definitions
  // of the check constraints that mention it. Generated columns and identities that are always
  // generated are left out, as are types with a length of their own, which have an atttypmod of 0
  // or more.
  const columns = await database.query<{ name: string; column: string; type: string; checks: string[] }>(`
    select c.relname || '.' || a.attname as name, a.attname as column,
      case when t.typcategory = 'A' then 'array' else t.typname end as type,
      array(
        select pg_get_constraintdef(k.oid) from pg_constraint k
        where k.conrelid = c.oid and k.contype = 'c' and a.attnum = any (k.conkey)
      ) as checks
    from pg_class c
    join pg_attribute a on a.attrelid = c.oid and a.attnum > 0 and not a.attisdropped
    join pg_type t on t.oid = a.atttypid
    where c.relnamespace = 'public'::regnamespace and c.relkind = 'r'
      and has_column_privilege('authenticated', c.oid, a.attnum, 'insert, update')
      and a.attgenerated = '' and a.attidentity <> 'a'
      -- Bounded by their type, or by the row that they point at.
      and t.typtype not in ('d', 'e') and t.typname not in ('bool', 'uuid', 'time', 'int2') and a.atttypmod < 0
      and not exists (select from pg_constraint k where k.conrelid = c.oid and k.contype = 'f' and a.attnum = any (k.conkey))
    order by 1`);
  const unbounded = columns.filter(({ column, type, checks }) => !isBounded(column, type, checks.join('\n')));
  expect(unbounded.map(({ name, type }) => `${name} ${type}`)).toEqual([]);
});

/**
 * Judges a column by the text of its constraints as Postgres prints them. It matches wording and
 * doesn't evaluate anything, so a bound that is written in an unfamiliar form counts as missing
 * and needs a pattern here.
 */
function isBounded(column: string, type: string, checks: string): boolean {
  // Puts the column's name into the pattern, with or without quotes. The word boundaries keep a
  // check on title_length from counting for title.
  const says = (pattern: string) =>
    new RegExp(pattern.replaceAll('COLUMN', `"?\\b${column}\\b"?`)).test(checks);
  const isOneOfSome = says(String.raw`COLUMN (= ANY \(|= '|<@ )`);
  if (type === 'jsonb' || type === 'json') return says(String.raw`json_fits\(COLUMN`);
  if (type === 'array') return says(String.raw`list_fits\(COLUMN|cardinality\(COLUMN\) <`);
  // Numbers and times need a limit on both sides unless they come from a fixed set: "size > 0"
  // alone would leave the column unbounded.
  if (type !== 'text') return isOneOfSome || (says('COLUMN >') && says('COLUMN <'));
  // For a column called name, "length(name) <= 80" and "length(btrim(name)) <= 80" both match. A
  // regular expression counts if it is anchored at both ends and has neither * nor +, as
  // '^[0-9]{4}$' does.
  return isOneOfSome || says(String.raw`length\((\w+\()?COLUMN\)+ <|COLUMN ~\*? '\^[^*+']*\$'`);
}

test('no deletion is told live: it would pass no rule', async () => {
  const told = await database.query(
    `select pubdelete, pubtruncate from pg_publication where pubname = 'supabase_realtime'`,
  );
  // Comparing with exactly one row also fails if the publication is missing, where a search for
  // offenders would find nothing and pass.
  expect(told).toEqual([{ pubdelete: false, pubtruncate: false }]);
});

test('what a person adds to any table counts towards their day’s allowance', async () => {
  // Recognises the allowance by the names of two triggers. Renaming one of them makes its tables
  // appear here although they are still counted.
  const free = await names(`
    select relname as name from pg_class c
    where relnamespace = 'public'::regnamespace and relkind = 'r'
      and has_any_column_privilege('authenticated', c.oid, 'insert')
      and not exists (select from pg_trigger where tgrelid = c.oid and tgname in ('count_bytes_added', 'refuse_too_many_a_day'))`);
  // One row for each other person at most.
  expect(free).toEqual(['blocks']);
});
