/*
 * Derives what the trip screens show from the stored rows: the sections and badges of the list,
 * one person's view of a trip, and the texts for sharing and inviting. Days are keys that sort as
 * text, so they are compared directly, and today's key comes from the caller.
 */
import { appLink } from '@/lib/navigation/links';
import { dotted } from '@/lib/text/words';
import { daysBetween, formatDayRange, parseDayKey } from '@/lib/time/days';
import type { MyTrip, TripParticipantRow, TripRow, TripRsvp } from '@/queries/everyday/trips';

type Days = Pick<TripRow, 'starts_on' | 'ends_on'>;

export const tripDays = ({ starts_on, ends_on }: Days) => formatDayRange(starts_on, ends_on);

/**
 * The last day still belongs to the trip, and a trip without an end is never over.
 */
const isOver = ({ ends_on }: Days, today: string) => !!ends_on && ends_on < today;

/** The sections of the list that have trips. */
export function tripSections<Trip extends Days & Pick<MyTrip, 'my_rsvp'>>(trips: Trip[], today: string) {
  const answered = trips.filter(({ my_rsvp }) => my_rsvp !== 'invited');
  // An unanswered invitation stays in the first section even if its days are past. `reverse`
  // changes the new array that `filter` made, so the caller's list keeps its order.
  return [
    { title: 'Invitations', trips: trips.filter(({ my_rsvp }) => my_rsvp === 'invited') },
    { title: 'Upcoming', trips: answered.filter((trip) => !isOver(trip, today)) },
    { title: 'Past trips', trips: answered.filter((trip) => isOver(trip, today)).reverse() },
  ].filter((section) => section.trips.length);
}

export function tripBadge(trip: Days, today: string): string | null {
  if (!trip.starts_on || isOver(trip, today)) return null;
  // A start today gives 0 and an earlier one a negative number, both of which read as 'Now'.
  const days = daysBetween(parseDayKey(today)!, parseDayKey(trip.starts_on)!);
  if (days <= 0) return 'Now';
  return days === 1 ? 'Tomorrow' : `In ${days} days`;
}

const travels = (rsvp: TripRsvp | undefined) => rsvp === 'yes' || rsvp === 'maybe';

/** A trip as one person sees it. The organizer goes, whatever their own row says and also without one. */
export function viewOf(trip: TripRow, participants: TripParticipantRow[], me: string) {
  const isOrganizers = ({ user_id }: TripParticipantRow) => user_id === trip.organizer_id;
  // The organizer is put first with a yes. Their own row, if there is one, lends only its `user`
  // and is then left out, so that they aren't counted twice.
  const people: TripParticipantRow[] = [
    { user_id: trip.organizer_id, rsvp: 'yes', user: participants.find(isOrganizers)?.user ?? null },
    ...participants.filter((person) => !isOrganizers(person)),
  ];
  // Undefined for somebody who isn't among the people, which makes `canEdit` false.
  const answer = people.find(({ user_id }) => user_id === me)?.rsvp;
  return {
    trip,
    me,
    people,
    travellers: people.filter(({ rsvp }) => travels(rsvp)),
    answer,
    isOrganizer: trip.organizer_id === me,
    canEdit: travels(answer),
  };
}

export type TripView = ReturnType<typeof viewOf>;

const tripLink = ({ id }: TripRow) => appLink(`/trips/${id}`);

export const tripShareText = (trip: TripRow) =>
  [`🧳 ${dotted(trip.title, trip.destination)}`, tripDays(trip), tripLink(trip)].join('\n');

export function invitationText(trip: TripRow): string {
  const where = trip.destination ? ` to ${trip.destination}` : '';
  return `I've added you to my trip "${trip.title}"${where} (${tripDays(trip)}). Are you in?\n${tripLink(trip)}`;
}
