import { afterAll, describe, expect, test, vi } from 'vitest';
import { downloadMyData } from '@/services/settings/exports';
import { fillDemo } from '../../scripts/demo/fill.ts';
import { startBackend } from '../support/backend.ts';
import { as } from '../support/phone.ts';

// "Download my data" and "Delete account" in the demo world (whose pictures a browser draws), checked by the schema
// itself: a new table is part of this without being named here.

const phone = vi.hoisted(() => ({ shared: '' }));
vi.mock('@/lib/backend/supabase', () => import('../support/phone.ts'));
vi.mock('@/services/chat/drafts', () => ({ getAllDrafts: async () => new Map() }));
// Keeps the text instead of opening a share sheet, and reports success as if the person had shared
// it.
vi.mock('@/platform/share', () => ({
  shareTextFile: async (text: string) => {
    phone.shared = text;
    return true;
  },
}));

const backend = await startBackend();
afterAll(backend.stop);
const { sql } = backend;
// The demo brings its own anna and ben.
await sql('delete from auth.users');
const world = await fillDemo(backend.url, backend.keys);
const anna = { ...world.who('anna'), username: 'anna' };

type Row = Record<string, unknown>;

/** Where the download leaves out rows that name the person. */
const NOT_DOWNLOADED = [
  // Others did this, and it is theirs.
  'blocks.blocked_id',
  'conv_audit_log.target_id',
  'notification_log.actor_id',
  'user_close_friends.friend_id',
  'user_contacts.contact_id',
  // Others' rows that the person only dealt with.
  'governance_proposals.closed_by',
  'org_members.invited_by',
  'reports.reviewer_id',
  'user_bans.banned_by',
  'user_warnings.warned_by',
  // The log of an organisation is for its admins.
  'org_audit_log.actor_id',
  // Counters against abuse, and a queue.
  'announced_numbers.user_id',
  'calendar_reads.user_id',
  'contact_lookups.user_id',
  'pushes.user_id',
];

/** Where something of a deleted account stays on purpose. */
const OUTLASTING = [
  // An id that leads nowhere any more.
  'conv_members.added_by',
  'conversations.dm_pair',
  'org_audit_log.target',
  'trip_expenses.paid_by',
  'trip_expenses.split_among',
  // The name, in other people's statements and in the log that a group's admins read.
  'coin_transactions.note',
  'conv_audit_log.meta',
  // Gone within minutes, or by the end of the day.
  'daily_uses.user_id',
  'daily_uses.what',
  'live_events.audience',
  'live_events.detail',
];

/**
 * Lists the columns that point at a person, and whether a signed-in person may select them. For
 * the unreadable ones the download depends on my_sealed_rows.
 */
const links = await sql<{ table: string; column: string; readable: boolean }>(`
  select c.relname as table, a.attname as column, has_column_privilege('authenticated', c.oid, a.attnum, 'select') as readable
  from pg_constraint k join pg_class c on c.oid = k.conrelid
  join pg_attribute a on a.attrelid = c.oid and a.attnum = k.conkey[1]
  where k.contype = 'f' and k.confrelid = 'public.users'::regclass order by 1, 2`);
const asked = links.filter(({ table, column }) => !NOT_DOWNLOADED.includes(`${table}.${column}`));

/**
 * Takes the text that follows "from", conditions included. The cast to int matters, as a bigint
 * count could arrive as a string.
 */
const count = async (rows: string, ...values: unknown[]) =>
  (await sql<{ n: number }>(`select count(*)::int as n from ${rows}`, values))[0]!.n;
/**
 * Files belong to a person by their folder, which is named after the id.
 */
const herFiles = async () =>
  (await sql<{ name: string }>(`select name from storage.objects where name like $1 || '/%'`, [anna.id])).map(
    ({ name }) => name,
  );

/**
 * Signs the phone in as Anna, runs the export and reads back what it shared. Each call makes a
 * fresh download, so tests can compare before and after a change.
 */
async function download() {
  as(anna);
  await downloadMyData(anna.id);
  return JSON.parse(phone.shared) as {
    conversations: { messages: Row[] }[];
    records: Record<string, Row[] | undefined>;
    files: { name: string; url?: string }[];
  };
}

/** The columns that name her in more rows than the download holds. */
async function missingFrom({ records, conversations }: Awaited<ReturnType<typeof download>>) {
  // Messages are nested in their conversations; laid out flat, they can be compared like any other
  // table.
  const inChats = { ...records, messages: conversations.flatMap((chat) => chat.messages) } as typeof records;
  const missing = [];
  for (const { table, column, readable } of asked) {
    // Rows from chats she has left are kept under a name of their own and count as well.
    const rows = [...(inChats[table] ?? []), ...(records[`${table}_in_former_chats`] ?? [])];
    // A row whose column can't be read, or isn't in the download, counts as held, since there is
    // nothing to compare.
    const held = rows.filter((row) => !readable || (row[column] ?? anna.id) === anna.id).length;
    const written = table === 'messages' ? 'and not is_system' : '';
    // Too few is what counts: with 5 rows naming her and 4 held, the column is reported. More is
    // fine, as rows may be there for another reason. System messages are left out of the count.
    if (held < (await count(`${table} where ${column} = $1 ${written}`, anna.id)))
      missing.push(`${table}.${column}`);
  }
  return missing;
}

describe('the download', () => {
  test('knows every table that points at a person, also those that people can’t read', async () => {
    // The answer has one key per table, so a table missing from it would never reach the download.
    const sealed = (await anna.client.rpc('my_sealed_rows').throwOnError()).data as Row;
    const forgotten = asked.filter(({ table, readable }) => !readable && !(table in sealed));
    expect(
      forgotten.map(({ table, column }) => `${table}.${column}`),
      'Add it to my_sealed_rows, or say in NOT_DOWNLOADED why not',
    ).toEqual([]);
  });

  test('holds each of her rows, messages and files', async () => {
    const mine = await download();
    expect(await missingFrom(mine)).toEqual([]);
    expect(mine.files.map(({ name }) => name).sort()).toEqual((await herFiles()).sort());
    // Fetched without any session, as someone opening the file later would do it.
    expect((await fetch(mine.files.find(({ url }) => url)!.url!)).status).toBe(200);
  });

  test('lists no file of a chat behind a PIN', async () => {
    const chat = world.chats.get('Sunday hikers');
    // Taken while no PIN is set, to have a file that is known to be listed. The message below then
    // ties it to the chat that gets locked.
    const photo = (await download()).files.find(({ url }) => url)!;
    await sql(
      `insert into messages (conversation_id, sender_id, media_type, media_url) values ($1, $2, 'image', $3)`,
      [chat, anna.id, photo.url],
    );
    // The hash needn't be real, because no PIN is entered here; that the row exists is enough.
    await sql(`insert into user_pin_codes (user_id, conversation_id, pin_hash) values ($1, $2, 'x')`, [
      anna.id,
      chat,
    ]);
    expect((await download()).files).not.toContainEqual(photo);
    // Takes the lock off again, or the next test would find the chat's contents missing.
    await sql('delete from user_pin_codes where user_id = $1', [anna.id]);
  });

  test('keeps her own words of a group that she left; what she set up there stays the group’s', async () => {
    const left = world.chats.get('Sunday hikers');
    await sql('delete from conv_members where conversation_id = $1 and user_id = $2', [left, anna.id]);
    const missing = await missingFrom(await download());
    // May be missing after leaving: columns called created_by, in whichever table, and anything in
    // wiki_pages.
    expect(missing.filter((column) => !/\.created_by$|^wiki_pages\./.test(column))).toEqual([]);
  });
});

/** Each column, in any schema, that still holds one of these texts outside of a file's name. */
async function columnsHolding(...texts: string[]) {
  const tables = await sql<{ name: string }>(`
    select oid::regclass::text as name from pg_class
    where relkind = 'r' and relnamespace::regnamespace::text not in ('pg_catalog', 'information_schema')`);
  const found = [];
  for (const { name } of tables) {
    // Turns each row into JSON and then into pairs of column and text, so ids inside arrays or
    // nested JSON are found too. The lookahead skips a match followed by a slash, which is how a
    // file path begins. The texts are used as a pattern, not literally.
    const columns = await sql<{ key: string }>(
      `select distinct key from ${name} t, jsonb_each_text(to_jsonb(t)) where value ~ $1`,
      [`(${texts.join('|')})(?!/)`],
    );
    found.push(...columns.map(({ key }) => `${name}.${key}`));
  }
  return found;
}

describe('the deletion', () => {
  test('leaves nothing of hers in any table or bucket, and everything that others made', async () => {
    // What must be the same before and after. Messages by bots, and chats where she has nobody but
    // bots with her, are left out, so those may go with her.
    const theirs = async () => [
      await count(
        'messages where sender_id <> $1 and not is_system and not exists (select from bots where user_id = sender_id)',
        anna.id,
      ),
      await count(`storage.objects where name not like $1 || '/%'`, anna.id),
      await count(
        `conversations c where exists (select from conv_members m where conversation_id = c.id and user_id <> $1 and user_id not in (select user_id from bots))`,
        anna.id,
      ),
      await count('communities'),
      await count('organizations'),
      await sql(
        'select user_id, sum(delta) from coin_transactions where user_id <> $1 group by 1 order by 1',
        [anna.id],
      ),
    ];
    const before = await theirs();
    expect((await anna.client.functions.invoke('delete-account')).data).toEqual({ deleted: true });

    // Searches for the id, the name and the mail address, since a copied name wouldn't be found
    // through foreign keys.
    const traces = await columnsHolding(anna.id, 'Anna Lindqvist', 'anna@example.com');
    expect(traces.filter((column) => !OUTLASTING.includes(column))).toEqual([]);
    expect(await herFiles()).toEqual([]);
    expect(await theirs()).toEqual(before);
  });

  test('by the operator takes the files along too', async () => {
    const { id } = world.who('ben');
    const files = () => count(`storage.objects where name like $1 || '/%'`, id);
    // Without this, the zero below would also hold for someone who never had a file.
    expect(await files()).toBeGreaterThan(0);
    await sql('delete from auth.users where id = $1', [id]);
    // Here the account is deleted directly in the database and the files follow some time later,
    // so this waits for up to 20 seconds.
    await expect.poll(files, { timeout: 20_000 }).toBe(0);
  });
});
