/*
 * Builds the one-line texts under explore cards: what is trending, why an item is recommended, and
 * why a person is suggested. The item lines gather optional parts and join those that have
 * something to say, while a person gets the single strongest reason.
 */
import { countOf } from '@/lib/text/amounts';
import type { ForYouItem, PeopleSuggestion, TrendingItem } from '@/queries/people/discovery';

/**
 * Drops null, 0 and empty strings, so a missing part leaves no stray separator.
 */
const joined = (parts: (string | number | null)[]) => parts.filter(Boolean).join(' · ');

const startOf = (iso: string | null) =>
  iso && new Date(iso).toLocaleDateString(undefined, { weekday: 'short', month: 'short', day: 'numeric' });

export function trendingLine({ kind, starts_at, recent_joins, recent_posts }: TrendingItem): string {
  if (kind === 'event') return joined([startOf(starts_at), countOf(recent_joins, 'new RSVP')]);
  // A count of 0 stays a bare 0 here and is dropped by `joined`; passed through `countOf` it would
  // become text and stay.
  return joined([
    recent_joins && countOf(recent_joins, 'new member'),
    recent_posts && countOf(recent_posts, 'post'),
  ]);
}

export function forYouLine({ kind, reason, matched, members, starts_at }: ForYouItem): string {
  // Every text is built on each call, whatever the reason, so `matched` has to survive being null.
  const reasons: Record<string, string> = {
    interest: `Because you like ${(matched ?? []).slice(0, 2).join(' & ')}`,
    history: 'Based on what you joined',
  };
  // Null means that no size is known and hides the part; 0 is still counted out.
  const size = members === null ? '' : countOf(members, kind === 'channel' ? 'subscriber' : 'member');
  return joined([reasons[reason] ?? 'Popular', kind === 'event' ? startOf(starts_at) : size]);
}

/**
 * The order of the checks is the priority: shared groups, mutual contacts, a known number, then
 * interests. Zero, null and an empty list all fall through to the next one.
 */
export function suggestionReason(
  person: Pick<PeopleSuggestion, 'mutual_groups' | 'mutual_contacts' | 'has_number' | 'shared_interests'>,
): string {
  if (person.mutual_groups) return `${countOf(person.mutual_groups, 'group')} in common`;
  if (person.mutual_contacts) return countOf(person.mutual_contacts, 'mutual contact');
  if (person.has_number) return 'In your contacts';
  if (person.shared_interests?.length) return `Into ${person.shared_interests.slice(0, 2).join(', ')}`;
  return 'Suggested for you';
}
