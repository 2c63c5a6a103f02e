/*
 * Attaches realtime to a bare HTTP server of its own, so that tests can stop and start it, and
 * speaks to it mostly over raw WebSockets with hand-written frames. The tests cover broken and
 * oversized input, repeated joins, restarts, silence, and tables whose capture comes and goes.
 * They share `realtime` and the listening server: a test that stops the former attaches a new one
 * in its place, which works because `stop` leaves the HTTP server listening.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { createClient } from '@supabase/supabase-js';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import WebSocket from 'ws';
import { startBackend } from '../../tests/support/backend.ts';
import { attachRealtime, type Realtime } from './index.ts';

const backend = await startBackend();
const httpServer = createServer();
let realtime: Realtime;
let address = '';

const attach = () =>
  attachRealtime({
    httpServer,
    database: backend.database,
    // Whatever token comes counts as the service role, so a made-up key like `sb_secret_x` will
    // do.
    verifyToken: () => ({ role: 'service_role' }),
  });

beforeAll(async () => {
  await backend.database.exec(`
    create table public.rt_pings (id int primary key, body text);
    alter publication supabase_realtime add table public.rt_pings;
  `);
  realtime = await attach();
  // Port 0 lets the system pick a free one, which is known only once the server listens.
  await new Promise<void>((resolve) => httpServer.listen(0, '127.0.0.1', resolve));
  address = `127.0.0.1:${(httpServer.address() as AddressInfo).port}`;
});
// Runs after a failed test too, so faked timers don't leak into the next one.
afterEach(() => vi.useRealTimers());
afterAll(async () => {
  await realtime.stop();
  httpServer.close();
  await backend.stop();
});

// biome-ignore lint/suspicious/noExplicitAny: the payload of each event looks different
type Frame = [joinRef: string | null, ref: string, topic: string, event: string, payload: any];

/** A bare socket, to send what supabase-js never would. */
async function connect(query = 'apikey=sb_secret_x&vsn=2.0.0') {
  const socket = new WebSocket(`ws://${address}/realtime/v1/websocket?${query}`);
  const heard: Frame[] = [];
  socket.on('message', (data) => heard.push(JSON.parse(data.toString())));
  const closed = new Promise<number>((resolve) => socket.on('close', resolve));
  // A refused upgrade shows up as an `error` event, which makes `connect` reject.
  await new Promise((resolve, reject) => socket.on('open', resolve).on('error', reject));
  return { socket, heard, closed, say: (...frame: unknown[]) => socket.send(JSON.stringify(frame)) };
}

test('broken frames and unknown events harm nobody', async () => {
  const { socket, heard, say } = await connect();
  for (const broken of [
    '',
    '{',
    'null',
    '[]',
    '[1,2,3]',
    '{"topic":7}',
    '[null,null,"realtime:a","phx_join"]',
  ])
    socket.send(broken);
  // The first two fail the test for kind and length. The third announces 200 bytes for its first
  // part and has none. The last reads the topic `A`, then announces three bytes of meta with only
  // two left.
  for (const broken of [[], [9], [3, 200, 200, 200, 200, 200, 1], [3, 0, 0, 1, 0, 3, 1, 65, 123, 34]])
    socket.send(Buffer.from(broken));
  say('1', '1', 'realtime:room', 'phx_join', { config: { postgres_changes: [{}, null], presence: 7 } });
  say('1', '2', 'realtime:room', 'dance', {});
  say('1', '3', 'realtime:room', 'presence', null);
  say('1', '4', 'realtime:elsewhere', 'broadcast', {});
  say('1', '5', 'phoenix', 'phx_join', {});
  say(null, '6', 'phoenix', 'heartbeat', {});
  await vi.waitFor(() => {
    // The reply to the join, ref 1, isn't judged here. Frames without a ref drop out as well,
    // since `Number(null)` is 0.
    const replies = heard
      .filter(([, ref]) => Number(ref) > 1)
      .map(([, ref, , , reply]) => ref + reply.status);
    expect(replies.sort()).toEqual(['2error', '3error', '4error', '5error', '6ok']);
  });
  socket.close();
});

test('a frame beyond the limit ends the connection, a missing key refuses it', async () => {
  const { socket, closed } = await connect();
  // 4 MiB against a limit of 3 MiB; 1009 is the WebSocket code for a message too big.
  socket.send('x'.repeat(4 * 1024 * 1024));
  expect(await closed).toBe(1009);
  await expect(connect('vsn=2.0.0')).rejects.toThrow('401');
});

test('joining a topic again replaces the first join', async () => {
  const { socket, heard, say } = await connect();
  const pings = { config: { postgres_changes: [{ event: '*', schema: 'public', table: 'rt_pings' }] } };
  say('1', '1', 'realtime:twice', 'phx_join', pings);
  say('2', '2', 'realtime:twice', 'phx_join', pings);
  await vi.waitFor(() => expect(heard.some(([, ref]) => ref === '2')).toBe(true));
  await backend.sql(`insert into public.rt_pings values (1, 'x')`);
  await vi.waitFor(() => expect(heard.some((frame) => frame[3] === 'postgres_changes')).toBe(true));
  // The close names join `1`, so a client can tell that its second join still stands.
  expect(heard.filter((frame) => frame[3] === 'phx_close')).toEqual([
    ['1', '1', 'realtime:twice', 'phx_close', {}],
  ]);
  // One row told once shows that the first join's subscription is gone.
  expect(heard.filter((frame) => frame[3] === 'postgres_changes')).toHaveLength(1);
  socket.close();
});

test('clients come back by themselves when the server restarts, also with the older protocol', async () => {
  for (const vsn of ['1.0.0', '2.0.0']) {
    const client = createClient(`http://${address}`, 'sb_secret_x', { realtime: { vsn } });
    const heard: object[] = [];
    const statuses: string[] = [];
    const channel = client
      .channel('pings', { config: { broadcast: { self: true } } })
      .on('postgres_changes', { event: 'INSERT', schema: 'public', table: 'rt_pings' }, (change) =>
        heard.push(change.new),
      )
      .on('broadcast', { event: 'b' }, ({ payload }) => heard.push(payload))
      .subscribe((status) => statuses.push(status));
    await vi.waitFor(() => expect(statuses).toEqual(['SUBSCRIBED']));
    await realtime.stop();
    realtime = await attach();
    // Nobody tells the client to reconnect: `stop` closes its socket, the channel reports an
    // error, and supabase-js joins again after a delay of its own, hence the longer timeout.
    await vi.waitFor(() => expect(statuses).toEqual(['SUBSCRIBED', 'CHANNEL_ERROR', 'SUBSCRIBED']), {
      timeout: 5000,
    });
    // The second pass inserts id 2 again, so the row of the first must go. The channel listens for
    // inserts only and doesn't hear this.
    await backend.sql('delete from public.rt_pings');
    await backend.sql(`insert into public.rt_pings values (2, 'back')`);
    await vi.waitFor(() => expect(heard).toEqual([{ id: 2, body: 'back' }]));
    await channel.send({ type: 'broadcast', event: 'b', payload: { n: 1 } });
    await vi.waitFor(() => expect(heard[1]).toEqual({ n: 1 }));
    await client.removeChannel(channel);
  }
});

test('a client that went silent is let go, and its presence with it', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] });
  // Attached anew so that the sweep's interval is created on the faked clock.
  await realtime.stop();
  realtime = await attach();
  const [silent, awake] = [await connect(), await connect()];
  silent.say('1', '1', 'realtime:here', 'phx_join', { config: { presence: { key: 'ghost' } } });
  silent.say('1', '2', 'realtime:here', 'presence', { type: 'presence', event: 'track', payload: {} });
  awake.say('1', '1', 'realtime:here', 'phx_join', { config: { presence: { enabled: true } } });
  await vi.waitFor(() => expect(JSON.stringify(awake.heard)).toContain('ghost'));
  // After 50 seconds both are within the 60 allowed. The heartbeat starts the count again for
  // `awake`; 30 seconds later `silent` stands at 80 and has been swept, `awake` at about 30.
  vi.advanceTimersByTime(50_000);
  awake.say(null, '2', 'phoenix', 'heartbeat', {});
  await vi.waitFor(() => expect(awake.heard.some(([, ref]) => ref === '2')).toBe(true));
  vi.advanceTimersByTime(30_000);
  // 1006 means that no close frame came: `terminate` cuts the connection.
  expect(await silent.closed).toBe(1006);
  await vi.waitFor(() => expect(Object.keys(awake.heard.at(-1)![4].leaves)).toEqual(['ghost']));
  expect(awake.socket.readyState).toBe(WebSocket.OPEN);
  awake.socket.close();
});

test('a table is captured while somebody follows it, and again for the next one', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // Capture shows as a trigger on the table, so counting it tells whether the table is being
  // followed.
  const captured = () =>
    backend.sql(
      `select from pg_trigger where tgname = '0_realtime' and tgrelid = 'public.rt_pings'::regclass`,
    );
  const { socket, heard, say } = await connect();
  const pings = { config: { postgres_changes: [{ event: '*', schema: 'public', table: 'rt_pings' }] } };
  const join = async (ref: string) => {
    say(ref, ref, 'realtime:some', 'phx_join', pings);
    await vi.waitFor(() => expect(heard.some((frame) => frame[1] === ref)).toBe(true));
  };
  await join('1');
  expect(await captured()).toHaveLength(1);
  say('1', '2', 'realtime:some', 'phx_leave', {});
  await vi.waitFor(() => expect(heard.some((frame) => frame[1] === '2')).toBe(true));
  // The trigger outlives the last follower for a while; a minute on the faked `setTimeout` is
  // enough to see it go.
  vi.advanceTimersByTime(60_000);
  await vi.waitFor(async () => expect(await captured()).toHaveLength(0));
  // Joining again must bring the trigger back, or the insert below would go unheard.
  await join('3');
  await backend.sql(`insert into public.rt_pings values (9, 'again')`);
  await vi.waitFor(() => expect(heard.at(-1)?.[4].data?.record).toEqual({ id: 9, body: 'again' }));
  socket.close();
});
