import { randomUUID } from 'node:crypto';
import { createClient, type SupabaseClient } from '@supabase/supabase-js';
import type { Database } from '../../lib/database.types.ts';
import { LEGAL_VERSION } from '../../lib/legal/index.ts';
import type { Keys } from '../../server/access.ts';
import { DEMO_PASSWORD, FIRST_STEPS_DONE } from '../../tests/support/browser.ts';
import { people } from './cast.ts';
import { landscape, paint, portrait, stillLife } from './pictures.ts';

export type Client = SupabaseClient<Database>;

/** The data of an answer; an error stops everything. */
export async function ask<T>(
  request: PromiseLike<{ data: T; error: { message: string } | null }>,
): Promise<NonNullable<T>> {
  const { data, error } = await request;
  if (error) throw new Error(error.message);
  return data as NonNullable<T>;
}

/** The time so many minutes before now; a negative number is in the future. */
export const ago = (minutes: number) => new Date(Date.now() - minutes * 60_000).toISOString();

const LANDSCAPES = 12;
const THINGS = [
  'bicycle',
  'books',
  'camera',
  'deciduous-tree',
  'framed-picture',
  'robot',
  'tent',
  'tomato',
  'world-map',
] as const;
export type Thing = (typeof THINGS)[number];

export type World = Awaited<ReturnType<typeof makeWorld>>;

/** The people of the demo, signed in, and what each area needs to fill in its own things. */
export async function makeWorld(url: string, keys: Keys) {
  const open = (key: string): Client =>
    createClient(url, key, { auth: { persistSession: false, autoRefreshToken: false } });
  const members = new Map<string, { id: string; client: Client }>();
  const photos = await paint([
    ...Array.from({ length: LANDSCAPES }, (_, i) => landscape(i)),
    ...THINGS.map(stillLife),
  ]);
  let nextPhoto = 0;

  function who(name: string) {
    const member = members.get(name);
    if (!member) throw new Error(`Nobody is called ${name}.`);
    return member;
  }

  async function upload(name: string, picture: Uint8Array): Promise<string> {
    const { id, client } = who(name);
    const path = `${id}/${randomUUID().replaceAll('-', '')}.jpg`;
    const files = client.storage.from('chat-media');
    await ask(files.upload(path, picture, { contentType: 'image/jpeg', cacheControl: '3600' }));
    return files.getPublicUrl(path).data.publicUrl;
  }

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
      if (error?.code === 'user_already_exists') throw new Error('The demo is already in this database.');
      if (!data.user) throw new Error(`${name} could not sign up: ${error?.message}`);
      const { id } = data.user;
      members.set(name, { id, client });
      await ask(
        client
          .from('users')
          .update({ ...FIRST_STEPS_DONE, location_share_default: 'everyone' })
          .eq('id', id),
      );
      await ask(client.rpc('accept_terms', { p_version: LEGAL_VERSION }));
      const p_avatar_url = await upload(name, portraits[i]!);
      await ask(client.rpc('set_my_profile_private', { p_avatar_url, p_bio: bio }));
    }
  }

  await addPeople();
  return {
    who,
    /** Passes all rules: for moving times into the past, and for what an operator does. */
    admin: open(keys.secret),
    /** The ids of groups and channels by their names. */
    chats: new Map<string, string>(),
    upload,
    /** The address of a picture that this person has uploaded: of the thing, or else of a landscape. */
    photo: (name: string, thing?: Thing) =>
      upload(name, photos[thing ? LANDSCAPES + THINGS.indexOf(thing) : nextPhoto++ % LANDSCAPES]!),
  };
}
