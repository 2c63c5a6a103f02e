/*
 * Checks what each kind of person may do with a trip: the organizer, a traveller, somebody invited
 * who hasn't accepted, somebody who left and a stranger. Most tests start from `plan`, which
 * builds Anna's trip with one entry of each sort, records Ben's answer and leaves the phone with
 * Ben. `contents` reads the five lists, so that a trip can be counted or compared as a whole. Rows
 * stay in the shared backend between tests, so each test works on trips of its own.
 */
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { settleUp } from '@/components/everyday/trips/settleUp';
import * as trips from '@/queries/everyday/trips';
import { startBackend } from '../support/backend.ts';
import { as } from '../support/phone.ts';
import { allowed, refused } from './answers.ts';

vi.mock('@/lib/backend/supabase', () => import('../support/phone.ts'));

const backend = await startBackend();
afterAll(backend.stop);
const { anna, ben, stranger, sql } = backend;

beforeEach(() => as(anna));

/**
 * The spaces around the title are meant to go: a later test reads it back as "Lisbon".
 */
const FIELDS = { title: ' Lisbon ', destination: null, starts_on: null, ends_on: null, notes: null };
const LEG = { kind: 'car', from_place: 'Here', to_place: null, starts_at: null, details: {} };
const STAY = { name: 'Hut', address: null, check_in: null, check_out: null, booking_ref: null };
const PHOTO = `${backend.url}/storage/v1/object/public/chat-media/a/b.jpg`;
/**
 * 10.01 doesn't halve into whole cents, so splitting it between two people also tests the
 * rounding.
 */
const costOf = (paid_by: string, ...split_among: string[]) => ({
  paid_by,
  split_among,
  amount: 10.01,
  currency: 'EUR',
  description: null,
});

/** Anna's trip with one of everything, and Ben's answer to it. Ben holds the phone afterwards. */
async function plan(answer: trips.TripRsvp) {
  // Anna must hold the phone when this is called, as the trip is created in her name. A test that
  // plans twice has to switch back to her in between.
  const id = await trips.createTrip(anna.id, FIELDS);
  await allowed(trips.inviteToTrip(id, anna.id, [ben.id]));
  await allowed(trips.addLeg(id, 0, LEG));
  await allowed(trips.addStay(id, STAY));
  await trips.addPackingItem(id, anna.id, 'Passport');
  await allowed(trips.addExpense(id, costOf(anna.id, anna.id, ben.id)));
  await allowed(trips.addTripPhoto(id, PHOTO));
  // The names follow the order in `contents`. `map` loses the fixed length of five, which the cast
  // puts back.
  const [leg, stay, item, cost, photo] = (await contents(id)).map((rows) => rows[0]!.id) as [
    string,
    string,
    string,
    string,
    string,
  ];
  as(ben);
  await allowed(trips.setRsvp(id, ben.id, answer));
  return { id, leg, stay, item, cost, photo };
}

/**
 * The order matters to callers, which pick the lists apart by position.
 */
const contents = (id: string) =>
  Promise.all([
    trips.listLegs(id),
    trips.listStays(id),
    trips.listPacking(id),
    trips.listExpenses(id),
    trips.listTripPhotos(id),
  ]);

// `sees` is the number of rows in each list that the person gets to read: an invitation shows the
// whole trip even before or without a yes, and a stranger sees none of it. In the stranger's case
// the answer is still Ben's.
test.each([
  ['somebody who has not answered', ben, 'invited', 1],
  ['somebody who can’t go', ben, 'no', 1],
  ['a stranger', stranger, 'yes', 0],
] as const)('%s changes nothing', async (_, person, answer, sees) => {
  const { id, leg, stay, item, cost, photo } = await plan(answer);
  const before = await contents(id);
  as(person);
  expect((await contents(id)).map((rows) => rows.length)).toEqual(Array(5).fill(sees));
  // Anna and Ben are the two participants, so this is 2 or 0.
  expect(await trips.listParticipants(id)).toHaveLength(2 * sees);
  expect(Number(!!(await trips.getTrip(id)))).toBe(sees);

  // Adding to the packing list throws when it fails, so it can't go through `refused` with the
  // others.
  await expect(trips.addPackingItem(id, null, 'Sand')).rejects.toThrow();
  for (const write of [
    trips.updateTrip(id, { title: 'Mine' }),
    trips.deleteTrip(id),
    trips.inviteToTrip(id, person.id, [stranger.id]),
    trips.removeParticipant(id, anna.id),
    trips.setRsvp(id, anna.id, 'no'),
    trips.addLeg(id, 1, LEG),
    trips.updateLeg(leg, { kind: 'bus' }),
    trips.deleteLeg(leg),
    trips.addStay(id, STAY),
    trips.deleteStay(stay),
    trips.togglePacked(item, true),
    trips.deletePackingItem(item),
    trips.addExpense(id, costOf(person.id, anna.id)),
    trips.deleteExpense(cost),
    trips.addTripPhoto(id, PHOTO),
    trips.deleteTripPhoto(photo),
  ])
    await refused(write);
  // A refusal alone doesn't prove that nothing was written, so Anna reads everything again and
  // compares.
  as(anna);
  expect(await contents(id)).toEqual(before);
});

test('a traveller shares the plan and the packing, but not other people’s costs and photos', async () => {
  const { id, leg, stay, item, cost, photo } = await plan('maybe');
  await allowed(trips.updateLeg(leg, { kind: 'bus' }));
  await allowed(trips.updateStay(stay, { name: 'Tent' }));
  await allowed(trips.togglePacked(item, true));
  // Even a traveller can't add a packing item under another person's name.
  await expect(trips.addPackingItem(id, anna.id, 'In her name')).rejects.toThrow();
  await refused(trips.updateExpense(cost, { amount: 1 }));
  await refused(trips.deleteTripPhoto(photo));
  await refused(trips.updateTrip(id, { title: 'Mine' }));
  await refused(trips.inviteToTrip(id, ben.id, [stranger.id]));

  // Anna is named as the one who paid, but Ben enters the cost, and that is what lets him change
  // it below.
  await allowed(trips.addExpense(id, costOf(anna.id, ben.id)));
  await allowed(trips.addTripPhoto(id, PHOTO));
  // Relies on the newest cost and photo coming first, ahead of the ones from `plan`, which Ben may
  // not change.
  const [, , , [ownCost], [ownPhoto]] = await contents(id);
  await allowed(trips.updateExpense(ownCost!.id, { amount: 2 }));
  // By answering no, Ben loses the right to delete even his own cost, since it counts in the
  // others' balances. His photo he may still take back, and the organizer can delete the cost.
  await trips.setRsvp(id, ben.id, 'no');
  await refused(trips.deleteExpense(ownCost!.id));
  await allowed(trips.deleteTripPhoto(ownPhoto!.id));
  as(anna);
  await allowed(trips.deleteExpense(ownCost!.id));
});

test('inviting again keeps an answer, nobody is signed up as going, and who left sees nothing', async () => {
  const { id, cost } = await plan('no');
  as(anna);
  await allowed(trips.inviteToTrip(id, anna.id, [ben.id]));
  expect((await trips.listParticipants(id)).map(({ user, rsvp }) => [user?.username, rsvp])).toEqual([
    ['anna', 'yes'],
    ['ben', 'no'],
  ]);
  // Goes past `inviteToTrip` straight to the table: even the organizer can't enter somebody with a
  // yes they never gave.
  await refused(
    anna.client
      .from('trip_participants')
      .insert({ trip_id: id, user_id: stranger.id, rsvp: 'yes', invited_by: anna.id }),
  );
  as(ben);
  expect((await trips.listMyTrips(ben.id))[0]).toMatchObject({ id, title: 'Lisbon', my_rsvp: 'no' });
  await allowed(trips.removeParticipant(id, ben.id));
  // Five empty lists flatten to one, so this covers the whole trip at once.
  expect((await contents(id)).flat()).toEqual([]);
  as(anna);
  await allowed(trips.deleteTrip(id));
  expect(await sql('select from trip_expenses where id = $1', [cost])).toEqual([]);
});

test('somebody who blocked the organizer can’t be invited', async () => {
  const cleo = await backend.person('cleo');
  // This block can stay, because Cleo appears in no other test.
  await sql('insert into blocks (blocker_id, blocked_id) values ($1, $2)', [cleo.id, anna.id]);
  await refused(trips.inviteToTrip(await trips.createTrip(anna.id, FIELDS), anna.id, [cleo.id]));
});

test('a deleted account leaves the others’ balances as they were', async () => {
  const dora = await backend.person('dora');
  const id = await trips.createTrip(anna.id, FIELDS);
  await trips.inviteToTrip(id, anna.id, [dora.id]);
  as(dora);
  await trips.setRsvp(id, dora.id, 'yes');
  await allowed(trips.addExpense(id, costOf(dora.id, anna.id, dora.id)));
  // The cost outlives the account and still names Dora by her id. Anna owes half of 10.01, which
  // is 5.005 and rounds to 5.01.
  await sql('delete from auth.users where id = $1', [dora.id]);
  as(anna);
  expect(settleUp(await trips.listExpenses(id)).transfers).toEqual([
    { from: anna.id, to: dora.id, amount: 5.01, currency: 'EUR' },
  ]);
});

test('an open invitation goes with a block, a trip that I joined stays', async () => {
  const open = await plan('invited');
  as(anna);
  const joined = await plan('yes');
  await sql('insert into blocks (blocker_id, blocked_id) values ($1, $2)', [ben.id, anna.id]);
  // Ben holds the phone after `plan`, so he is the one reading. Both results are kept and compared
  // only after the block is gone, so that a failed comparison doesn't leave it behind for the next
  // test.
  const seen = [await trips.getTrip(open.id), await trips.getTrip(joined.id)];
  await sql('delete from blocks where blocker_id = $1', [ben.id]);
  expect(seen).toMatchObject([null, { id: joined.id }]);
});

test('a cost names people of the trip, each once; who left can still settle up', async () => {
  const { id, cost } = await plan('yes');
  await refused(trips.addExpense(id, costOf(stranger.id, ben.id)));
  // Anna is named twice, which would charge her two shares out of three.
  await refused(trips.addExpense(id, costOf(ben.id, anna.id, anna.id, ben.id)));
  await allowed(trips.removeParticipant(id, ben.id));
  as(anna);
  await refused(trips.updateExpense(cost, { split_among: [stranger.id] }));
  // Ben has left but was part of the trip, so a payment by him can still be entered. The stranger
  // never was and stays refused.
  await allowed(trips.addExpense(id, costOf(ben.id, anna.id)));
});
