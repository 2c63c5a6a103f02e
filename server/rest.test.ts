/*
 * Tries the data interface at /rest/v1 on a started backend, mostly through the client library,
 * and with plain requests where malformed input, headers or the bare reply matter. The tests lean
 * on each other: the first two leave three shelves that belong to Anna, and the later ones on
 * policies and on simultaneous requests count them. Their order therefore matters, and those can't
 * run alone.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startBackend } from '../tests/support/backend.ts';
import { signToken } from './access.ts';

const backend = await startBackend();
afterAll(backend.stop);
const { url, keys, anna, ben, visitor, admin, sql } = backend;

// Tables of our own, so that these tests only break with the interface, not with the app's rules.
beforeAll(async () => {
  // Only `shelves` has row-level security, and its `owner` defaults to whoever inserts. `books`
  // refers to `shelves` twice, so an embed has to name the key it follows. The grants leave out
  // `anon`, which is what the visitor's refusal below rests on.
  await backend.database.exec(`
    create table public.shelves (id int primary key, name text unique, owner uuid default auth.uid());
    create table public.books (
      id int primary key, title text not null check (title <> ''), shelf_id int references public.shelves,
      lent_to int references public.shelves, at timestamptz default '2024-05-01 10:00:00.1234+00',
      price numeric default 1.50, tags text[] default '{new}', info jsonb default '{"a": {"b": 1}}'
    );
    alter table public.shelves enable row level security;
    create policy own on public.shelves for all to authenticated using (owner = auth.uid());
    grant select, insert, update, delete on public.shelves, public.books to authenticated, service_role;
    create function public.shout(word text, times int default 1) returns text language sql stable
      as $$ select upper(repeat(word, times)) $$;
    create function public.fail(state text) returns void language plpgsql
      as $$ begin raise exception 'No, %', auth.uid() is not null using errcode = state, hint = 'Ask later'; end $$;
    grant execute on function public.shout, public.fail to authenticated;
  `);
  // The tables were made by plain SQL, past the connection, so a schema that it read earlier would
  // lack them.
  await backend.database.connection.clearSchemaCache();
});

// biome-ignore-start lint/suspicious/noExplicitAny: the app's types don't know these tables
const from = (table: string, client = anna.client) => client.from(table as 'users') as any;
const rpc = (name: string, values: object) => (anna.client.rpc as any)(name, values);
// biome-ignore-end lint/suspicious/noExplicitAny: as above
const raw = (path: string, init: RequestInit = {}, token?: string) =>
  fetch(`${url}/rest/v1/${path}`, {
    ...init,
    headers: {
      apikey: keys.publishable,
      'content-type': 'application/json',
      ...(token && { authorization: `Bearer ${token}` }),
      ...init.headers,
    },
  });

test('writes, embeds by the name of a key, filters, counts and pages', async () => {
  expect(
    (
      await from('shelves').insert([
        { id: 1, name: 'home' },
        { id: 2, name: 'work' },
      ])
    ).error,
  ).toBeNull();
  const books = Array.from({ length: 25 }, (_, i) => ({
    id: i,
    title: `Book ${i}`,
    shelf_id: 1,
    lent_to: 2,
  }));
  expect((await from('books').insert(books)).error).toBeNull();

  // From 10 on there are the books 10 to 24; the `or` keeps 10 to 19 and 24, which makes eleven.
  // Counted down, the range 0 to 1 takes 24 and 19, while the exact count still tells all eleven.
  const { data, count, error } = await from('books')
    .select(
      'id, title, at, price, tags, shelf:shelves!books_shelf_id_fkey(name), lent:shelves!books_lent_to_fkey(name)',
      {
        count: 'exact',
      },
    )
    .gte('id', 10)
    .or('id.lt.20,title.eq."Book 24"')
    .order('id', { ascending: false })
    .range(0, 1);
  expect(error).toBeNull();
  expect(count).toBe(11);
  expect(data).toEqual([
    {
      id: 24,
      title: 'Book 24',
      at: '2024-05-01T10:00:00.1234+00:00',
      price: 1.5,
      tags: ['new'],
      shelf: { name: 'home' },
      lent: { name: 'work' },
    },
    expect.objectContaining({ id: 19 }),
  ]);
  // Upper and lower case are the same to `ilike`, so this finds book 1 and the books 10 to 19:
  // eleven again.
  const head = await from('books').select('id', { count: 'exact', head: true }).ilike('title', 'book 1%');
  expect(head.count).toBe(11);
  // `->>` answers with text, so the number 1 arrives as the string '1'.
  const json = await from('books').select('info->a->>b').eq('id', 1).single();
  expect(json.data).toEqual({ b: '1' });
  const ambiguous = await from('books').select('shelves(name)');
  expect(ambiguous.error.code).toBe('PGRST201');
});

test('an upsert adds, changes or leaves alone', async () => {
  const shelves = (options: object) =>
    from('shelves')
      .upsert(
        [
          { id: 1, name: 'attic' },
          { id: 3, name: 'new' },
        ],
        options,
      )
      .select('id, name');
  // Shelf 1 is there from the test before. When duplicates are ignored it keeps its name and is
  // missing from the answer, so only the new shelf 3 comes back.
  expect((await shelves({ onConflict: 'id', ignoreDuplicates: true })).data).toEqual([
    { id: 3, name: 'new' },
  ]);
  // Now both ids exist, and both rows are changed and returned.
  expect((await shelves({ onConflict: 'id' })).data).toHaveLength(2);
});

test('policies and grants decide, and say so as hosted', async () => {
  // A policy filters without an error: Ben gets an empty list, not a refusal.
  expect((await from('shelves', ben.client).select('id')).data).toEqual([]);
  expect((await from('shelves', admin).select('id')).data).toHaveLength(3);
  // The policy has no `with check`, so Postgres holds new rows to its `using` as well: Ben can't
  // add a shelf in Anna's name.
  const planted = await from('shelves', ben.client).insert({ id: 9, owner: anna.id });
  expect([planted.status, planted.error.code]).toEqual([403, '42501']);
  // The same SQLSTATE becomes 401 here and 403 above, as a visitor could still sign in.
  const refused = await from('shelves', visitor).select('id');
  expect([refused.status, refused.error.code]).toEqual([401, '42501']);
});

test('procedures answer, and their refusals arrive whole', async () => {
  expect((await rpc('shout', { word: 'hey', times: 2 })).data).toBe('HEYHEY');
  const refusals = await Promise.all(
    ['P0001', 'PT403', '23514', '40001'].map((state) => rpc('fail', { state })),
  );
  // The `t` is `auth.uid() is not null` as Postgres prints it, so the function knew who called.
  // PT403 carries its status in its last three digits; 40001 counts as a failure of the server,
  // the other two as the caller's.
  expect(refusals.map(({ status, error }) => [status, error.code, error.message, error.hint])).toEqual([
    [400, 'P0001', 'No, t', 'Ask later'],
    [403, 'PT403', 'No, t', 'Ask later'],
    [400, '23514', 'No, t', 'Ask later'],
    [500, '40001', 'No, t', 'Ask later'],
  ]);
  expect((await rpc('no_such_thing', {})).status).toBe(404);
});

test('bad input gets a clean refusal', async () => {
  const { data } = await anna.client.auth.getSession();
  const token = data.session!.access_token;
  // The changed token and the expired one get different codes: the `x` spoils the signature, while
  // the token with `exp: 1` is signed correctly but ended in 1970. The last case has a good token,
  // so the key alone is what gets refused.
  const cases: [string, RequestInit, string | undefined, number, string][] = [
    ['shelves', { method: 'POST', body: '{"id":' }, token, 400, 'PGRST102'],
    ['users?id=eq.not-an-id', {}, token, 400, '22P02'],
    ['no_such_table', {}, token, 404, 'PGRST205'],
    ['users?select=no_such_column', {}, token, 400, '42703'],
    ['users?select=id', {}, `${token}x`, 401, 'PGRST301'],
    ['users?select=id', {}, 'nonsense', 401, 'PGRST301'],
    ['users?select=id', {}, signToken({ sub: anna.id, exp: 1 }, keys.tokenSecret), 401, 'PGRST303'],
    [
      'users?select=id',
      { headers: { apikey: 'sb_publishable_other' } },
      token,
      401,
      'UNAUTHORIZED_INVALID_API_KEY',
    ],
  ];
  for (const [path, init, bearer, status, code] of cases) {
    const reply = await raw(path, init, bearer);
    const body = await reply.json();
    expect([path, reply.status, body.code]).toEqual([path, status, code]);
    // Whatever the refusal, no stack trace or path of a source file may reach the caller.
    expect(JSON.stringify(body)).not.toMatch(/node_modules|at .*\.ts/);
  }
});

test('a body beyond all reason is refused unread', async () => {
  // Valid JSON of a little over 11 MiB, so its size and not its syntax is what gets refused.
  const reply = await raw('users', { method: 'POST', body: `["${'x'.repeat(11 * 1024 * 1024)}"]` });
  expect([reply.status, await reply.json()]).toMatchObject([413, { code: 'payload_too_large' }]);
});

test('the clock is readable across origins', async () => {
  const reply = await raw('users?select=id&limit=1', { headers: { origin: 'http://elsewhere.example' } });
  // Browsers hide the `Date` header from scripts of another origin unless the reply exposes it by
  // name.
  expect(reply.headers.get('access-control-expose-headers')).toMatch(/\bDate\b/);
  expect(Date.parse(reply.headers.get('date')!)).toBeGreaterThan(0);
});

test('requests at the same time keep their own rights', async () => {
  // Three clients take turns, so the counts must repeat as 3, 0, 3. Rights that leaked from one
  // request into another would show as a wrong count in its place.
  const answers = await Promise.all(
    Array.from({ length: 60 }, (_, i) => {
      const client = [anna.client, ben.client, admin][i % 3]!;
      return from('shelves', client)
        .select('id')
        .then(({ data }: { data: unknown[] }) => data.length);
    }),
  );
  expect(answers).toEqual(Array.from({ length: 60 }, (_, i) => [3, 0, 3][i % 3]));
  // After all of them, no request's role has stayed behind on the session that answers here.
  expect(await sql('select current_user = session_user as same')).toEqual([{ same: true }]);
});
