/*
 * Lists the answers a person can choose and labels a stored one, with 'Invited' for whoever hasn't
 * chosen yet.
 */
import type { TripRsvp } from '@/queries/everyday/trips';

export const ANSWERS = [
  { value: 'yes', label: 'Going', icon: 'checkmark' },
  { value: 'maybe', label: 'Maybe', icon: 'help' },
  { value: 'no', label: "Can't go", icon: 'close' },
] as const;

export const answerLabel = (rsvp: TripRsvp) =>
  ANSWERS.find(({ value }) => value === rsvp)?.label ?? 'Invited';
