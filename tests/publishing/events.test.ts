/*
 * Checks the event queries against a started backend: who can be invited, who may answer, which
 * events are listed and what a block hides. As in a session, as() sets the person for the calls
 * after it, and makeEvent leaves Anna chosen. The tests share one database, so an event left
 * behind can turn up in the lists of a later test. The chat between Anna and Ben is made once at
 * the start and used throughout.
 */
import { afterAll, expect, test, vi } from 'vitest';
import * as events from '@/queries/publishing/events';
import { startBackend } from '../support/backend.ts';
import { as } from '../support/phone.ts';

vi.mock('@/lib/backend/supabase', () => import('../support/phone.ts'));

const backend = await startBackend();
afterAll(backend.stop);
const { anna, ben, stranger, sql, person } = backend;

/**
 * Negative hours give a time in the past.
 */
const inHours = (hours: number) => new Date(Date.now() + hours * 3_600_000).toISOString();
const chat = (await anna.client.rpc('resolve_dm', { other_user: ben.id })).data!;

async function makeEvent(title: string, hours = 5) {
  as(anna);
  const fields = { title, location_text: null, starts_at: inHours(hours), timezone: null };
  return (await events.createEvent(anna.id, fields)).data!.id;
}

test('invitations reach chat partners who take them, once, and end with the answer', async () => {
  const [shy, blocker] = [await person('shy'), await person('blocker')];
  // The chats come first, so the setting and the block below, not a missing chat, are what make
  // these two unreachable.
  for (const { id } of [shy, blocker]) await anna.client.rpc('resolve_dm', { other_user: id });
  await sql(`update users set allow_event_invites_from = 'contacts_only' where id = $1`, [shy.id]);
  await sql('insert into blocks (blocker_id, blocked_id) values ($1, $2)', [blocker.id, anna.id]);
  const picnic = await makeEvent('Picnic');

  const candidates = await events.listInviteCandidates(picnic);
  // The list has chat partners only, so the stranger is absent, while those who can't be invited
  // still appear, marked false.
  expect(candidates.map((one) => [one.username, one.can_invite])).toEqual([
    ['ben', true],
    ['blocker', false],
    ['shy', false],
  ]);
  // Ben is passed twice, and the list also holds a stranger and Anna herself. Apart from refusals,
  // a single invitation for Ben may come out.
  const outcomes = await events.inviteToEvent(picnic, [
    ben.id,
    ben.id,
    shy.id,
    blocker.id,
    stranger.id,
    anna.id,
  ]);
  expect(outcomes.filter(({ result }) => result !== 'not_accepted')).toEqual([
    { user_id: ben.id, result: 'invited', conversation_id: chat },
  ]);
  expect(await events.inviteToEvent(picnic, [ben.id])).toMatchObject([{ result: 'already' }]);

  as(blocker);
  expect((await events.setRsvp(picnic, blocker.id, 'yes')).error).not.toBeNull();
  as(ben);
  expect(await events.listMyPendingInvites(ben.id)).toMatchObject([
    { inviter_id: anna.id, event: { title: 'Picnic' } },
  ]);
  // An answer can be changed: "no" after "yes" is accepted and is the one that counts below.
  for (const answer of ['yes', 'no'] as const)
    expect((await events.setRsvp(picnic, ben.id, answer)).error).toBeNull();
  expect(await events.listMyPendingInvites(ben.id)).toEqual([]);
  as(anna);
  expect((await events.listInviteCandidates(picnic))[0]!.status).toBe('declined');
  // Anna's list in the next test would otherwise contain this event too, as it lies five hours
  // ahead.
  await events.deleteEvent(picnic);
});

test('my events are those ahead that I made or answered; an invitation lasts a day longer', async () => {
  // Made out of order, so the sorted lists below cannot come from the order of creation. The two
  // past events lie on either side of the 24 hours an invitation lasts: 23 hours ago stays, 25 is
  // gone.
  for (const [title, hours] of [
    ['Later', 9],
    ['Soon', 1],
    ['Begun', -23],
    ['Over', -25],
  ] as const) {
    const id = await makeEvent(title, hours);
    await events.setRsvp(id, anna.id, 'yes');
    await events.inviteToEvent(id, [ben.id]);
    as(stranger);
    await events.setRsvp(id, stranger.id, 'no');
  }
  // Anna both made and answered her events but sees each once. The stranger answered "no" and
  // still has them listed.
  for (const somebody of [anna, stranger]) {
    as(somebody);
    expect((await events.listMyEvents(somebody.id)).map(({ title }) => title)).toEqual(['Soon', 'Later']);
  }
  as(ben);
  expect((await events.listMyPendingInvites(ben.id)).map(({ event }) => event.title)).toEqual([
    'Begun',
    'Soon',
    'Later',
  ]);
});

test('only the maker deletes, nobody answers for another, and the event of a chat stays in it', async () => {
  const id = await makeEvent('Dinner');
  as(ben);
  expect((await events.deleteEvent(id)).error?.message).toBe('Only the person who made it can delete it.');
  expect((await events.setRsvp(id, anna.id, 'no')).error).not.toBeNull();
  await events.setRsvp(id, ben.id, 'yes');

  await sql('update events set conversation_id = $2 where id = $1', [id, chat]);
  // The one attendee is Ben; his attempt to answer for Anna has left no row.
  expect(await events.listAttendees(id)).toHaveLength(1);
  as(stranger);
  expect(await events.getEvent(id)).toBeNull();
  expect(await events.listAttendees(id)).toEqual([]);
  expect((await events.setRsvp(id, stranger.id, 'yes')).error).not.toBeNull();
  // To somebody outside the chat the event looks as if it did not exist, which gives away nothing
  // about it.
  await expect(events.inviteToEvent(id, [ben.id])).rejects.toThrow('no longer exists');
});

test('somebody who is blocked doesn’t learn where their blocker will be', async () => {
  const ex = await person('expartner');
  await ex.client.rpc('resolve_dm', { other_user: anna.id }).throwOnError();
  const party = await makeEvent('Party');
  // Invited before the block, so an existing invitation has to vanish as well.
  await events.inviteToEvent(party, [ex.id]);
  as(ben);
  const fields = { title: 'Concert', location_text: null, starts_at: inHours(5), timezone: null };
  const concert = (await events.createEvent(ben.id, fields)).data!.id;
  as(anna);
  await events.setRsvp(concert, anna.id, 'yes');
  await anna.client.from('blocks').insert({ blocker_id: anna.id, blocked_id: ex.id }).throwOnError();

  as(ex);
  expect(await events.getEvent(party)).toBeNull();
  expect(await events.listMyPendingInvites(ex.id)).toEqual([]);
  await expect(events.inviteToEvent(party, [ben.id])).rejects.toThrow('no longer exists');
  // The concert is Ben's and stays visible, but Anna's attendance must not show in it.
  expect(await events.listAttendees(concert)).toEqual([]);
  // The chat keeps Anna on the list, yet her status reads null although she answered "yes".
  expect(await events.listInviteCandidates(concert)).toMatchObject([{ id: anna.id, status: null }]);
});
