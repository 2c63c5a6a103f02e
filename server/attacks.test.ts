/*
 * Starts one real backend and sends it malformed, oversized or forged requests, then checks both
 * the refusal and that ordinary requests still work. `anna` and `ben` are signed-in people, while
 * `keys.publishable` alone stands for somebody without an account. The tests share the server, its
 * database and its outbox, so what one leaves behind is there for the next, and spies and fake
 * clocks must be restored. A few tests skip the network and call `guessGuard`, `timeAllowance` or
 * `openData` directly.
 */
import { createHash } from 'node:crypto';
import { mkdtempSync, rmSync, statSync } from 'node:fs';
import { request } from 'node:http';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { inspect } from 'node:util';
import { afterAll, expect, onTestFinished, test, vi } from 'vitest';
import WebSocket from 'ws';
import { searchFilter } from '../lib/backend/searchFilter.ts';
import { startBackend } from '../tests/support/backend.ts';
import { guessGuard } from './accounts/limits.ts';
import { openData } from './data.ts';
import { timeAllowance } from './restLimits.ts';

// What strangers send to bring the server down, or to pass for somebody else.

const { url, keys, anna, ben, outbox, database, stop } = await startBackend();
afterAll(stop);
const { hostname, port } = new URL(url);

const tokenOf = async ({ client }: typeof anna) =>
  (await client.auth.getSession()).data.session!.access_token;
const isAlive = async () => (await fetch(`${url}/auth/v1/health`)).ok;

/** Sends bytes as they are; with `reset` the line then breaks. */
const send = (text: string, reset = false) =>
  new Promise<void>((done) => {
    // A bare socket, because `fetch` would refuse or rewrite request lines as broken as these.
    const socket = connect(Number(port), hostname, () => {
      socket.write(text);
      if (reset) setTimeout(() => socket.resetAndDestroy(), 5);
      else setTimeout(() => socket.destroy(), 100);
    });
    // An error is followed by `close`, so the promise resolves either way. Without the empty
    // listener Node would throw the error and end the test run.
    socket.on('close', () => done()).on('error', () => {});
  });

/**
 * The last entry is itself a line break, so joining leaves the blank line that ends the headers;
 * without it the server would go on waiting for more.
 */
const UPGRADE = [
  'Host: x',
  'Connection: Upgrade',
  'Upgrade: websocket',
  'Sec-WebSocket-Version: 13',
  'Sec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==',
  '\r\n',
].join('\r\n');

test.each([
  ['an address that is none', 'GET // HTTP/1.1', false],
  ['half an address', 'GET http://[ HTTP/1.1', false],
  ['a line that breaks while it is refused', 'GET /realtime/v1/websocket HTTP/1.1', true],
])('%s ends nothing but itself', async (_, line, reset) => {
  for (let i = 0; i < 5; i++) await send(`${line}\r\n${UPGRADE}`, reset);
  expect(await isAlive()).toBe(true);
});

/** A live connection, with what it hears. */
async function live() {
  const socket = new WebSocket(
    `ws://${hostname}:${port}/realtime/v1/websocket?apikey=${keys.publishable}&vsn=2.0.0`,
  );
  const replies = new Map<string, { status: string; response: { reason?: string } }>();
  let heard = 0;
  socket.on('message', (data, isBinary) => {
    // Bytes are counted before binary frames are skipped, so `heard` covers everything the
    // connection received.
    heard += (data as Buffer).length;
    if (isBinary) return;
    // Messages are arrays of join reference, reference, topic, event and payload. Only the
    // reference, event and payload are needed to match an answer to its question.
    const [, ref, , event, payload] = JSON.parse(data.toString());
    if (event === 'phx_reply') replies.set(ref, payload);
  });
  await new Promise((open, failed) => socket.on('open', open).on('error', failed));
  let last = 0;
  return {
    heard: () => heard,
    close: () => socket.close(),
    async say(topic: string, event: string, payload: object) {
      const ref = String(++last);
      socket.send(JSON.stringify([ref, ref, `realtime:${topic}`, event, payload]));
      // Waits for the reply with this very reference; whatever else arrives meanwhile only adds to
      // `heard`.
      await expect.poll(() => replies.get(ref)).toBeDefined();
      return replies.get(ref)!;
    },
  };
}

test('the address of a file is no sign-in', async () => {
  const headers = { apikey: keys.publishable, 'content-type': 'application/json' };
  // Anybody gets one, also without an account.
  const ticket = await fetch(`${url}/storage/v1/object/upload/sign/chat-media/x/y.png`, {
    method: 'POST',
    headers,
  });
  // The server issued this token itself, for an upload. The test shows that it is refused for
  // another purpose, both when joining over the socket and as a bearer token over HTTP.
  const { token } = await ticket.json();
  const spy = await live();
  const config = { private: true };
  const joined = await spy.say(`calls:user:${ben.id}`, 'phx_join', { config, access_token: token });
  expect(joined.status).toBe('error');
  spy.close();
  const ring = { topic: `calls:user:${ben.id}`, event: 'ring', payload: {}, private: true };
  const rung = await fetch(`${url}/realtime/v1/api/broadcast`, {
    method: 'POST',
    headers: { ...headers, authorization: `Bearer ${token}` },
    body: JSON.stringify({ messages: [ring] }),
  });
  expect(rung.status).toBe(401);
});

test('nobody floods the people who are online', async () => {
  const [loud, quiet] = [await live(), await live()];
  const config = { private: true, presence: { enabled: true } };
  for (const [who, by] of [
    [loud, anna],
    [quiet, ben],
  ] as const)
    await who.say('tolvek:presence', 'phx_join', { config, access_token: await tokenOf(by) });
  // Taken after both have joined, so that the answers to joining don't count.
  const before = quiet.heard();
  for (const length of [10_000, 1_000_000]) {
    const payload = { user_id: anna.id, more: 'x'.repeat(length) };
    expect((await loud.say('tolvek:presence', 'presence', { event: 'track', payload })).status).toBe('error');
  }
  const shout = { event: 'x', payload: 'x'.repeat(1_000_000) };
  const ring = { topic: 'tolvek:presence', private: true, ...shout };
  // The reply isn't checked, as what matters is how much of the broadcast reaches `quiet`.
  await fetch(`${url}/realtime/v1/api/broadcast`, {
    method: 'POST',
    headers: { apikey: keys.publishable, authorization: `Bearer ${await tokenOf(anna)}` },
    body: JSON.stringify({ messages: [ring] }),
  });
  // A small update on the same connection is still accepted, so the refusals above haven't cut
  // `loud` off. It also gives `quiet` something to hear.
  expect((await loud.say('tolvek:presence', 'presence', { event: 'track', payload: {} })).status).toBe('ok');
  // Waiting for that update first keeps the next check from passing merely because nothing has
  // arrived yet. The bound of 2000 bytes lies well below the smallest refused payload of 10,000,
  // so none of the large ones can have come through.
  await expect.poll(() => quiet.heard()).toBeGreaterThan(before);
  expect(quiet.heard() - before).toBeLessThan(2000);

  const everything = Array.from({ length: 1000 }, () => ({ event: '*', schema: 'public', table: '*' }));
  const greedy = await loud.say('all', 'phx_join', { config: { postgres_changes: everything } });
  expect(greedy.response.reason).toMatch(/TooManyChanges/);
  loud.close();
  quiet.close();
});

test('a file without a length is refused as soon as it is too large', async () => {
  const MB = 1_048_576;
  let sent = 0;
  const status = await new Promise<number>((resolve) => {
    const upload = request(
      `${url}/storage/v1/object/chat-media/x/y.png`,
      { method: 'POST', headers: { 'content-type': 'image/png', 'transfer-encoding': 'chunked' } },
      (reply) => resolve(reply.resume().statusCode!),
    );
    // The server may close the connection while pieces are still being written; that error mustn't
    // fail the test, as the reply decides.
    upload.on('error', () => {});
    const piece = Buffer.alloc(4 * MB);
    // Each piece is written from the callback of the one before, so `sent` stays close to what the
    // connection has taken instead of racing ahead into memory.
    const next = () => {
      sent += 4;
      if (sent <= 200) upload.write(piece, next);
      else upload.end();
    };
    next();
  });
  expect(status).toBe(400);
  // `sent` counts megabytes. Had all 50 pieces of 4 MB been written, the next call would have
  // raised it to 204, so a smaller number means that the answer came midway.
  expect(sent).toBeLessThan(200);
});

/**
 * One call leads from a user through `user_follows` to another user. Applied to its own result, it
 * nests a second such round within the first.
 */
const follows = (inner: string) =>
  `f:user_follows!user_follows_follower_id_fkey(u:users!user_follows_followee_id_fkey(${inner}))`;

// Each row holds a name, a path and perhaps a body, which makes the request a POST. Arrays inside
// the templates turn into text joined by commas, which is how the query syntax separates
// conditions and embeds.
test.each<[string, string, object?]>([
  ['embeds in embeds', `users?select=${follows(follows('id'))}`],
  ['a pattern', 'users?select=id&display_name=match.(.%2B)(.%2B)(.%2B)\\3\\2\\1'],
  ['a pattern among other conditions', 'users?select=id&or=(id.is.null,and(id.not.is.null,bio.imatch.a))'],
  ['a cast', 'users?select=bio::jsonb'],
  ['a cast in an embed', `users?select=${follows('bio::int')}`],
  ['a cast of what a procedure answers', 'rpc/aal?select=aal::int'],
  ['a long search', `messages?content=ilike.*${'a'.repeat(300)}b*`],
  ['a search that starts over at each letter', `messages?content=ilike.*${'a'.repeat(100)}b*`],
  ['the same, denied', `messages?content=not.ilike.*${'a'.repeat(100)}b*`],
  ['the same, as a mention', `messages?content=ilike.*@${'_'.repeat(50)}b*`],
  ['many searches', `messages?or=(${Array(9).fill('content.ilike.*ab*')})`],
  ['a list of searches', 'messages?content=ilike(any).{a,b}'],
  ['a condition of endless JSON', `messages?client_metadata=eq.${'['.repeat(9000)}`],
  [
    'many embeds',
    `users?select=${Array.from({ length: 30 }, (_, i) => `e${i}:blocks!blocks_blocker_id_fkey(*)`)}`,
  ],
  ['many rows', 'search_history', Array(501).fill({ query: 'a' })],
  ['many ids', 'rpc/profile_details', { p_ids: Array(2001).fill(ben.id) }],
  ['many ids as one text', 'rpc/profile_details', { p_ids: `{${Array(2001).fill(ben.id)}}` }],
  ['endless JSON', 'messages', { client_metadata: JSON.parse(`${'['.repeat(3500)}${']'.repeat(3500)}`) }],
  ['endless JSON as a text', 'messages', { client_metadata: '["]",'.repeat(20_000) }],
])('%s can’t keep the database busy for minutes', async (_, path, body) => {
  const reply = await fetch(`${url}/rest/v1/${path}`, {
    ...(body && { method: 'POST', body: JSON.stringify(body) }),
    headers: {
      apikey: keys.publishable,
      'content-type': 'application/json',
      authorization: `Bearer ${await tokenOf(anna)}`,
    },
  });
  // The message is compared along with the status, so a row that is refused for some other reason,
  // such as a syntax error, fails the test.
  expect([reply.status, (await reply.json()).message]).toEqual([
    400,
    'This request asks for too much at once.',
  ]);
});

test.each([
  ['product_listings', ['title', 'description']],
  ['courses', ['title', 'category']],
  ['newsletters', ['title', 'description']],
] as const)('the longest search of the app in %s is answered', async (table, columns) => {
  // The counterpart to the refusals above: a search of 150 characters across two columns, built by
  // the app's own `searchFilter`, has to stay within the limits.
  const filter = searchFilter('a_ '.repeat(50), [...columns])!;
  expect((await anna.client.from(table).select('id').or(filter)).error).toBeNull();
});

test('who keeps everybody waiting is made to wait, and nobody else', async () => {
  // Only Date is faked, so promises and real timers keep running.
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const allow = timeAllowance();
  // The task moves the clock forward while it runs, so it seems to have taken `ms` without any
  // real waiting.
  const takes = (who: string, ms: number) => allow(who, async () => void vi.setSystemTime(Date.now() + ms));
  // `busy` uses 100 × 300 ms = 30 s and stays welcome, while `slow` is refused after 3 × 6 s = 18
  // s. The sum of the time taken therefore isn't what decides.
  for (let i = 0; i < 100; i++) await takes('busy', 300);
  for (let i = 0; i < 3; i++) await takes('slow', 6000);
  await expect(takes('slow', 1)).rejects.toThrow('Too many slow requests');
  // This passes although `slow` is being refused, which shows that callers are counted apart. It
  // also moves the clock on by a minute, after which `slow` is let in again.
  await takes('busy', 60_000);
  await takes('slow', 1);
});

test.each([
  [
    'storage/v1/object/sign/chat-media',
    (count: number) => ({ paths: Array(count).fill('a/b'), expiresIn: 9 }),
  ],
  [
    'realtime/v1/api/broadcast',
    (count: number) => ({ messages: Array(count).fill({ topic: 'a', event: 'b' }) }),
  ],
])('%s takes a short list, from somebody who is signed in', async (path, list) => {
  const isTaken = async (count: number, token: string) => {
    const headers = { apikey: keys.publishable, authorization: `Bearer ${token}` };
    return (await fetch(`${url}/${path}`, { method: 'POST', headers, body: JSON.stringify(list(count)) })).ok;
  };
  const token = await tokenOf(anna);
  // The publishable key as bearer is nobody's sign-in, so even one entry is refused. With Anna's
  // token 101 entries are too many and 100 are taken, which pins the limit from both sides.
  expect([await isTaken(1, keys.publishable), await isTaken(101, token), await isTaken(100, token)]).toEqual([
    false,
    false,
    true,
  ]);
});

// Elsewhere a machine has one address of its own only.
test.runIf(process.platform === 'linux')('guessing a password locks nobody else out', async () => {
  // `localAddress` sets the address a request comes from, so one machine can play two callers.
  const signIn = (password: string, localAddress: string) =>
    new Promise<number>((resolve, reject) => {
      const ask = request(
        `${url}/auth/v1/token?grant_type=password`,
        { method: 'POST', localAddress, headers: { apikey: keys.publishable } },
        (reply) => resolve(reply.resume().statusCode!),
      );
      ask.on('error', reject).end(JSON.stringify({ email: 'anna@example.com', password }));
    });
  const guesses = Array.from({ length: 11 }, (_, i) => signIn(`guess ${i}`, '127.0.0.2'));
  // The guesses run at the same time, so which of the 11 gets the 429 is open; sorting makes the
  // comparison independent of that.
  expect((await Promise.all(guesses)).sort()).toEqual([...Array(10).fill(400), 429]);
  expect(await signIn('test-password', '127.0.0.1')).toBe(200);
});

test('the link of a reset can’t be worked out from its address', async () => {
  const post = (path: string, body: object) =>
    fetch(`${url}/auth/v1/${path}`, {
      method: 'POST',
      headers: { apikey: keys.publishable },
      body: JSON.stringify(body),
    });
  const email = 'ben@example.com';
  await post('recover', { email });
  const letter = outbox.sent.at(-1)!.text;
  const code = letter.match(/\b\d{6}\b/)![0];
  // As the hosted service makes them. Trying all codes would take minutes.
  const token_hash = createHash('sha224')
    .update(email + code)
    .digest('hex');
  // A token worked out from the address and the mailed code alone is refused. The real one is
  // accepted right afterwards, so the refusal can't have been due to an expired or used code.
  expect((await post('verify', { type: 'recovery', token_hash })).status).toBe(403);
  const real = new URL(letter.match(/http\S+/)![0]).searchParams.get('token');
  expect((await post('verify', { type: 'recovery', token_hash: real })).status).toBe(200);
});

test('what people sent stays out of the log', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  // Only the next query fails, which is the search for the user in `/recover`. The error carries
  // its parameters, as a database driver's may.
  const broken = vi
    .spyOn(database, 'query')
    .mockRejectedValueOnce(Object.assign(new Error('Disk full'), { params: ['my-password'] }));
  const headers = { apikey: keys.publishable };
  const body = JSON.stringify({ email: 'ben@example.com' });
  const reply = await fetch(`${url}/auth/v1/recover`, { method: 'POST', headers, body });
  broken.mockRestore();
  expect([reply.status, await reply.text()]).toEqual([500, expect.not.stringContaining('Disk')]);
  // `inspect` also prints extra properties of an error such as `params`, which turning it into a
  // string would hide.
  const lines = log.mock.calls.map((call) => inspect(call)).join();
  log.mockRestore();
  expect(lines).toContain('Disk full');
  expect(lines).not.toContain('my-password');
});

test('other people’s tries don’t make up for one’s own', async () => {
  const guard = guessGuard();
  // Turns the rejection into text: an ordinary wrong try gives "Error: wrong", which doesn't match
  // the `limit` expected at the end.
  const wrong = (address: string) => guard(address, () => Promise.reject(new Error('wrong'))).catch(String);
  for (let i = 0; i < 10; i++) await wrong('target');
  // Neither 10,001 wrong tries at other addresses nor the successful one below may make the guard
  // forget the ten at `target`.
  for (let i = 0; i < 10_001; i++) await wrong(`other ${i}`);
  await guard('me', async () => {});
  expect(await wrong('target')).toMatch(/limit/);
});

test('other accounts of the machine don’t read what the server keeps', () => {
  const place = mkdtempSync(join(tmpdir(), 'vantiro-data-'));
  const folder = join(place, 'data');
  openData(folder, '1.0.0').release();
  // The mask keeps the permissions of the group and of others: 0o700 gives 0, whereas 0o750 would
  // leave 0o050.
  expect(statSync(folder).mode & 0o077).toBe(0);
  rmSync(place, { recursive: true });
});

test.each([5, true, { length: 3 }])(
  '%j where a list belongs is refused, and the database goes on',
  async (value) => {
    const { id } = (await anna.client.from('shopping_lists').insert({ title: 'Fruit' }).select('id').single())
      .data!;
    const answers = [
      await anna.client
        .from('shopping_lists')
        .update({ shared_with: value as never })
        .eq('id', id),
      await anna.client.rpc('reorder_tracks', { p_track_ids: value as never }),
    ];
    // `as never` gets the values past the type checker, so it is the server that has to refuse
    // them.
    expect(answers.map(({ status }) => status >= 400)).toEqual([true, true]);
    // An empty list without an error shows two things: the database still answers, and Anna's list
    // stays hidden from Ben.
    expect((await ben.client.from('shopping_lists').select()).data).toEqual([]);
  },
);

test('many wide rows are refused, and the database goes on', async () => {
  // Picks columns that can be written and whose types all accept the text "1", so a value of the
  // wrong type can't be the reason for the refusal.
  const columns = await database.query<{ name: string }>(
    `select column_name as name from information_schema.columns
     where table_schema = 'public' and table_name = 'users' and is_generated = 'NEVER'
       and data_type in ('text', 'integer', 'boolean')
     order by length(column_name) limit 66`,
  );
  const row = Object.fromEntries(columns.map(({ name }) => [name, '1']));
  // 500 rows are one fewer than the 501 refused in the list above. With up to 66 columns each they
  // come to as many as 33,000 values, so here it is the width that counts.
  expect((await anna.client.from('users').insert(Array(500).fill(row))).error).not.toBeNull();
  expect((await ben.client.from('shopping_lists').select()).data).toEqual([]);
});
