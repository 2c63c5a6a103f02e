import { randomUUID } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import { createClient, type SupabaseClient } from '@supabase/supabase-js';
import type { Database } from '../lib/database.types.ts';
import type { Keys } from '../server/access.ts';
import { DEMO_PASSWORD, FIRST_STEPS_DONE } from '../tests/support/browser.ts';
import { landscape, paint, portrait } from './demo/pictures.ts';
import { channelPosts, longChat, people, type Scene, scenes } from './demo/world.ts';

// npm run demo: fills the database of the running server with a small world. Everybody writes with their own
// account, as in the app; only the times are moved into the past afterwards, with the server's secret key.

const { values } = parseArgs({
  options: { port: { type: 'string', default: '4000' }, data: { type: 'string', default: 'data' } },
});
const url = `http://127.0.0.1:${values.port}`;
const keysFile = join(values.data, 'keys.json');

function fail(reason: string): never {
  console.error(reason);
  process.exit(1);
}

if (!(await fetch(`${url}/auth/v1/health`).catch(() => null))?.ok) {
  fail(`No server answers at ${url}. Start one first: npm start -- --port ${values.port}`);
}
if (!existsSync(keysFile)) fail(`${values.data} is not the server's data folder. Name it: --data FOLDER`);
const keys = JSON.parse(readFileSync(keysFile, 'utf8')) as Keys;

type Client = SupabaseClient<Database>;
const open = (key: string): Client => createClient(url, key, { auth: { persistSession: false } });
const admin = open(keys.secret);

/** The data of an answer; an error stops everything. */
async function ask<T>(
  request: PromiseLike<{ data: T; error: { message: string } | null }>,
): Promise<NonNullable<T>> {
  const { data, error } = await request;
  if (error) throw new Error(error.message);
  return data as NonNullable<T>;
}

const MINUTE = 60_000;
const now = Date.now();
const ago = (minutes: number) => new Date(now - minutes * MINUTE).toISOString();

const members = new Map<string, { id: string; client: Client }>();
const who = (name: string) => members.get(name) ?? fail(`Nobody is called ${name}.`);

async function addPeople() {
  const portraits = await paint(people.map(({ hair }, i) => portrait(i, hair === 'long')));
  for (const [i, { name, bio }] of people.entries()) {
    const client = open(keys.publishable);
    const { data, error } = await client.auth.signUp({
      email: `${name}@example.com`,
      password: DEMO_PASSWORD,
      options: {
        data: {
          username: name,
          display_name: `${name[0]!.toUpperCase()}${name.slice(1)} ${people[i]!.surname}`,
          birthday: `${1970 + ((i * 7) % 30)}-0${1 + (i % 9)}-1${i % 9}`,
        },
      },
    });
    if (error?.code === 'user_already_exists') fail('The demo is already in this database.');
    if (!data.user) fail(`${name} could not sign up: ${error?.message}`);
    const { id } = data.user;
    members.set(name, { id, client });
    await ask(client.from('users').update(FIRST_STEPS_DONE).eq('id', id));
    const p_avatar_url = await upload(name, portraits[i]!);
    await ask(client.rpc('set_my_profile_private', { p_avatar_url, p_bio: bio }));
  }
}

async function upload(name: string, picture: Uint8Array): Promise<string> {
  const { id, client } = who(name);
  const path = `${id}/${randomUUID().replaceAll('-', '')}.jpg`;
  const files = client.storage.from('chat-media');
  await ask(files.upload(path, picture, { contentType: 'image/jpeg', cacheControl: '3600' }));
  return files.getPublicUrl(path).data.publicUrl;
}

async function makeChat(scene: Pick<Scene, 'type' | 'name' | 'about' | 'people'>): Promise<string> {
  const [owner, ...others] = scene.people.map(who) as [{ id: string; client: Client }];
  if (scene.type === 'dm') {
    return String(
      await ask(owner.client.rpc('get_or_create_dm', { other_user: (others as (typeof owner)[])[0]!.id })),
    );
  }
  const chat = await ask(
    owner.client
      .from('conversations')
      .insert({
        type: scene.type,
        name: scene.name,
        description: scene.about,
        is_public: scene.type === 'channel',
      })
      .select('id')
      .single(),
  );
  const rows = [owner, ...(scene.type === 'group' ? (others as (typeof owner)[]) : [])].map(({ id }) => ({
    conversation_id: chat.id,
    user_id: id,
    role: id === owner.id ? 'admin' : 'member',
  }));
  await ask(owner.client.from('conv_members').insert(rows));
  if (scene.type === 'channel') {
    for (const { id, client } of others as (typeof owner)[]) {
      await ask(
        client.from('conv_members').insert({ conversation_id: chat.id, user_id: id, role: 'member' }),
      );
    }
  }
  return chat.id;
}

/** Moves messages to when they were written, and the chat's summary with them. */
async function setTimes(chat: string, times: Map<string, string>) {
  for (const ids of slices([...times.keys()], 100)) {
    const rows = await ask(admin.from('messages').select('*').in('id', ids));
    await ask(admin.from('messages').upsert(rows.map((row) => ({ ...row, created_at: times.get(row.id)! }))));
  }
  const newest = [...times.values()].sort().at(-1)!;
  const oldest = [...times.values()].sort()[0]!;
  await ask(
    admin.from('conversations').update({ last_message_at: newest, created_at: oldest }).eq('id', chat),
  );
  await ask(admin.from('conv_members').update({ joined_at: oldest }).eq('conversation_id', chat));
}

function slices<T>(all: T[], size: number): T[][] {
  return Array.from({ length: Math.ceil(all.length / size) }, (_, i) => all.slice(i * size, (i + 1) * size));
}

async function play(scene: Scene, pictures: () => Promise<Uint8Array>) {
  const chat = await makeChat(scene);
  const times = new Map<string, string>();
  const ids: string[] = [];
  for (const line of scene.lines) {
    const { id: sender_id, client } = who(line.by);
    let id = randomUUID() as string;
    if (line.poll) {
      const sent = await ask(
        client.rpc('send_poll', {
          p_conversation_id: chat,
          p_question: line.text,
          p_options: line.poll.options,
          p_settings: { revote: true },
        }),
      );
      const { message_id, poll_id } = sent as { message_id: string; poll_id: string };
      id = message_id;
      const options = await ask(
        client.from('poll_options').select('id').eq('poll_id', poll_id).order('position'),
      );
      for (const [name, choice] of Object.entries(line.poll.votes)) {
        await ask(
          who(name).client.rpc('vote_poll', { p_poll_id: poll_id, p_option_ids: [options[choice]!.id] }),
        );
      }
    } else if (line.list) {
      const settings = { others_can_tick: true, others_can_add: true };
      const sent = await ask(
        client.rpc('send_checklist', {
          p_conversation_id: chat,
          p_title: line.text,
          p_items: line.list,
          p_settings: settings,
        }),
      );
      id = (sent as { message_id: string }).message_id;
    } else {
      const media = line.picture
        ? { media_url: await upload(line.by, await pictures()), media_type: 'image' }
        : {};
      await ask(
        client.from('messages').insert({
          id,
          conversation_id: chat,
          sender_id,
          content: line.text || null,
          reply_to_id: line.answers === undefined ? null : ids[line.answers],
          ...media,
        }),
      );
    }
    for (const [name, emoji] of Object.entries(line.reactions ?? {})) {
      await ask(
        who(name)
          .client.from('reactions')
          .insert({ message_id: id, user_id: who(name).id, emoji }),
      );
    }
    ids.push(id);
    times.set(id, ago(line.ago));
  }
  await setTimes(chat, times);
  for (const name of scene.people) {
    const seen = ago(scene.unread?.includes(name) ? scene.lines.at(-3)!.ago : -1);
    await ask(
      admin
        .from('conv_members')
        .update({ last_read_at: seen, seen_at: seen })
        .eq('conversation_id', chat)
        .eq('user_id', who(name).id),
    );
  }
}

/** A chat with years of talk in it. */
async function playLongChat() {
  const { lines, ...scene } = longChat(2000);
  const chat = await makeChat(scene);
  const times = new Map<string, string>();
  for (const name of scene.people) {
    const { id, client } = who(name);
    const mine = lines
      .filter((line) => line.by === name)
      .map((line) => {
        const row = { id: randomUUID() as string, conversation_id: chat, sender_id: id, content: line.text };
        times.set(row.id, ago(line.ago));
        return row;
      });
    for (const rows of slices(mine, 200)) await ask(client.from('messages').insert(rows));
  }
  await setTimes(chat, times);
  const seen = new Date().toISOString();
  await ask(
    admin.from('conv_members').update({ last_read_at: seen, seen_at: seen }).eq('conversation_id', chat),
  );
}

console.log('Drawing people …');
await addPeople();
console.log('Letting them talk …');
const photos = await paint(Array.from({ length: 12 }, (_, i) => landscape(i)));
let photo = 0;
const nextPhoto = async () => photos[photo++ % photos.length]!;
for (const scene of [...scenes, channelPosts]) await play(scene, nextPhoto);
await playLongChat();
for (const [name, caption] of [
  ['ben', 'Up before the sun'],
  ['clara', 'The view from my new desk'],
  ['grace', ''],
]) {
  const media_url = await upload(name!, await nextPhoto());
  const { id, client } = who(name!);
  await ask(
    client.from('stories').insert({ user_id: id, media_url, media_type: 'image', caption: caption || null }),
  );
}
console.log(
  `Done. Sign in at ${url} as anna@example.com (or ${people[1]!.name}, ${people[2]!.name}, …), password ${DEMO_PASSWORD}.`,
);
process.exit(0);
