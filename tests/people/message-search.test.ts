/*
 * Tests the database function that searches messages: order, paging, case, signs, speed and
 * privacy. Some 6000 numbered messages are written by SQL, so the expected results can be worked
 * out from the numbers alone. `numbersFound` follows the pages and turns the texts back into
 * numbers, to compare with `multiples`. The last test hides messages and locks a chat for Anna, so
 * it has to come after those that search as her.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Person, startBackend } from '../support/backend.ts';

const backend = await startBackend();
afterAll(backend.stop);
const { anna, ben, stranger, sql } = backend;

// One long chat and many short ones, so that a search goes through all of its stretches.
beforeAll(async () => {
  // Makes 41 groups, from "Group 0" to "Group 40". `unnest` gives two member rows for each, one
  // for Anna and one for Ben.
  await sql(
    `with made as (
       insert into conversations (type, name, created_by) select 'group', 'Group ' || n, $1 from generate_series(0, 40) n returning id
     ) insert into conv_members (conversation_id, user_id) select id, unnest($2::uuid[]) from made`,
    [anna.id, [anna.id, ben.id]],
  );
  // Without this the table's own triggers would run for each of the 6000 rows. Foreign keys are
  // still checked, as `user` leaves out the internal triggers.
  await sql('alter table messages disable trigger user');
  // Message n is n minutes old, so number 1 is the newest. Number 7 goes to Group 0, while number
  // 10 goes to Group 2, as 10 / 5 % 41 = 2. Every 97th also says "needle", up to 97 × 61 = 5917.
  await sql(
    `insert into messages (conversation_id, sender_id, content, created_at)
     select c.id, $1, concat('word ', n, case when n % 97 = 0 then ' needle' end), now() - n * interval '1 minute'
     from generate_series(1, 6000) n join conversations c on c.name = 'Group ' || case when n % 5 = 0 then n / 5 % 41 else 0 end`,
    [ben.id],
  );
  await sql('alter table messages enable trigger user');
});

async function numbersFound(by: Person, q: string, pages = 10) {
  const numbers: number[] = [];
  let before: string | undefined;
  // `pages` is an upper limit, so a cursor that never moves on can't keep the test running for
  // ever.
  while (pages-- > 0) {
    const { data } = await by.client.rpc('search_my_messages', { q, before }).throwOnError();
    numbers.push(...data.map(({ content }) => Number(content.split(' ')[1])));
    // A full page holds 30, so a shorter one is the last. Otherwise the time of its oldest message
    // is where the next page begins.
    if (data.length < 30) break;
    before = data.at(-1)!.created_at;
  }
  return numbers;
}

const multiples = (of: number, count: number) => Array.from({ length: count }, (_, i) => (i + 1) * of);

test('common and rare words alike come newest first, page after page, none missing and none twice', async () => {
  expect(await numbersFound(anna, 'WORD', 3)).toEqual(multiples(1, 90));
  // The 61 hits fill two pages and leave one for the third, so this crosses both page borders.
  expect(await numbersFound(anna, 'needle')).toEqual(multiples(97, 61));
  expect(await numbersFound(anna, 'word 5999')).toEqual([5999]);
  // The stranger is in none of the groups.
  expect(await numbersFound(stranger, 'word')).toEqual([]);
});

test('two characters are found long ago too, whatever stands around them', async () => {
  const texts = [
    'qz',
    'aQZb',
    'qz!',
    'qz_',
    'qz%',
    'qz\\',
    'qz\nnext',
    'éqzé',
    'qz 🙂',
    `${'long '.repeat(500)}qz`,
    '我们在北京见',
    'Что?!',
  ];
  await sql('alter table messages disable trigger user');
  // `n` counts from 1, so the texts are 101 days old and more. That is far behind the 6000 minutes
  // above, and newest first is the order of the array.
  await sql(
    `insert into messages (conversation_id, sender_id, content, created_at)
     select c.id, $1, text, now() - (100 + n) * interval '1 day'
     from conversations c, unnest($2::text[]) with ordinality as old (text, n) where c.name = 'Group 0'`,
    [ben.id, texts],
  );
  await sql('alter table messages enable trigger user');
  const found = async (q: string) =>
    (await anna.client.rpc('search_my_messages', { q }).throwOnError()).data.map(({ content }) => content);
  // The last two texts hold no "qz", all the others do.
  expect(await found('qz')).toEqual(texts.slice(0, -2));
  expect(await found('🙂')).toEqual(['qz 🙂']);
  expect(await found('北京')).toEqual(['我们在北京见']);
  expect(await found('在北京见')).toEqual(['我们在北京见']);
  expect(await found('чТ')).toEqual(['Что?!']);
  expect(await found('?!')).toEqual(['Что?!']);
  // The search is for z and one backslash. Neither this nor the percent sign below may act as a
  // wildcard or an escape.
  expect(await found('z\\')).toEqual(['qz\\']);
  expect(await found('z%')).toEqual(['qz%']);
});

test('signs are meant as they stand, and words that repeat themselves cost no more than others', async () => {
  const chat = (await stranger.client.rpc('resolve_dm', { other_user: ben.id })).data!;
  const texts = ['İstanbul', 'a.*b [x] (y|z) ^$ {2} \\d+?', ...Array(15).fill('a'.repeat(100_000))];
  await stranger.client
    .from('messages')
    .insert(texts.map((content) => ({ conversation_id: chat, sender_id: stranger.id, content })))
    .throwOnError();
  const found = async (q: string) =>
    (await stranger.client.rpc('search_my_messages', { q }).throwOnError()).data.map(
      ({ content }) => content,
    );
  expect(await found('istanbul')).toEqual([texts[0]]);
  // Read as a pattern, `a.*` would also fit the long rows of a's. Only the text that holds these
  // very signs may come back.
  for (const q of ['a.*', '[x]', '(y|', '^$ {2} \\d+?']) expect(await found(q)).toEqual([texts[1]]);

  const quickest = async (q: string) => {
    const times: number[] = [];
    for (let i = 0; i < 5; i++) {
      const began = performance.now();
      await found(q);
      times.push(performance.now() - began);
    }
    // The best of five runs counts, so that a short load on the machine doesn't decide the test.
    return Math.min(...times);
  };
  // 99 times a and then b nearly fits at almost every place in the long texts, but never does.
  // Comparing with an ordinary word keeps the limit independent of how fast the machine is.
  expect(await quickest(`${'a'.repeat(99)}b`)).toBeLessThan(5 * (await quickest('harbour')));
});

test('what I deleted for myself isn’t found, nor anything in a chat that I locked', async () => {
  await sql(
    `insert into message_hides (user_id, message_id, conversation_id)
     select $1, id, conversation_id from messages where content in ('word 97 needle', 'word 5917 needle')`,
    [anna.id],
  );
  // The two hidden messages are the first and the last of the 61, which is what `slice` cuts off.
  expect(await numbersFound(anna, 'needle')).toEqual(multiples(97, 61).slice(1, -1));
  await sql(
    `insert into user_pin_codes (user_id, conversation_id, pin_hash) select $1, id, 'x' from conversations where name = 'Group 0'`,
    [anna.id],
  );
  // Outside Group 0 are only numbers that divide by 5, so the needles left divide by 485. The
  // twelfth is 5820, the last below 6000.
  expect(await numbersFound(anna, 'needle')).toEqual(multiples(485, 12));
  // Hiding and locking were Anna's, so Ben still finds all of them.
  expect(await numbersFound(ben, 'needle')).toHaveLength(61);
});
