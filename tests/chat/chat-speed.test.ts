import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Person, startBackend } from '../support/backend.ts';

// Long chats and long lists of chats must not cost more to open than short ones. Counted in what the database
// reads, which no busy machine changes.

const backend = await startBackend();
afterAll(backend.stop);
const { anna, ben, stranger, database, sql } = backend;

const dm = async (other: Person) => (await anna.client.rpc('resolve_dm', { other_user: other.id })).data!;
const [long, short] = [await dm(ben), await dm(stranger)];

beforeAll(async () => {
  // Past the triggers: they keep what the fixtures don't look at, one message at a time.
  await database.transaction(async ({ query }) => {
    await query(`set local session_replication_role = replica`);
    for (const [chat, messages] of [
      [long, 10_000],
      [short, 50],
    ])
      await query(
        `insert into messages (conversation_id, sender_id, content, created_at)
        select $1, $2, 'message number ' || n, now() - n * interval '1 minute' from generate_series(1, $3::integer) n`,
        [chat, anna.id, messages],
      );
    await query(
      `with made as (
        insert into conversations (type, name, created_by, last_message_at)
        select 'group', 'Group ' || n, $1, now() - n * interval '1 minute' from generate_series(1, 1000) n returning id
      ) insert into conv_members (conversation_id, user_id, role) select id, $1, 'admin' from made`,
      [ben.id],
    );
    await query(`update conversations set last_message_at = now() where id in ($1, $2)`, [long, short]);
  });
  await database.exec('analyze');
});

interface Plan {
  'Relation Name'?: string;
  'Actual Rows': number;
  'Rows Removed by Filter'?: number;
  'Shared Hit Blocks': number;
  'Shared Read Blocks': number;
  Plans?: Plan[];
}

/** How the database answered a query of that person. */
async function plan(who: Person, text: string, values: unknown[] = []): Promise<Plan> {
  const [row] = await database.asUser({ role: 'authenticated', sub: who.id }, async ({ query }) => {
    await query(text, values); // Once before, so that plans and catalogue are there.
    return query(`explain (analyze, buffers, format json) ${text}`, values);
  });
  return row!['QUERY PLAN'][0].Plan;
}

/** Messages that were looked at, those left out too. */
const looked = (node: Plan): number =>
  (node['Relation Name'] === 'messages' ? node['Actual Rows'] + (node['Rows Removed by Filter'] ?? 0) : 0) +
  (node.Plans ?? []).reduce((sum, child) => sum + looked(child), 0);

const pages = (node: Plan) => node['Shared Hit Blocks'] + node['Shared Read Blocks'];

const page = (more = '') => `select m.id, m.content, u.display_name from messages m
  left join users u on u.id = m.sender_id
  where m.conversation_id = $1 and (m.expires_at is null or m.expires_at > now()) ${more}
  order by m.created_at desc limit 50`;

test('a page of a long chat reads no more messages than it shows', async () => {
  expect(looked(await plan(anna, page(), [long]))).toBe(50);
  const back = page(`and m.created_at <= now() - interval '5 days'`);
  expect(looked(await plan(anna, back, [long]))).toBe(50);
  const lastOfBen = `select created_at from messages
    where conversation_id = $1 and sender_id = $2 order by created_at desc limit 1`;
  expect(looked(await plan(anna, lastOfBen, [long, ben.id]))).toBe(0);
});

test('what is unread is counted from the read mark, and no further than a row can show', async () => {
  const state = async () => pages(await plan(ben, 'select * from chat_list_state() where unread_count > 0'));
  const unread = await state();
  expect((await ben.client.rpc('mark_chat_read', { conv: long })).error).toBeNull();
  // The newest 2,000 messages fill some fifty pages; all 10,000 would fill five times as many.
  const saved = unread - (await state());
  expect(saved).toBeGreaterThan(25);
  expect(saved).toBeLessThan(100);
});

test('the first page of a thousand chats is found without reading a chat’s messages', async () => {
  const { data } = await ben.client.rpc('my_inbox');
  expect(data).toHaveLength(50);
  expect(data![0]!.conversation_id).toBe(long);
  // All member rows and conversations once, to put them in order.
  const [{ size }] = (await sql<{ size: number }>(
    `select (pg_relation_size('conversations') + pg_relation_size('conv_members')) / 8192 as size`,
  )) as [{ size: number }];
  expect(pages(await plan(ben, 'select * from my_inbox()'))).toBeLessThan(size * 3);
});
