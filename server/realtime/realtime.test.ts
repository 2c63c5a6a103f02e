/*
 * Runs live events end to end: supabase-js clients talk to a started backend, and the tests
 * compare what each of them hears. Two members of a room, a stranger and a visitor follow tables
 * whose policies decide who may read, while rows are mostly written over SQL. Data and clients are
 * shared between the tests, so one that takes away a membership or swaps a token puts it back at
 * its end. That something is not heard is shown by waiting for a later message, or for a short
 * pause, before counting.
 */
import type {
  RealtimeChannel,
  RealtimePostgresChangesPayload,
  RealtimeSystemPayload,
  SupabaseClient,
} from '@supabase/supabase-js';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { startBackend } from '../../tests/support/backend.ts';

const backend = await startBackend();
const { anna, ben, stranger, visitor, sql } = backend;
const live = (person: { client: unknown }) => person.client as SupabaseClient;
const [annaLive, benLive, strangerLive] = [live(anna), live(ben), live(stranger)];

/** Anna owns a room, Ben is in it, the stranger isn't. Notes hold a column that only the database reads. */
beforeAll(async () => {
  // The column grant leaves out `secret`, so it must not reach a client. `rt_logs` keeps whole old
  // rows on deletion, `rt_notes` only the key. `rt_my_rooms` is security definer because members
  // have no grant on `rt_rooms` itself. On `realtime.messages`, select stands for hearing and
  // insert for sending: both members of room 1 may hear and be present, but only Anna may
  // broadcast.
  await backend.database.exec(`
    create table public.rt_rooms (id int, user_id uuid, primary key (id, user_id));
    create table public.rt_notes (
      id int generated always as identity primary key,
      room int not null,
      body text,
      secret text default 'hush',
      tags text[],
      at timestamptz default '2024-05-01 10:00:00.123456+00'
    );
    create table public.rt_logs (id int primary key, room int);
    alter table public.rt_logs replica identity full;
    create function public.rt_my_rooms() returns setof int language plpgsql stable security definer
      set search_path = '' as $$ begin
        return query select id from public.rt_rooms where user_id = auth.uid();
      end $$;
    grant execute on function public.rt_my_rooms to authenticated;
    alter table public.rt_rooms enable row level security;
    alter table public.rt_notes enable row level security;
    alter table public.rt_logs enable row level security;
    revoke all on public.rt_rooms, public.rt_notes, public.rt_logs from anon, authenticated;
    grant select (id, room, body, tags, at) on public.rt_notes to authenticated;
    grant select on public.rt_logs to authenticated;
    create policy members on public.rt_notes for select to authenticated
      using (room in (select public.rt_my_rooms()));
    create policy members on public.rt_logs for select to authenticated
      using (room in (select public.rt_my_rooms()));
    create policy hear on realtime.messages for select to authenticated
      using (realtime.topic() = 'rt:room:1' and 1 in (select public.rt_my_rooms()));
    create policy send on realtime.messages for insert to authenticated
      with check (realtime.topic() = 'rt:room:1' and 1 in (select public.rt_my_rooms())
        and (extension = 'presence' or auth.uid() = '${anna.id}'));
    alter publication supabase_realtime set (publish = 'insert, update, delete');
    alter publication supabase_realtime add table public.rt_notes, public.rt_logs;
  `);
  // Room 2 holds Anna alone, which tells the two members apart.
  await sql('insert into public.rt_rooms values (1, $1), (1, $2), (2, $1)', [anna.id, ben.id]);
});
// A channel left joined would go on hearing the rows of the next test.
afterEach(async () => {
  await Promise.all([annaLive, benLive, strangerLive, visitor].map((client) => client.removeAllChannels()));
});
afterAll(backend.stop);

/**
 * Settles at the first status that decides: `SUBSCRIBED` resolves, an error or a timeout rejects.
 * `CLOSED` is passed over, as it also comes when a channel is removed on purpose.
 */
const joined = (channel: RealtimeChannel) =>
  new Promise<RealtimeChannel>((resolve, reject) => {
    channel.subscribe((status, error) => {
      if (status === 'SUBSCRIBED') resolve(channel);
      else if (status !== 'CLOSED') reject(error ?? new Error(status));
    });
  });

type Row = Record<string, unknown>;
/** A change, with both sides readable whatever its kind. */
type Change = RealtimePostgresChangesPayload<Row> & { new: Row; old: Row };

/** Follows row changes and collects what arrives. */
async function follow(client: SupabaseClient, filter: Record<string, string> = {}) {
  // Returned while still empty and filled as changes arrive, so callers have to wait on its
  // length.
  const heard: Change[] = [];
  // A random topic keeps several followers on one client apart.
  const channel = client.channel(`changes:${Math.random()}`);
  channel.on<Row>(
    'postgres_changes',
    { event: '*', schema: 'public', table: 'rt_notes', ...filter },
    (change) => heard.push(change as Change),
  );
  // Rows written before the join is through might go unheard, so callers get the array only
  // afterwards.
  await joined(channel);
  return heard;
}

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
const addNote = (room: number, body: string) =>
  sql<{ id: number }>('insert into public.rt_notes (room, body) values ($1, $2) returning id', [room, body]);

test('a new row reaches members only, with the columns they may read', async () => {
  // The four subscriptions are the same, so what they hear can differ by rights alone.
  const [owner, member, outsider, guest] = await Promise.all(
    [annaLive, benLive, strangerLive, visitor as SupabaseClient].map((client) => follow(client)),
  );
  await sql(`insert into public.rt_notes (room, body, tags) values (1, 'hello', '{a,"b c"}')`);
  await vi.waitFor(() => expect(member).toHaveLength(1));
  expect(member![0]).toMatchObject({
    schema: 'public',
    table: 'rt_notes',
    eventType: 'INSERT',
    old: {},
    errors: null,
    new: { room: 1, body: 'hello', tags: ['a', 'b c'], at: '2024-05-01T10:00:00.123456+00:00' },
  });
  expect(member![0]!.new).not.toHaveProperty('secret');
  expect(Date.now() - Date.parse(member![0]!.commit_timestamp)).toBeLessThan(60_000);
  await addNote(2, 'only for Anna');
  await vi.waitFor(() => expect(owner!.map((change) => change.new.body)).toEqual(['hello', 'only for Anna']));
  // Anna has the second note by now; the pause leaves time for a copy that would wrongly reach the
  // others.
  await pause(50);
  expect([member!.length, outsider!.length, guest!.length]).toEqual([1, 0, 0]);
});

test('updates follow the rights of the moment; a deletion tells the key and nothing else', async () => {
  const [note] = await addNote(1, 'first');
  const member = await follow(benLive);
  await sql(`update public.rt_notes set body = 'second' where id = $1`, [note!.id]);
  await vi.waitFor(() => expect(member).toHaveLength(1));
  expect(member[0]).toMatchObject({ eventType: 'UPDATE', new: { body: 'second' }, old: { id: note!.id } });

  // Ben loses the room while his channel stays joined. The update to `third` must not reach him,
  // so the second change he hears is the deletion.
  await sql('delete from public.rt_rooms where id = 1 and user_id = $1', [ben.id]);
  await sql(`update public.rt_notes set body = 'third' where id = $1`, [note!.id]);
  await sql('delete from public.rt_notes where id = $1', [note!.id]);
  await vi.waitFor(() => expect(member).toHaveLength(2));
  expect(member[1]).toMatchObject({ eventType: 'DELETE', new: {}, old: { id: note!.id } });
  expect(Object.keys(member[1]!.old)).toEqual(['id']);
  // Later tests count on Ben being a member again.
  await sql('insert into public.rt_rooms values (1, $1)', [ben.id]);
});

test('events and filters choose what arrives, in the order of the commits', async () => {
  const [inserts, room2, several, everywhere] = await Promise.all([
    follow(annaLive, { event: 'INSERT' }),
    follow(annaLive, { filter: 'room=eq.2' }),
    follow(annaLive, { filter: 'room=in.(1,2),body=neq.b' }),
    follow(annaLive, { table: '*' }),
  ]);
  // The four writes share one transaction, so they become visible together and still have to
  // arrive in the order they were made.
  await backend.database.transaction(async ({ query }) => {
    for (const [room, body] of [
      [1, 'a'],
      [2, 'b'],
      [1, 'c'],
    ])
      await query('insert into public.rt_notes (room, body) values ($1, $2)', [room, body]);
    await query(`update public.rt_notes set body = 'd' where body = 'c'`);
  });
  await sql('insert into public.rt_logs values (1, 1)');
  await vi.waitFor(() => expect(everywhere).toHaveLength(5));
  const bodies = (changes: Change[]) => changes.map((change) => change.new.body).join('');
  // The writes are inserts a, b and c, then c turning into d. The insert filter drops d,
  // `room=eq.2` keeps b, and `body=neq.b` drops b. The follower of all tables also hears the
  // `rt_logs` row, whose missing body joins as nothing: five changes, four letters.
  expect([inserts, room2, several, everywhere].map(bodies)).toEqual(['abc', 'b', 'acd', 'abcd']);
});

test('a deletion passes a filter when the table keeps whole old rows', async () => {
  await sql('insert into public.rt_logs values (5, 1), (6, 2)');
  const logs = await follow(benLive, { table: 'rt_logs', filter: 'room=eq.1' });
  // Two rows go, from rooms 1 and 2. The room of a deleted row is known only because the table
  // keeps old rows whole; what arrives is still just the key, `{ id: 5 }`.
  await sql('delete from public.rt_logs where id > 4');
  await vi.waitFor(() => expect(logs).toHaveLength(1));
  await pause(30);
  expect(logs.map((change) => change.old)).toEqual([{ id: 5 }]);
});

test('what rolled back is never told; long rows arrive whole', async () => {
  const member = await follow(benLive);
  await backend.database
    .transaction(async ({ query }) => {
      // The insert does run before the throw undoes it, so the long note below must be the first
      // and only change heard.
      await query(`insert into public.rt_notes (room, body) values (1, 'undone')`);
      throw new Error('undo');
    })
    .catch(() => {});
  // The piece takes 18 bytes in UTF-8, so this is 90,000 bytes. Characters of two, three and four
  // bytes, a quote and a backslash would show a cut or a wrong escape on the way.
  const long = 'äöü € 😀 "\\'.repeat(5000);
  await addNote(1, long);
  await vi.waitFor(() => expect(member).toHaveLength(1));
  expect(member[0]!.new.body).toBe(long);
});

test('a table that is not published, and a filter on a hidden column, say so', async () => {
  // In turn: a table outside the publication, a column without a select grant, and an operator
  // that filters don't take.
  for (const wrong of [{ table: 'rt_rooms' }, { filter: 'secret=eq.hush' }, { filter: 'room=like.1' }]) {
    const channel = annaLive.channel(`wrong:${JSON.stringify(wrong)}`);
    // The join itself succeeds and the mistake comes as a system message, so the listener has to
    // be there before joining.
    const told = new Promise<unknown>((resolve) => channel.on('system', {}, resolve));
    channel.on('postgres_changes', { event: '*', schema: 'public', table: 'rt_notes', ...wrong }, () => {});
    await joined(channel);
    expect(await told).toMatchObject({ extension: 'postgres_changes', status: 'error' });
  }
});

test('broadcasts reach the others, and the sender when asked; bytes too', async () => {
  // `self` lets the sender hear its own broadcasts; `ack` makes `send` wait for the server's
  // answer.
  const config = { broadcast: { self: true, ack: true } };
  const [from, to] = [annaLive.channel('hall', { config }), benLive.channel('hall')];
  const heard: Row[] = [];
  const own: Row[] = [];
  to.on('broadcast', { event: '*' }, (message) => heard.push(message));
  from.on('broadcast', { event: 'wave ä' }, (message) => own.push(message));
  await Promise.all([joined(from), joined(to)]);
  expect(await from.send({ type: 'broadcast', event: 'wave ä', payload: { to: 'bén' } })).toBe('ok');
  await from.send({ type: 'broadcast', event: 'bytes', payload: new Uint8Array([1, 2, 255]).buffer });
  // This goes through the HTTP route and the next line through the table `realtime.messages`; both
  // must end in the room that the socket's broadcasts reach.
  await to.httpSend('http', { by: 'post' });
  await sql(`select realtime.send('{"by": "sql"}', 'sql', 'hall', false)`);
  await vi.waitFor(() => expect(heard).toHaveLength(4));
  expect(heard[0]).toMatchObject({ event: 'wave ä', payload: { to: 'bén' } });
  expect([...new Uint8Array(heard[1]!.payload as ArrayBuffer)]).toEqual([1, 2, 255]);
  expect(heard.slice(2).map((message) => message.payload)).toEqual([{ by: 'post' }, { by: 'sql' }]);
  // `from` listens for `wave ä` only, so it hears one of the four.
  expect(own).toHaveLength(1);
  // A broadcast sent from SQL is deleted from the table as it is passed on.
  expect(await sql('select from realtime.messages')).toHaveLength(0);
});

test('presence shows who is there, what they changed, and who left', async () => {
  const config = (key: string) => ({ config: { presence: { key } } });
  const [mine, theirs] = [annaLive.channel('lobby', config('anna')), benLive.channel('lobby', config('ben'))];
  const left: string[] = [];
  // The listener does nothing itself; supabase-js turns presence on for a channel that has one.
  mine.on('presence', { event: 'sync' }, () => {});
  theirs.on('presence', { event: 'leave' }, ({ key }) => left.push(key));
  await joined(mine);
  expect(await mine.track({ typing: false })).toBe('ok');
  // Ben joins after Anna has tracked, so he must be given the state that already stood.
  await joined(theirs);
  await vi.waitFor(() => expect(theirs.presenceState()).toMatchObject({ anna: [{ typing: false }] }));
  await theirs.track({ mood: 'fine' });
  await mine.track({ typing: true });
  // A second `track` has to replace the first: `toMatchObject` compares array lengths, so two
  // entries under `anna` would fail.
  await vi.waitFor(() => {
    expect(theirs.presenceState()).toMatchObject({ anna: [{ typing: true }], ben: [{ mood: 'fine' }] });
    expect(mine.presenceState()).toMatchObject({ anna: [{ typing: true }], ben: [{ mood: 'fine' }] });
  });
  await theirs.untrack();
  await vi.waitFor(() => expect(Object.keys(mine.presenceState())).toEqual(['anna']));
  // The socket goes without an `untrack`; the presence must end with the connection.
  await annaLive.realtime.disconnect();
  await vi.waitFor(() => expect(theirs.presenceState()).toEqual({}));
  expect(left).toContain('anna');
});

test('a private channel opens for those whom the policies let in', async () => {
  const open = (client: SupabaseClient, ack = true) =>
    client.channel('rt:room:1', { config: { private: true, broadcast: { ack }, presence: { key: 'me' } } });
  const [owner, member] = [open(annaLive), open(benLive)];
  const heard: Row[] = [];
  const eavesdropped: Row[] = [];
  member.on('broadcast', { event: 'note' }, ({ payload }) => heard.push(payload));
  await Promise.all([joined(owner), joined(member)]);
  await expect(joined(open(strangerLive))).rejects.toThrow(/Unauthorized.*permission/);
  // The same topic is opened again below, so the refused channel is removed first.
  await strangerLive.removeAllChannels();
  await expect(open(strangerLive).httpSend('note', { n: 4 })).rejects.toThrow('Unauthorized');
  await strangerLive.removeAllChannels();
  // A public channel of the same name is a room of its own: `n: 3` must not get into the private
  // one, nor anything private out to `eavesdropped`.
  const samePublicName = strangerLive.channel('rt:room:1');
  samePublicName.on('broadcast', { event: '*' }, (message) => eavesdropped.push(message));
  await joined(samePublicName);

  expect(await owner.send({ type: 'broadcast', event: 'note', payload: { n: 1 } })).toBe('ok');
  // Ben may hear and be present, but the insert policy leaves broadcasting to Anna, and the
  // acknowledgement tells him so.
  expect(await member.send({ type: 'broadcast', event: 'note', payload: { n: 2 } })).toBe('error');
  expect(await member.track({ here: true })).toBe('ok');
  await samePublicName.send({ type: 'broadcast', event: 'note', payload: { n: 3 } });
  // Called without its fourth argument, `realtime.send` reaches the private room.
  await sql(`select realtime.send('{"n": 5}', 'note', 'rt:room:1')`);
  await vi.waitFor(() => expect(heard).toHaveLength(2));
  await pause(30);
  expect(heard).toEqual([{ n: 1 }, { n: 5 }]);
  expect(eavesdropped).toHaveLength(0);
});

test('a new token changes what a channel sees, and a spent one ends it', async () => {
  const { signToken } = await import('../access.ts');
  // Signed with the backend's own secret, so the stranger's client can pass for Ben or hold a
  // token of any lifetime.
  const token = (id: string, seconds: number) =>
    signToken(
      { sub: id, role: 'authenticated', exp: Math.floor(Date.now() / 1000) + seconds },
      backend.keys.tokenSecret,
    );
  const usual = strangerLive.realtime.accessToken;
  const heard = await follow(strangerLive);
  const secret = strangerLive.channel('rt:room:1', { config: { private: true } });
  // `setAuth` asks the callback for the token and sends it to the joined channels, so a channel
  // changes its viewer without joining again.
  const use = async (next: string) => {
    strangerLive.realtime.accessToken = async () => next;
    await strangerLive.realtime.setAuth();
  };
  const heardByBen = await follow(benLive);
  await addNote(1, 'before');
  // Once Ben has heard `before`, that row has been dealt with under the stranger's own rights and
  // can't turn up after the switch.
  await vi.waitFor(() => expect(heardByBen).toHaveLength(1));
  await use(token(ben.id, 60));
  await joined(secret);
  await addNote(1, 'as Ben');
  await vi.waitFor(() => expect(heard.map((change) => change.new.body)).toEqual(['as Ben']));

  const told: RealtimeSystemPayload[] = [];
  secret.on('system', {}, (message: RealtimeSystemPayload) => told.push(message));
  // Back as the stranger, the client keeps its channel for row changes but loses the private one,
  // which the server closes with a reason.
  await use(token(stranger.id, 60));
  await vi.waitFor(() => expect(secret.state).toBe('closed'));
  expect(told[0]!.message).toContain('You do not have permissions');
  await addNote(1, 'after');

  const brief = strangerLive.channel('brief');
  brief.on('system', {}, (message: RealtimeSystemPayload) => told.push(message));
  // Two seconds are enough to join; after that the server has to end the channel by itself.
  await use(token(stranger.id, 2));
  await joined(brief);
  await vi.waitFor(() => expect(brief.state).toBe('closed'));
  expect(told[1]).toMatchObject({ status: 'error', message: expect.stringContaining('Token has expired') });
  await expect(joined(strangerLive.channel('late'))).rejects.toThrow(/Token has expired/);
  // Still only `as Ben`: neither the row before the switch nor the one after it came through.
  expect(heard).toHaveLength(1);
  // The client is shared, so it gets its usual token source back.
  strangerLive.realtime.accessToken = usual;
});
