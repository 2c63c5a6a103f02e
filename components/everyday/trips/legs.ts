import type { IconName } from '@/lib/look/icons';
import { orNull } from '@/lib/text/words';
import { clockOf, combineDayAndClock, dayKey, formatDateTime, formatDay, parseDayKey } from '@/lib/time/days';
import type { LegFields } from '@/queries/everyday/trips';

export const LEG_KINDS: { key: string; label: string; icon: IconName }[] = [
  { key: 'flight', label: 'Flight', icon: 'airplane' },
  { key: 'train', label: 'Train', icon: 'train' },
  { key: 'bus', label: 'Bus', icon: 'bus' },
  { key: 'car', label: 'Car', icon: 'car' },
  { key: 'ferry', label: 'Boat', icon: 'boat' },
  { key: 'walk', label: 'Walk', icon: 'walk' },
  { key: 'other', label: 'Other', icon: 'navigate' },
];

export const legKind = (key: string) => LEG_KINDS.find((kind) => kind.key === key) ?? LEG_KINDS.at(-1)!;

export interface LegDraft {
  kind: string;
  from: string;
  to: string;
  day: string | null;
  /** Empty for a leg that has only a day. */
  time: string;
  note: string;
}

/** Another traveller wrote the details: only what has the expected form counts. */
export function legDraft({ kind, from_place, to_place, starts_at, details }: LegFields): LegDraft {
  const { note, all_day, day } =
    details && typeof details === 'object' && !Array.isArray(details) ? details : {};
  const pickedDay = all_day === true && typeof day === 'string' && parseDayKey(day) ? day : null;
  return {
    kind,
    from: from_place ?? '',
    to: to_place ?? '',
    day: starts_at && (pickedDay ?? dayKey(new Date(starts_at))),
    time: all_day === true ? '' : clockOf(starts_at),
    note: typeof note === 'string' ? note : '',
  };
}

/** A leg without a time keeps its day as a key too: its midnight is the day before for somebody further west. */
export function legFields({ kind, from, to, day, time, note }: LegDraft): LegFields {
  const clock = time.trim();
  return {
    kind,
    from_place: orNull(from),
    to_place: orNull(to),
    starts_at: day && combineDayAndClock(day, clock || '00:00'),
    details: { ...(note.trim() && { note: note.trim() }), ...(!clock && { all_day: true, day }) },
  };
}

export function legTime(leg: LegFields): string {
  const { day, time } = legDraft(leg);
  if (!day) return '';
  return time ? formatDateTime(leg.starts_at) : formatDay(day);
}
