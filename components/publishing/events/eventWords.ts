import { appLink } from '@/lib/navigation/links';
import { countOf } from '@/lib/text/amounts';
import { clockOf, dayKey } from '@/lib/time/days';
import { formatClock } from '@/lib/time/time';
import type { EventInviteOutcome, EventRow } from '@/queries/publishing/events';

type Timed = Pick<EventRow, 'starts_at' | 'all_day'>;

/** When an event begins, in the phone's own zone. */
export function dateLine({ starts_at, all_day }: Timed, names: 'short' | 'long' = 'short'): string {
  const start = new Date(starts_at);
  const day = start.toLocaleDateString(undefined, { weekday: names, month: names, day: 'numeric' });
  return all_day ? day : `${day} · ${formatClock(start)}`;
}

/** The message that tells somebody of their invitation. */
export const inviteText = (event: Timed & Pick<EventRow, 'id' | 'title' | 'location_text'>): string =>
  [
    `📅 You're invited: ${event.title}`,
    [dateLine(event), event.location_text].filter(Boolean).join(' · '),
    appLink(`/event/${event.id}`),
  ].join('\n');

/** Empty when there is nothing to tell. */
export function inviteSummary(outcomes: Pick<EventInviteOutcome, 'result'>[]): string {
  const count = (wanted: string) => outcomes.filter(({ result }) => result === wanted).length;
  const [invited, refused] = [count('invited'), count('not_accepted')];
  return [
    invited && `Invited ${countOf(invited, 'person', 'people')}.`,
    refused && `${countOf(refused, "doesn't", "don't")} take event invites from you.`,
  ]
    .filter(Boolean)
    .join(' ');
}

/** The day and time that a new event is offered: the next full hour, be that tomorrow. */
export function nextFullHour(now = new Date()) {
  const start = new Date(now);
  start.setHours(now.getHours() + 1, 0, 0, 0);
  return { day: dayKey(start), time: clockOf(start.toISOString()) };
}
