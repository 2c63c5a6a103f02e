/*
 * Measures the app's reads in a group of a million messages, or of 50,000 in the small run. The
 * group, its members and its messages are written first, and then each read is timed in turn with
 * opening the same group. A read goes through `gives`, which throws on a wrong count, so a quick
 * but wrong answer can't pass. Reads inside the group may take 3 times as long as opening it,
 * searches through all chats 10 times.
 */
import { startBackend } from '../../tests/support/backend.ts';
import { addChats, type Backend, phoneOf, quickly } from './fixtures.ts';
import { compare, report } from './measure.ts';

/**
 * Messages in one insert: a million take 20 statements.
 */
const AT_ONCE = 50_000;

/** The stranger's messages, a second apart. One in twenty is a picture, one in a hundred holds a link. */
async function fill(backend: Backend, chat: string, size: number) {
  const { sql, database, stranger, url } = backend;
  // Built at the end, the indexes of texts take a fraction of the time.
  const indexes = await sql<{ indexdef: string }>(
    `select indexdef from pg_indexes where indexname in ('messages_text', 'messages_pairs')`,
  );
  // The definitions had to be read before this, as a dropped index is no longer listed. They are
  // run again unchanged after the last insert.
  await database.exec('drop index messages_text, messages_pairs');
  for (let from = 0; from < size; from += AT_ONCE) {
    // Each statement takes the numbers from `from` up to the next one's start, so none is written
    // twice. Pictures have multiples of 20 and links end in 01, so no message is both. The
    // marmalade is at size - 2, which is neither: the second oldest message, far from where the
    // chat opens.
    await sql(
      `insert into messages (conversation_id, sender_id, created_at, media_type, media_url, content)
       select $1, $2, now() - interval '1 hour' - n * interval '1 second',
         case when n % 20 = 0 then 'image' end, case when n % 20 = 0 then $5 || n || '.jpg' end,
         case when n % 100 = 1 then 'https://example.org/' || n when n = $6::int then 'The marmalade is in the cellar?! 北京'
           else (array['See you', 'Good morning', 'On my way', 'Thank you', 'Dinner'])[n % 5 + 1] || ' at ' || n % 997 end
       from generate_series($3::int, $4::int) n`,
      [
        chat,
        stranger.id,
        from,
        Math.min(from + AT_ONCE, size) - 1,
        `${url}/storage/v1/object/public/chat-media/a/`,
        size - 2,
      ],
    );
  }
  for (const { indexdef } of indexes) await database.exec(indexdef);
  // With triggers off, inserting messages can't move this time, so it is set by hand.
  await sql(
    `update conversations set last_message_at = (select max(created_at) from messages) where id = $1`,
    [chat],
  );
  // Renews the statistics by which PostgreSQL plans its queries, after so many rows at once.
  await database.exec('analyze');
}

const addMembers = ({ sql }: Backend, chat: string, count: number) =>
  sql(
    `with people as (
       insert into users (id, username) select gen_random_uuid(), 'member' || n from generate_series(1, $2::int) n returning id
     ) insert into conv_members (conversation_id, user_id) select $1, id from people`,
    [chat, count],
  );

/** Counting and finding in one huge group of 500 that was never opened, against opening it. */
export async function million(small: boolean) {
  const size = small ? 50_000 : 1_000_000;
  const backend = await startBackend();
  const chat = (await addChats(backend, backend.anna, 1, 0))[0]!;
  // Other people's chats, so that the database expects a chat to be short.
  await addChats(backend, backend.ben, 2000, 10);
  // With Anna and the stranger, whom addChats put in, these make 500.
  await quickly(backend, () => addMembers(backend, chat, 498));
  await quickly(backend, () => fill(backend, chat, size));
  const { queries } = await phoneOf(backend, backend.anna);

  const gives = (count: number, read: () => Promise<number | undefined>) => async () => {
    // A failed read that gives undefined ends here too, since undefined is no count.
    const found = await read();
    if (found !== count) throw new Error(`${found} instead of ${count}`);
  };
  const shared = (kind: 'media' | 'link' | 'file') => async () => {
    const { data, error } = await queries.listSharedItems(chat, kind, { limit: 60 });
    if (error) throw new Error(error);
    return data.length;
  };
  const search = (text: string) => async () => (await queries.searchConversation(chat, text)).length;
  const open = gives(50, async () => (await queries.getMessages(chat)).data?.length);
  // These are the counts a read must return, not what the group holds: even the small run has
  // 2,500 pictures and 500 links, of which 60 are listed, and the unread ones are expected to stop
  // at 1,000.
  const reads = {
    'unread counts': gives(1000, async () => (await queries.getChatListState())?.get(chat)?.unread),
    'shared pictures': gives(60, shared('media')),
    'shared links': gives(60, shared('link')),
    'shared files, of which there are none': gives(0, shared('file')),
    'searching a common word': gives(50, search('morning')),
    'searching a rare word': gives(1, search('marmalade')),
  };
  const measure = async (what: string, read: () => Promise<void>, limit: number) =>
    report(
      `among ${size.toLocaleString('en')} messages, ${what} against opening the chat`,
      await compare(read, open, 20),
      limit,
    );
  for (const [what, read] of Object.entries(reads)) await measure(what, read, 3);
  // Common texts are expected to fill a list of 30. "oo" and "rm" are found inside words, in
  // "Good" and "marmalade"; "?!" and the Chinese word stand only in the marmalade message, and
  // "qz" nowhere.
  for (const [text, hits] of Object.entries({
    morning: 30,
    marmalade: 1,
    oo: 30,
    rm: 1,
    '?!': 1,
    北京: 1,
    qz: 0,
  })) {
    const searchAll = async () => (await queries.searchMyMessages(text)).length;
    await measure(`searching all chats for "${text}"`, gives(hits, searchAll), 10);
  }
  await backend.stop();
}
