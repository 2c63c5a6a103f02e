/*
 * Fills a test backend with chats and opens the app's data layer for one of its people. addChats
 * writes whole sets in a few statements with triggers off, by way of quickly, while addChat makes
 * a single chat with the triggers on.
 */
import type { Person, startBackend } from '../../tests/support/backend.ts';
import { buildApp, phoneMaker } from '../../tests/support/crowd/phones.ts';

export type Backend = Awaited<ReturnType<typeof startBackend>>;

export const sessionOf = async ({ client }: Person) => (await client.auth.getSession()).data.session!;

/** The app's own data layer, signed in as this person. */
export const phoneOf = async ({ url }: Backend, person: Person) =>
  phoneMaker(await buildApp(), url)(await sessionOf(person));

/** Writes past the triggers: for what is only to be read. */
export async function quickly<Made>({ database }: Backend, write: () => Promise<Made>): Promise<Made> {
  // In this role PostgreSQL skips ordinary triggers and with them the checks of foreign keys, so
  // the rows written must fit together by themselves. The setting holds for the session, and is
  // put back even when the writing fails.
  await database.exec('set session_replication_role = replica');
  return write().finally(() => database.exec('set session_replication_role = origin'));
}

/** Groups of a person and the stranger, each with some messages. */
export const addChats = (backend: Backend, person: Person, chats: number, each: number) =>
  quickly(backend, async () => {
    const { sql, stranger } = backend;
    // Chat n had its last message n minutes ago, so "Chat 1" is the newest.
    const made = await sql<{ id: string }>(
      `insert into conversations (type, name, created_by, last_message_at)
       select 'group', 'Chat ' || n, $1, now() - n * interval '1 minute' from generate_series(1, $2::int) n returning id`,
      [person.id, chats],
    );
    const ids = made.map(({ id }) => id);
    // Joins every chat with both people: 998 chats give 1,996 rows.
    await sql(
      `insert into conv_members (conversation_id, user_id, role)
       select chat, member, 'member' from unnest($1::uuid[]) chat, unnest($2::uuid[]) member`,
      [ids, [person.id, stranger.id]],
    );
    // Counting from 0 puts the newest message exactly at last_message_at. With three messages they
    // lie 0, 1 and 2 minutes before it; with `each` at 0 the series is empty and the chats stay
    // without messages.
    await sql(
      `insert into messages (conversation_id, sender_id, content, created_at)
       select c.id, $2, 'Message number ' || n, c.last_message_at - n * interval '1 minute'
       from conversations c, generate_series(0, $3::int - 1) n where c.id = any ($1::uuid[])`,
      [ids, person.id, each],
    );
    return ids;
  });

/** Two people make a direct chat, more a group. */
export async function addChat({ sql }: Backend, people: Person[]): Promise<string> {
  const [type, name] = people.length === 2 ? ['dm', null] : ['group', `Group of ${people.length}`];
  const [chat] = await sql<{ id: string }>(
    'insert into conversations (type, name, created_by) values ($1, $2, $3) returning id',
    [type, name, people[0]!.id],
  );
  await sql('insert into conv_members (conversation_id, user_id) select $1, unnest($2::uuid[])', [
    chat!.id,
    people.map(({ id }) => id),
  ]);
  return chat!.id;
}
