/*
 * Holds what a trip is made of: the trip, its participants and their answers, legs, stays, packing
 * list, expenses and photos. The trip comes first, since the other rows carry its id as trip_id.
 * The lists hand out rows that are ready to show, with answers typed, amounts as numbers and
 * packing sorted. Single rows are then changed or deleted by their own id, except participants,
 * who are found by trip and user together.
 */
import { readPages } from '@/lib/backend/pages';
import { changed, made, madeRow, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import type { Tables } from '@/lib/database.types';
import type { UserBrief } from '@/queries/people/people';

export type TripRsvp = 'invited' | 'yes' | 'maybe' | 'no';
export type TripRow = Tables<'trips'>;
/**
 * The answer isn't a column of the trip; listMyTrips works it out for the person who asks.
 */
export type MyTrip = TripRow & { my_rsvp: TripRsvp };
export type TripFields = Pick<TripRow, 'title' | 'destination' | 'starts_on' | 'ends_on' | 'notes'>;

export interface TripParticipantRow {
  user_id: string;
  rsvp: TripRsvp;
  /**
   * Null when the join finds no user that may be read, so a participant can appear without a name.
   */
  user: UserBrief | null;
}

export type TripLegRow = Tables<'trip_legs'>;
export type LegFields = Pick<TripLegRow, 'kind' | 'from_place' | 'to_place' | 'starts_at' | 'details'>;
export type TripStayRow = Tables<'accommodations'>;
/**
 * Whatever else the table has belongs to the form; the ids are set by addStay and the caller.
 */
type StayFields = Omit<TripStayRow, 'id' | 'trip_id'>;
export type PackingItemRow = Tables<'packing_list_items'>;
export type TripExpenseRow = Tables<'trip_expenses'>;
export type ExpenseFields = Pick<
  TripExpenseRow,
  'paid_by' | 'amount' | 'currency' | 'description' | 'split_among'
>;
export type TripPhotoRow = Tables<'trip_photos'>;

/** The trips that I organize or was asked to: by their first day, those without one last. */
export async function listMyTrips(me: string): Promise<MyTrip[]> {
  // Neither read depends on the other, so they run together and are matched by trip id afterwards.
  const [trips, answers] = await Promise.all([
    unwrap(
      supabase
        .from('trips')
        .select()
        .order('starts_on', { nullsFirst: false })
        .order('created_at', { ascending: false }),
    ),
    unwrap(supabase.from('trip_participants').select('trip_id, rsvp').eq('user_id', me)),
  ]);
  const answerTo = new Map(answers.map(({ trip_id, rsvp }) => [trip_id, rsvp as TripRsvp]));
  // The organizer counts as 'yes' even against a stored row. For others the stored answer holds,
  // and a trip without one counts as 'invited': with only a 'maybe' for trip A, A gives 'maybe'
  // and B gives 'invited'.
  return trips.map((trip) => ({
    ...trip,
    my_rsvp: trip.organizer_id === me ? 'yes' : (answerTo.get(trip.id) ?? 'invited'),
  }));
}

export const getTrip = (id: string) => unwrap(supabase.from('trips').select().eq('id', id).maybeSingle());

/** Gives the new trip's id. */
export async function createTrip(me: string, fields: TripFields, id?: string): Promise<string> {
  // Unwrapped at once, because the participant's row below needs the id of the stored trip.
  const trip = await unwrap(
    madeRow(
      id,
      supabase
        .from('trips')
        .insert({ ...fields, id, title: fields.title.trim() })
        .select('id')
        .single(),
    ),
  );
  // The trip is there whether or not this arrives, and its organizer counts as going without the row.
  await supabase.from('trip_participants').insert({ trip_id: trip.id, user_id: me, rsvp: 'yes' });
  return trip.id;
}

export const updateTrip = (id: string, patch: Partial<TripFields>) =>
  changed(supabase.from('trips').update(patch).eq('id', id).select('id'));

export const deleteTrip = (id: string) => changed(supabase.from('trips').delete().eq('id', id).select('id'));

export async function listParticipants(tripId: string): Promise<TripParticipantRow[]> {
  // The join names the foreign key to follow, which ties `user` to the participant's own user_id.
  const rows = await unwrap(
    supabase
      .from('trip_participants')
      .select(
        'user_id, rsvp, user:users!trip_participants_user_id_fkey(id, username, display_name, avatar_url)',
      )
      .eq('trip_id', tripId)
      .order('joined_at'),
  );
  return rows.map((row) => ({ ...row, rsvp: row.rsvp as TripRsvp }));
}

/** Whoever is on the trip already keeps their answer. */
export async function inviteToTrip(tripId: string, me: string, userIds: string[]) {
  // Nobody to invite means no request, but the caller can still look at `error` as after a real
  // one.
  if (!userIds.length) return { error: null };
  // Rows whose trip and user are already stored are skipped, not overwritten. If Ada has said
  // 'yes' and Ben is new, inviting both adds Ben as 'invited' and leaves Ada at 'yes'.
  const rows = userIds.map((user_id) => ({ trip_id: tripId, user_id, rsvp: 'invited', invited_by: me }));
  return supabase
    .from('trip_participants')
    .upsert(rows, { onConflict: 'trip_id,user_id', ignoreDuplicates: true });
}

export const setRsvp = (tripId: string, userId: string, rsvp: TripRsvp) =>
  changed(
    supabase
      .from('trip_participants')
      .update({ rsvp })
      .eq('trip_id', tripId)
      .eq('user_id', userId)
      .select('user_id'),
  );

export const removeParticipant = (tripId: string, userId: string) =>
  changed(
    supabase.from('trip_participants').delete().eq('trip_id', tripId).eq('user_id', userId).select('user_id'),
  );

/**
 * Legs without a start time come last; the position orders those that share a time or have none.
 */
export const listLegs = (tripId: string) =>
  unwrap(
    supabase
      .from('trip_legs')
      .select()
      .eq('trip_id', tripId)
      .order('starts_at', { nullsFirst: false })
      .order('position'),
  );

/**
 * The caller gives the position, and nothing here moves the other legs. The trip id and position
 * stand after the spread, so they win over anything of the same name in the fields.
 */
export const addLeg = (tripId: string, position: number, fields: LegFields, id?: string) =>
  madeRow(
    id,
    supabase
      .from('trip_legs')
      .insert({ ...fields, id, trip_id: tripId, position })
      .select('id')
      .single(),
  );

export const updateLeg = (id: string, fields: Partial<LegFields>) =>
  changed(supabase.from('trip_legs').update(fields).eq('id', id).select('id'));

export const deleteLeg = (id: string) =>
  changed(supabase.from('trip_legs').delete().eq('id', id).select('id'));

export const listStays = (tripId: string) =>
  unwrap(
    supabase.from('accommodations').select().eq('trip_id', tripId).order('check_in', { nullsFirst: false }),
  );

export const addStay = (tripId: string, fields: StayFields, id?: string) =>
  made(supabase.from('accommodations').insert({ ...fields, id, trip_id: tripId }));

export const updateStay = (id: string, fields: Partial<StayFields>) =>
  changed(supabase.from('accommodations').update(fields).eq('id', id).select('id'));

export const deleteStay = (id: string) =>
  changed(supabase.from('accommodations').delete().eq('id', id).select('id'));

/** What is still to be packed comes first. */
export async function listPacking(tripId: string): Promise<PackingItemRow[]> {
  const items = await unwrap(supabase.from('packing_list_items').select().eq('trip_id', tripId));
  // False counts as 0 and true as 1, so an unpacked item against a packed one gives -1 and goes
  // first. Two in the same state give 0, and the `||` goes on to compare their names.
  return items.sort((a, b) => Number(a.packed) - Number(b.packed) || a.item.localeCompare(b.item));
}

/** Without an owner the item is the group's. */
export const addPackingItem = (tripId: string, ownerId: string | null, item: string, id?: string) =>
  unwrap(
    madeRow(
      id,
      supabase
        .from('packing_list_items')
        .insert({ id, trip_id: tripId, user_id: ownerId, item: item.trim() })
        .select('id')
        .single(),
    ),
  );

export const togglePacked = (id: string, packed: boolean) =>
  changed(supabase.from('packing_list_items').update({ packed }).eq('id', id).select('id'));

export const deletePackingItem = (id: string) =>
  changed(supabase.from('packing_list_items').delete().eq('id', id).select('id'));

/** Every cost, the newest first: the balances are only right with all of them. */
export async function listExpenses(tripId: string): Promise<TripExpenseRow[]> {
  // Costs with the same paid_at need the id as a second key. Without a fixed order among them, a
  // row at the border of two pages could be read twice or not at all.
  const rows = await unwrap(
    readPages((from, to) =>
      supabase
        .from('trip_expenses')
        .select()
        .eq('trip_id', tripId)
        .order('paid_at', { ascending: false })
        .order('id')
        .range(from, to),
    ),
  );
  // Makes the amount a number even if it arrives as text: '12.50' becomes 12.5, so that sums add
  // up instead of joining strings.
  return rows.map((row) => ({ ...row, amount: Number(row.amount) }));
}

/**
 * The callback lets madeRow bring an `earlier` expense to these fields, which matters when they
 * were edited between two tries.
 */
export const addExpense = (tripId: string, fields: ExpenseFields, id?: string) =>
  madeRow(
    id,
    supabase
      .from('trip_expenses')
      .insert({ ...fields, id, trip_id: tripId })
      .select('id')
      .single(),
    (earlier) => updateExpense(earlier, fields),
  );

export const updateExpense = (id: string, fields: Partial<ExpenseFields>) =>
  changed(supabase.from('trip_expenses').update(fields).eq('id', id).select('id'));

export const deleteExpense = (id: string) =>
  changed(supabase.from('trip_expenses').delete().eq('id', id).select('id'));

/**
 * Only the newest photos up to the limit; older ones are left out without a sign of it.
 */
export const listTripPhotos = (tripId: string, limit = 60) =>
  unwrap(
    supabase
      .from('trip_photos')
      .select()
      .eq('trip_id', tripId)
      .order('uploaded_at', { ascending: false })
      .limit(limit),
  );

export const addTripPhoto = (tripId: string, url: string, id?: string) =>
  made(supabase.from('trip_photos').insert({ id, trip_id: tripId, url }));

export const deleteTripPhoto = (id: string) =>
  changed(supabase.from('trip_photos').delete().eq('id', id).select('id'));
