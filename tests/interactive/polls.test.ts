/*
 * Runs polls and checklists through the backend's own functions, signed in as different people,
 * and checks what each of them gets back. Anna makes every poll and list in one shared group with
 * Ben and Cleo, while the stranger stays outside. Nearly all calls go through a person's client,
 * so that person's rights apply; direct SQL serves only to move a closing time. Each test makes
 * its own poll or list, so votes do not mix, though the messages pile up in the chat.
 */
import { afterAll, describe, expect, test } from 'vitest';
import type { Json } from '@/lib/database.types';
import { type Person, startBackend } from '../support/backend.ts';

// Polls and checklists: what each person may see and do, as the cards in a chat rely on it.

const backend = await startBackend();
afterAll(backend.stop);
const { anna, ben, stranger, sql, person } = backend;
const cleo = await person('cleo');

const chat = await (async () => {
  const { data } = await anna.client
    .from('conversations')
    .insert({ type: 'group', name: 'Dinner' })
    .select('id')
    .single();
  await anna.client.from('conv_members').insert(
    [anna, ben, cleo].map((who) => ({
      conversation_id: data!.id,
      user_id: who.id,
      role: who === anna ? 'admin' : 'member',
    })),
  );
  return data!.id;
})();

/**
 * `votes` is null while the results are hidden from the reader, and `voters` is null in an
 * anonymous poll, even where the votes are counted.
 */
interface Option {
  id: string;
  text: string;
  votes: number | null;
  voters: { id: string }[] | null;
}
interface View {
  options: Option[];
  my_option_ids: string[];
  total_voters: number;
  closed: boolean;
  correct_option_id: string | null;
  explanation: string | null;
  results_visible: boolean;
}

/**
 * The default options are untidy on purpose: ' Salad ' is trimmed and the blank one dropped, which
 * leaves Soup and Salad as `first` and `second`. A refusal is thrown, and the cases about invalid
 * polls rely on that.
 */
async function poll(settings: Record<string, Json> = {}, options = ['Soup', ' Salad ', '']) {
  const { data, error } = await anna.client.rpc('send_poll', {
    p_conversation_id: chat,
    p_question: ' What shall we eat? ',
    p_options: options,
    p_settings: settings,
  });
  if (error) throw error;
  const { poll_id: id, message_id } = data as { poll_id: string; message_id: string };
  const [first, second] = (await see(anna, id))!.options.map((option) => option.id) as [string, string];
  return { id, message_id, first, second };
}

/**
 * For someone who may not see the poll the list is empty, so this gives undefined.
 */
async function see({ client }: Person, id: string): Promise<View | undefined> {
  const { data } = await client.rpc('get_poll_views', { p_poll_ids: [id] });
  return (data as unknown as View[])[0];
}

/**
 * Sends the whole choice, not a change to it: calling it with no options takes the vote back.
 */
const vote = ({ client }: Person, id: string, ...options: string[]) =>
  client.rpc('vote_poll', { p_poll_id: id, p_option_ids: options });
const counts = (view?: View) => view?.options.map((option) => option.votes);

describe('polls', () => {
  test('a poll is a message with its options, for members only', async () => {
    const { id, message_id } = await poll();
    const columns = 'content, polls(id, question, poll_options(text, position), poll_votes(option_id))';
    const read = ({ client }: Person) =>
      client.from('messages').select(columns).eq('id', message_id).maybeSingle();
    expect((await read(ben)).data).toEqual({
      content: '📊 What shall we eat?',
      polls: {
        id,
        question: 'What shall we eat?',
        poll_options: [
          { text: 'Soup', position: 0 },
          { text: 'Salad', position: 1 },
        ],
        poll_votes: [],
      },
    });
    expect((await read(stranger)).data).toBeNull();
    expect(await see(stranger, id)).toBeUndefined();
  });

  // Ben moves from Soup to Salad, giving [0, 1], and his attempt at both is refused. Cleo's vote
  // for Salad makes two voters. Once Ben withdraws, the count is [0, 1] again, now with Cleo's
  // vote alone.
  test('a vote is one choice, replaced or taken back as a whole', async () => {
    const { id, first, second } = await poll();
    await vote(ben, id, first);
    const { data } = await vote(ben, id, second);
    expect(counts(data as unknown as View)).toEqual([0, 1]);
    expect((await vote(ben, id, first, second)).error?.message).toMatch(/one option/);
    expect((await vote(stranger, id, first)).error).toBeTruthy();
    await vote(cleo, id, second);
    expect(await see(anna, id)).toMatchObject({ total_voters: 2, my_option_ids: [] });
    await vote(ben, id);
    expect(counts(await see(anna, id))).toEqual([0, 1]);
  });

  test('several options count as one person', async () => {
    const { id, first, second } = await poll({ multi: true });
    await vote(ben, id, first, second);
    expect(await see(anna, id)).toMatchObject({ total_voters: 1 });
    expect(counts(await see(anna, id))).toEqual([1, 1]);
  });

  test('a final vote stays', async () => {
    const { id, first, second } = await poll({ revote: false });
    await vote(ben, id, first);
    expect((await vote(ben, id, second)).error).toBeTruthy();
    expect((await vote(ben, id)).error).toBeTruthy();
    // Repeating the same choice changes nothing and is accepted, so a resent vote does not fail.
    expect((await vote(ben, id, first)).error).toBeNull();
    expect(counts(await see(anna, id))).toEqual([1, 0]);
  });

  test('anonymous votes name nobody, not even in the table', async () => {
    const { id, first } = await poll({ anonymous: true });
    await vote(ben, id, first);
    expect((await see(anna, id))!.options[0]).toMatchObject({ votes: 1, voters: null });
    // Even Anna, who made the poll, gets no rows here, although the view above has just counted
    // one vote.
    expect((await anna.client.from('poll_votes').select('user_id').eq('poll_id', id)).data).toEqual([]);
  });

  test('hidden results show to who asked, and to all when the poll is closed', async () => {
    const { id, first } = await poll({ hide_results: true });
    await vote(ben, id, first);
    // Having voted does not open the results to Ben; he sees them only after Anna has closed the
    // poll.
    expect(counts(await see(ben, id))).toEqual([null, null]);
    expect(counts(await see(anna, id))).toEqual([1, 0]);
    expect((await ben.client.rpc('close_poll', { p_poll_id: id })).error).toBeTruthy();
    expect((await anna.client.rpc('close_poll', { p_poll_id: id })).error).toBeNull();
    expect(counts(await see(ben, id))).toEqual([1, 0]);
    expect((await vote(cleo, id, first)).error?.message).toMatch(/closed/);
  });

  test('a poll closes by itself', async () => {
    const { id, first } = await poll({ closes_at: new Date(Date.now() + 60_000).toISOString() });
    // The poll is made with a valid closing time, which is then moved into the past. It counts as
    // closed without any call to `close_poll`.
    await sql(`update polls set closes_at = now() - interval '1 second' where id = $1`, [id]);
    expect(await see(ben, id)).toMatchObject({ closed: true });
    expect((await vote(ben, id, first)).error?.message).toMatch(/closed/);
  });

  test('the answer of a quiz shows to those who have answered', async () => {
    const { id, first, second } = await poll({
      quiz: true,
      correct_index: 1,
      explanation: 'It is green',
      multi: true,
    });
    expect(await see(ben, id)).toMatchObject({ correct_option_id: null, explanation: null });
    // The cast gets the column name past the client's types, so the question reaches the database.
    // It answers 42501, Postgres's code for a missing privilege.
    const column = await ben.client
      .from('polls')
      .select('correct_option_id' as 'id')
      .eq('id', id);
    expect(column.error?.code).toBe('42501');
    // A wrong answer reveals the right one too: `correct_index` 1 counts from zero and means
    // `second`. From then on Ben's vote is fixed, even though the poll allows several options.
    await vote(ben, id, first);
    expect(await see(ben, id)).toMatchObject({ correct_option_id: second, explanation: 'It is green' });
    expect((await vote(ben, id, second)).error).toBeTruthy();
    expect(await see(cleo, id)).toMatchObject({ correct_option_id: null });
  });

  test('members add options where they may, up to twelve', async () => {
    const add = (who: Person, id: string, text: string) =>
      who.client.rpc('add_poll_option', { p_poll_id: id, p_text: text });
    const closed = await poll();
    expect((await add(ben, closed.id, 'Cake')).error).toBeTruthy();
    const open = await poll({ add_options: true });
    expect((await add(ben, open.id, ' soup ')).error?.message).toBe('Each option must be different.');
    // Sent all at once to show that the limit holds when additions race. Two options exist
    // already, so ten of the twelve fit and two are refused.
    const tries = await Promise.all(Array.from({ length: 12 }, (_, i) => add(ben, open.id, `Cake ${i}`)));
    expect(tries.filter(({ error }) => !error)).toHaveLength(10);
    expect((await see(anna, open.id))!.options).toHaveLength(12);
  });

  // Each case lies just past a rule: with two options, for example, the valid answers are 0 and 1,
  // so 2 is refused.
  test.each([
    ['one option', ['Soup'], {}],
    ['thirteen options', Array.from({ length: 13 }, (_, i) => `${i}`), {}],
    ['a quiz without its answer', ['a', 'b'], { quiz: true }],
    ['an answer that is no option', ['a', 'b'], { quiz: true, correct_index: 2 }],
  ])('%s makes no poll and leaves no message', async (_, options, settings) => {
    // Asks for the exact number of messages without fetching the rows.
    const count = async () =>
      (await anna.client.from('messages').select('id', { count: 'exact', head: true })).count;
    const before = await count();
    await expect(poll(settings, options)).rejects.toBeTruthy();
    expect(await count()).toBe(before);
  });

  test('every change moves the row that open cards watch', async () => {
    const { id, first } = await poll({ add_options: true });
    const changed = async () =>
      (await ben.client.from('polls').select('updated_at').eq('id', id).single()).data!.updated_at;
    const times = [await changed()];
    // The changes are functions so that each starts only after the time before it was read. One
    // reading at first and three after changes make four different times.
    for (const change of [
      () => vote(ben, id, first),
      () => ben.client.rpc('add_poll_option', { p_poll_id: id, p_text: 'Cake' }),
      () => anna.client.rpc('close_poll', { p_poll_id: id }),
    ]) {
      await change();
      times.push(await changed());
    }
    expect(new Set(times).size).toBe(4);
  });
});

describe('checklists', () => {
  interface List {
    id: string;
    can_tick: boolean;
    can_add: boolean;
    items: { id: string; text: string; done_at: string | null; done_by: { id: string } | null }[];
  }
  // The blank item is dropped, which leaves Milk and Eggs.
  async function checklist(settings: Record<string, Json> = {}) {
    const { data, error } = await anna.client.rpc('send_checklist', {
      p_conversation_id: chat,
      p_title: 'Shopping',
      p_items: ['Milk', ' ', 'Eggs'],
      p_settings: settings,
    });
    if (error) throw error;
    return (data as { message_id: string }).message_id;
  }
  const read = async ({ client }: Person, message: string) =>
    (
      (await client.rpc('get_checklists_for_messages', { p_message_ids: [message] }))
        .data as unknown as List[]
    )[0];

  test('others tick, but add only where they may', async () => {
    const message = await checklist();
    const list = (await read(ben, message))!;
    expect(list).toMatchObject({
      can_tick: true,
      can_add: false,
      items: [{ text: 'Milk' }, { text: 'Eggs' }],
    });
    // `p_done` is the state wanted, not a flip. Cleo can therefore clear the tick that Ben has
    // set.
    const tick = (who: Person, p_done: boolean) =>
      who.client.rpc('toggle_checklist_item', { p_item_id: list.items[0]!.id, p_done });
    expect((await tick(stranger, true)).error).toBeTruthy();
    expect((await tick(ben, true)).data).toMatchObject({
      items: [{ done_by: { id: ben.id } }, { done_at: null }],
    });
    expect((await tick(cleo, false)).data).toMatchObject({ items: [{ done_by: null }, {}] });
    // The caller chooses the item's id, and both of Anna's tries carry the same one. The second
    // try succeeds and the list still has three items, with Tea in it once.
    const tea = { p_checklist_id: list.id, p_text: 'Tea', p_item_id: crypto.randomUUID() };
    const add = (who: Person) => who.client.rpc('add_checklist_item', tea);
    expect((await add(ben)).error).toBeTruthy();
    // The answer to the first try got lost.
    await add(anna);
    expect((await add(anna)).data).toMatchObject({ items: [{}, {}, { text: 'Tea' }] });
    expect(await read(stranger, message)).toBeUndefined();
  });

  // Ben can still read the list; only ticking is closed to him.
  test('a list of one’s own is ticked by its maker alone', async () => {
    const list = (await read(ben, await checklist({ others_can_tick: false })))!;
    const tick = { p_item_id: list.items[0]!.id, p_done: true };
    expect((await ben.client.rpc('toggle_checklist_item', tick)).error).toBeTruthy();
    expect((await anna.client.rpc('toggle_checklist_item', tick)).error).toBeNull();
  });
});
