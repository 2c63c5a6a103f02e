import type { RealtimeChannel } from '@supabase/supabase-js';
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type Person, startBackend } from '../support/backend.ts';

// What people hear live: as members of a group, after they were removed from it, and as strangers.

// Lets the test reach the moment at which the server looks again who may be in a private channel.
vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
const backend = await startBackend();
const { anna, ben, stranger, sql } = backend;
const everybody = [anna, ben, stranger];

type Table = 'live_events' | 'messages' | 'reactions' | 'conversations';
interface Change {
  table: Table;
  eventType: string;
  new: Record<string, unknown>;
  old: Record<string, unknown>;
}

let group: string;
beforeEach(async () => {
  const made = await anna.client
    .from('conversations')
    .insert({ type: 'group', name: 'Book club' })
    .select('id')
    .single();
  if (!made.data) throw made.error;
  group = made.data.id;
  const members = [anna, ben].map(({ id }) => ({
    conversation_id: group,
    user_id: id,
    role: id === anna.id ? 'admin' : 'member',
  }));
  const { error } = await anna.client.from('conv_members').insert(members);
  if (error) throw error;
});
afterEach(async () => {
  for (const { client } of everybody) await client.removeAllChannels();
});
afterAll(async () => {
  vi.useRealTimers();
  await backend.stop();
});

const joined = (channel: RealtimeChannel) =>
  new Promise<RealtimeChannel>((resolve, reject) => {
    channel.subscribe((status, error) => {
      if (status === 'SUBSCRIBED') resolve(channel);
      else if (status !== 'CLOSED') reject(error ?? new Error(status));
    });
  });

/** Everything that a person hears of these tables, unfiltered: only their rights choose. */
async function listen({ client }: Person, ...tables: Table[]): Promise<Change[]> {
  const heard: Change[] = [];
  const channel = client.channel(`everything:${tables}`);
  for (const table of tables) {
    channel.on('postgres_changes', { event: '*', schema: 'public', table }, (change) =>
      heard.push(change as unknown as Change),
    );
  }
  await joined(channel);
  return heard;
}

const post = async ({ client, id }: Person, content: string) => {
  const message = { conversation_id: group, sender_id: id, content };
  const { data, error } = await client.from('messages').insert(message).select('id').single();
  if (!data) throw error;
  return data.id;
};

/** Events go out in order: when a later one has arrived, an earlier one is at most on the wire. */
const settle = () => new Promise((resolve) => setTimeout(resolve, 50));

const remove = (who: Person) =>
  anna.client.from('conv_members').delete().eq('conversation_id', group).eq('user_id', who.id).throwOnError();

test('messages: members hear them, a removed member and strangers do not', async () => {
  const [toAnna, toBen, toStranger] = await Promise.all(everybody.map((who) => listen(who, 'messages')));
  const id = await post(anna, 'hello');
  await vi.waitFor(() => expect(toBen).toHaveLength(1));
  expect(toBen![0]).toMatchObject({
    eventType: 'INSERT',
    new: { id, conversation_id: group, sender_id: anna.id, content: 'hello' },
  });
  const stored = await ben.client.from('messages').select('created_at').eq('id', id).single();
  expect(toBen![0]!.new.created_at).toBe(stored.data?.created_at);

  await remove(ben);
  await post(anna, 'just us now');
  await anna.client.from('messages').update({ content: 'hello, Ben is gone' }).eq('id', id);
  await vi.waitFor(() =>
    expect(toAnna!.map((change) => change.new.content)).toEqual(
      expect.arrayContaining(['hello', 'just us now', 'hello, Ben is gone']),
    ),
  );
  await settle();
  expect(toBen).toHaveLength(1);
  expect(toStranger).toEqual([]);
});

test('reactions: members hear them, and what was taken back; a stranger hears neither', async () => {
  const id = await post(anna, 'cake?');
  const [toAnna, , toStranger] = await Promise.all(
    everybody.map((who) => listen(who, 'reactions', 'live_events')),
  );
  const reaction = { message_id: id, user_id: ben.id, emoji: '🎂' };
  await ben.client.from('reactions').insert(reaction).throwOnError();
  await vi.waitFor(() => expect(toAnna![0]).toMatchObject({ eventType: 'INSERT', new: reaction }));
  await ben.client.from('reactions').delete().match(reaction).throwOnError();
  await vi.waitFor(() => expect(toAnna![1]?.new).toMatchObject({ kind: 'reactions', detail: [reaction] }));
  await settle();
  expect(toStranger).toEqual([]);
});

test('members and settings: nobody hears what is private in them', async () => {
  const { data: direct } = await anna.client.rpc('resolve_dm', { other_user: ben.id }).throwOnError();
  await sql('update users set show_read_receipts = false where id = $1', [ben.id]);
  const heard = await Promise.all(everybody.map((who) => listen(who, 'live_events', 'conversations')));
  const [toAnna, toBen, toStranger] = heard;
  await ben.client.rpc('mark_chat_read', { conv: direct }).throwOnError();
  await sql(
    `update conv_members set muted_until = '2100-01-01' where conversation_id = $1 and user_id = $2`,
    [group, ben.id],
  );
  await anna.client.from('conversations').update({ name: 'Film club' }).eq('id', group).throwOnError();
  const kinds = (changes: Change[] = []) => changes.map(({ new: row }) => row.kind ?? row.name);
  await vi.waitFor(() => expect(kinds(toBen)).toEqual(['marks', 'membership', 'Film club', 'summary']));
  await vi.waitFor(() => expect(kinds(toAnna)).toEqual(['Film club', 'summary']));
  expect(toAnna![0]!.new).not.toHaveProperty('invite_token');
  await sql('update users set show_read_receipts = true where id = $1', [ben.id]);

  await remove(ben);
  await anna.client.from('conversations').update({ name: 'Secret club' }).eq('id', group).throwOnError();
  await vi.waitFor(() => expect(JSON.stringify(toAnna)).toContain('Secret club'));
  await settle();
  expect(JSON.stringify(toBen)).not.toContain('Secret club');
  expect(toStranger).toEqual([]);
});

test('typing in a chat is for its members, and ends for those who are removed', async () => {
  const typing = ({ client, id }: Person) =>
    client
      .channel(`tolvek:presence:${group}`, { config: { private: true, presence: { key: id } } })
      .on('presence', { event: 'sync' }, () => {});
  const [mine, bens] = [typing(anna), typing(ben)];
  await Promise.all([joined(mine), joined(bens)]);
  await bens.track({ user_id: ben.id, typing: true });
  await vi.waitFor(() => expect(mine.presenceState()).toMatchObject({ [ben.id]: [{ typing: true }] }));
  await expect(joined(typing(stranger))).rejects.toThrow(/Unauthorized.*permission/);

  await remove(ben);
  vi.advanceTimersByTime(15_000);
  await vi.waitFor(() => expect(bens.state).toBe('closed'));
  await vi.waitFor(() => expect(mine.presenceState()).toEqual({}));
  await expect(joined(typing(ben))).rejects.toThrow(/Unauthorized.*permission/);
});

test('everybody who is signed in sees who is online, a visitor does not', async () => {
  const online = ({ client }: Pick<Person, 'client'>) =>
    client
      .channel('tolvek:presence', { config: { private: true } })
      .on('presence', { event: 'sync' }, () => {});
  const [mine, theirs] = [online(anna), online(stranger)];
  await Promise.all([joined(mine), joined(theirs)]);
  await mine.track({ user_id: anna.id });
  await vi.waitFor(() =>
    expect(Object.values(theirs.presenceState()).flat()).toMatchObject([{ user_id: anna.id }]),
  );
  // Whoever names somebody else shows themselves.
  await theirs.track({ user_id: ben.id });
  const shown = () =>
    Object.values(mine.presenceState<{ user_id: string }>()).map(([entry]) => entry?.user_id);
  await vi.waitFor(() => expect(shown()).toEqual([anna.id, stranger.id]));
  // The sixth change within half a minute ends the channel, as on a hosted project.
  for (let change = 2; change <= 5; change++) expect(await theirs.track({ change })).toBe('ok');
  await theirs.track({ change: 6 });
  await vi.waitFor(() => expect(theirs.state).toBe('closed'));
  await expect(joined(online({ client: backend.visitor }))).rejects.toThrow(/Unauthorized/);
  await backend.visitor.removeAllChannels();
});

test('a call rings only its callee: others neither listen nor send', async () => {
  const ring = ({ client }: Person, callee: Person) =>
    client.channel(`calls:user:${callee.id}`, { config: { private: true, broadcast: { ack: true } } });
  const heard: unknown[] = [];
  const phone = ring(ben, ben).on('broadcast', { event: 'ring' }, ({ payload }) => heard.push(payload));
  await joined(phone);
  await expect(joined(ring(anna, ben))).rejects.toThrow(/Unauthorized/);
  await anna.client.removeAllChannels();
  await expect(ring(stranger, ben).httpSend('ring', { from: 'nobody' })).rejects.toThrow('Unauthorized');
  await settle();
  expect(heard).toEqual([]);
});
