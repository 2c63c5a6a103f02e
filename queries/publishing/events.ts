/*
 * Reads and writes events, the answers to them and the invitations, each with one Supabase query
 * or database function. Most calls go through a result helper: `unwrap` for reads, `changed` for
 * deletes, `madeRow` for a new row. `setRsvp` hands back the plain query, so its caller awaits it
 * and looks at `error`. Lists that are merged or filtered after loading are put in order of start
 * here, with `byStart`.
 */
import { changed, madeRow, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import type { Tables } from '@/lib/database.types';

export type EventRow = Tables<'events'>;
export type Rsvp = 'yes' | 'maybe' | 'no';
export type EventAttendeeRow = Tables<'event_attendees'>;

export interface EventInvite {
  id: string;
  inviter_id: string;
  event: Pick<EventRow, 'id' | 'title' | 'starts_at' | 'all_day' | 'location_text'>;
}

export interface EventInviteCandidate {
  id: string;
  display_name: string | null;
  username: string | null;
  avatar_url: string | null;
  can_invite: boolean;
  /** Where they stand with the event; `null` when they were neither invited nor have answered. */
  status: string | null;
}

export interface EventInviteOutcome {
  user_id: string;
  result: string;
  /** The direct chat with the invited person. */
  conversation_id: string | null;
}

/**
 * Must name every column of `EventRow`, as `getEvent` and `listMyEvents` return the rows under
 * that type.
 */
const EVENT_COLUMNS =
  'id, creator_id, conversation_id, title, description, location_text, starts_at, ends_at, all_day, timezone, cover_image_url, created_at';
const DAY_MS = 86_400_000;

const events = () => supabase.from('events');
/**
 * Compares points in time, not text, so timestamps written with different offsets still sort
 * correctly.
 */
const byStart = (a: { starts_at: string }, b: { starts_at: string }) =>
  Date.parse(a.starts_at) - Date.parse(b.starts_at);

/** People can be invited, and invitations answered, until a day after the start. */
export const takesInvites = (event: { starts_at: string }) =>
  Date.parse(event.starts_at) > Date.now() - DAY_MS;

/**
 * `id` and `creator_id` come after the spread, so `fields` can't replace them. An undefined `id`
 * drops out of the JSON and is left to the table.
 */
export const createEvent = (
  me: string,
  fields: Pick<EventRow, 'title' | 'location_text' | 'starts_at' | 'timezone'>,
  id?: string,
) =>
  madeRow(
    id,
    events()
      .insert({ ...fields, id, creator_id: me })
      .select('id')
      .single(),
  );

export const getEvent = (id: string): Promise<EventRow | null> =>
  unwrap(events().select(EVENT_COLUMNS).eq('id', id).maybeSingle());

/** What lies ahead of the events that somebody made or answered, whatever the answer; the next first. */
export async function listMyEvents(me: string): Promise<EventRow[]> {
  const now = new Date().toISOString();
  // `!inner` lets the filter on the start remove the whole answer. With a plain join the row would
  // stay with `events` null, and reading `creator_id` below would throw.
  const [own, answered] = await Promise.all([
    unwrap(events().select(EVENT_COLUMNS).eq('creator_id', me).gte('starts_at', now)),
    unwrap(
      supabase
        .from('event_attendees')
        .select(`events!inner (${EVENT_COLUMNS})`)
        .eq('user_id', me)
        .gte('events.starts_at', now),
    ),
  ]);
  // Somebody who answered their own event has it in both lists; it is kept in `own` only.
  const theirs = answered.map((row) => row.events).filter((event) => event.creator_id !== me);
  return [...own, ...theirs].sort(byStart);
}

export const deleteEvent = (id: string) =>
  changed(events().delete().eq('id', id).select('id'), 'Only the person who made it can delete it.');

/**
 * One row per person and event: going from 'maybe' to 'yes' overwrites the row and renews
 * `responded_at`, which moves the person to the end of `listAttendees`.
 */
export const setRsvp = (eventId: string, me: string, rsvp: Rsvp) =>
  supabase
    .from('event_attendees')
    .upsert(
      { event_id: eventId, user_id: me, rsvp, responded_at: new Date().toISOString() },
      { onConflict: 'event_id,user_id' },
    );

export const listAttendees = (eventId: string): Promise<EventAttendeeRow[]> =>
  unwrap(
    supabase
      .from('event_attendees')
      .select('event_id, user_id, rsvp, responded_at')
      .eq('event_id', eventId)
      .order('responded_at'),
  );

export const listInviteCandidates = (eventId: string): Promise<EventInviteCandidate[]> =>
  unwrap(supabase.rpc('event_invite_candidates', { p_event: eventId }));

/**
 * Match the outcomes to people by `user_id`, not by their place in `userIds`.
 */
export const inviteToEvent = (eventId: string, userIds: string[]): Promise<EventInviteOutcome[]> =>
  unwrap(supabase.rpc('invite_to_event', { p_event: eventId, p_user_ids: userIds }));

/** Of the 50 newest invitations that wait for an answer, those that can still be followed; the next event first. */
export async function listMyPendingInvites(me: string): Promise<EventInvite[]> {
  // The limit counts before the filter below, so fewer than 50 can come back.
  const rows = await unwrap(
    supabase
      .from('event_invites')
      .select('id, inviter_id, events!inner (id, title, starts_at, all_day, location_text)')
      .match({ invitee_id: me, status: 'pending' })
      .order('created_at', { ascending: false })
      .limit(50),
  );
  // An event that began 23 hours ago stays, one that began 25 hours ago drops out.
  return rows
    .flatMap(({ events: event, ...invite }) => (event && takesInvites(event) ? { ...invite, event } : []))
    .sort((a, b) => byStart(a.event, b.event));
}
