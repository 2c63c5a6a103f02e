/*
 * Checks what the database functions for discovery return to different people, and how a calendar
 * event shows in somebody's status. Anna makes all the channels, communities and events, so what
 * hides her hides everything. The tests run in order on the same data: later ones rely on Ben's
 * answers to events and on changes made before them.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Person, startBackend } from '../support/backend.ts';

const backend = await startBackend();
afterAll(backend.stop);
const { anna, ben, stranger, sql } = backend;
let hike: string;

beforeAll(async () => {
  for (const [name, is_public] of [
    ['Music today', true],
    ['Party politics', true],
    ['Secret music', false],
  ] as const) {
    const made = await anna.client
      .from('conversations')
      .insert({ type: 'channel', name, is_public })
      .select('id')
      .single()
      .throwOnError();
    await anna.client
      .from('conv_members')
      .insert({ conversation_id: made.data.id, user_id: anna.id })
      .throwOnError();
    await anna.client
      .from('communities')
      .insert({ name: `${name} fans`, is_public })
      .throwOnError();
    // The private channel also gets a coming event. "Secret gig" must stay out of the lists just
    // as the channel does.
    if (!is_public)
      await sql(
        `insert into events (creator_id, conversation_id, title, starts_at) values ($1, $2, 'Secret gig', now() + '1 day')`,
        [anna.id, made.data.id],
      );
  }
  const events = await sql<{ id: string }>(
    `insert into events (creator_id, title, starts_at) values ($1, 'Hike', now() + '1 day'), ($1, 'Past hike', now() - interval '1 day') returning id`,
    [anna.id],
  );
  hike = events[0]!.id;
  // The pattern fits both "Hike" and "Past hike", so Ben goes to both.
  await sql(
    `insert into event_attendees (event_id, user_id, rsvp) select id, $1, 'yes' from events where title like '%ike'`,
    [ben.id],
  );
  // Everybody gets the same interests, so "Music today" is an interest for the stranger while
  // "Party politics" is not.
  await sql(`update users set interests = '{Music,Art}'`);
});

/**
 * Sorted by title, so the tests check what is in the list and not its ranking.
 */
const trending = async (by: Person) =>
  (await by.client.rpc('discover_trending').throwOnError()).data.map(({ title }) => title).sort();
const forYou = async (by: Person) =>
  Object.fromEntries(
    (await by.client.rpc('discover_for_you').throwOnError()).data.map(({ title, reason }) => [title, reason]),
  );

test('what trends is open to everybody and still to come', async () => {
  expect(await trending(stranger)).toEqual([
    'Hike',
    'Music today',
    'Music today fans',
    'Party politics',
    'Party politics fans',
  ]);
});

test('picks go by interests, then by what one joined, and leave out where one is already', async () => {
  expect(await forYou(stranger)).toEqual({
    'Music today': 'interest',
    'Music today fans': 'interest',
    'Party politics': 'other',
    'Party politics fans': 'other',
    Hike: 'other',
  });
  // Anna made everything here, so nothing is left to suggest to her.
  expect(await forYou(anna)).toEqual({});
  // Ben no longer goes to the hike, so it can be suggested to him again. His answer to "Past hike"
  // stays and makes the reason "history".
  await sql('delete from event_attendees where event_id = $1', [hike]);
  expect((await forYou(ben)).Hike).toBe('history');
  // With history switched off the hike is still suggested, but for no personal reason.
  await sql('update users set personalize_with_history = false where id = $1', [ben.id]);
  expect((await forYou(ben)).Hike).toBe('other');
});

test('who follows their calendar is in a meeting during an event that they go to', async () => {
  // Ben's answer to this event is still stored, so moving its start to five minutes ago puts him
  // in the middle of it.
  await sql(`update events set starts_at = now() - interval '5 minutes' where title = 'Past hike'`);
  await ben.client.from('users').update({ auto_status_based_on_calendar: true }).eq('id', ben.id);
  const { data } = await anna.client.from('users').select('live_status').eq('id', ben.id).single();
  expect(data!.live_status).toMatchObject({ status: 'in_meeting' });
});

test('nothing shows of somebody who blocked me, or who keeps out of indexes', async () => {
  await anna.client.from('blocks').insert({ blocker_id: anna.id, blocked_id: ben.id });
  expect([await trending(ben), await forYou(ben)]).toEqual([[], {}]);
  // The block only concerned Ben. For the stranger the same emptiness comes from Anna's own
  // setting.
  await anna.client.from('users').update({ exclude_from_indexing: true }).eq('id', anna.id);
  expect([await trending(stranger), await forYou(stranger)]).toEqual([[], {}]);
});
