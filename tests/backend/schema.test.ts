import { afterAll, expect, test } from 'vitest';
import { openDatabase } from '../../server/database.ts';

// What must hold for every table and function, whoever adds the next one.

const database = await openDatabase();
afterAll(() => database.close());

const names = async (text: string) => (await database.query<{ name: string }>(text)).map((row) => row.name);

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
  const loose = await names(`
    select p.proname as name from pg_proc p
    where pronamespace = 'public'::regnamespace
      and not exists (select from unnest(proconfig) setting where setting like 'search_path=%')`);
  expect(loose).toEqual([]);
});

test('visitors who are not signed in get three functions and no table', async () => {
  const functions = await names(`
    select proname as name from pg_proc
    where pronamespace = 'public'::regnamespace and has_function_privilege('anon', oid, 'execute')
    order by proname`);
  expect(functions).toEqual(['check_request', 'purge_expired_messages', 'record_age_rejection']);

  const tables = await names(`
    select c.relname as name from pg_class c
    where c.relnamespace = 'public'::regnamespace and c.relkind in ('r', 'v', 'm', 'p')
      and has_any_column_privilege('anon', c.oid, 'select, insert, update, references')`);
  expect(tables).toEqual([]);
});

test('a table that may be written has a rule for whose rows', async () => {
  const ruleless = await names(`
    select c.relname as name from pg_class c
    where c.relnamespace = 'public'::regnamespace and c.relkind = 'r'
      and has_any_column_privilege('authenticated', c.oid, 'select, insert, update')
      and not exists (select from pg_policy where polrelid = c.oid and polpermissive)`);
  expect(ruleless).toEqual([]);
});

test('an account can be deleted: whatever points at a person says what happens then', async () => {
  const stuck = await names(`
    select conrelid::regclass || '.' || conname as name from pg_constraint
    where contype = 'f' and confrelid = 'public.users'::regclass and confdeltype not in ('c', 'n')`);
  expect(stuck).toEqual([]);
});

test('views that read past the rules of their tables name the person they are for', async () => {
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
