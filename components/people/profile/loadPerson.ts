import { BackendError } from '@/lib/backend/result';
import { isUserMuted } from '@/lib/chat/mutedMembers';
import { personName } from '@/lib/user/personName';
import { boostedAmong } from '@/queries/commerce/boosts';
import { isFavourite } from '@/queries/inbox/favourites';
import { EMPTY_SOCIAL, getProfileSocial, type ProfileSocial } from '@/queries/people/follows';
import { listHighlights, type StoryHighlightRow } from '@/queries/people/highlights';
import {
  getProfileDetails,
  getProfileMutuals,
  getUserById,
  type ProfileMutuals,
  type PublicUserRow,
} from '@/queries/people/people';
import { listUserPhotos } from '@/queries/people/photos';
import { getLiveStatus, type LiveStatus } from '@/queries/people/presence';
import { DEFAULT_EXTENDED_PROFILE, type ExtendedProfile, getExtendedProfile } from '@/queries/people/users';
import { isBlocked } from '@/queries/settings/safety';

/** Somebody's profile as I may see it, and what they are to me. */
export interface Person {
  me: string;
  isMe: boolean;
  profile: PublicUserRow;
  age: number | null;
  status: LiveStatus | null;
  more: ExtendedProfile;
  /** Addresses of their profile photos, the main one first. */
  photos: string[];
  highlights: StoryHighlightRow[];
  social: ProfileSocial;
  mutuals: ProfileMutuals;
  boosted: boolean;
  blocked: boolean;
  favourite: boolean;
  mutedInGroups: boolean;
}

/** `null` for who hides from me or has no account any more. Only their row has to come: the rest may be missing. */
export async function loadPerson(me: string, id: string): Promise<Person | null> {
  const isMe = me === id;
  const or = <Value>(read: Promise<Value>, fallback: Value) => read.catch(() => fallback);
  /** What they are to me; asked only about others. */
  const between = <Value>(read: () => Promise<Value>, fallback: Value) =>
    isMe ? fallback : or(read(), fallback);

  const [
    found,
    details,
    status,
    more,
    photos,
    highlights,
    social,
    boosted,
    mutuals,
    blocked,
    favourite,
    mutedInGroups,
  ] = await Promise.all([
    getUserById(id),
    getProfileDetails(id),
    or(getLiveStatus(id), null),
    or(getExtendedProfile(id), DEFAULT_EXTENDED_PROFILE),
    or(listUserPhotos(id), []),
    or(listHighlights(id), []),
    or(getProfileSocial(id), EMPTY_SOCIAL),
    or(boostedAmong([id]), new Set()),
    between(() => getProfileMutuals(id), { visible: false }),
    between(() => isBlocked(me, id), false),
    between(() => isFavourite(me, id), false),
    between(() => isUserMuted(id), false),
  ]);
  if (found.error) throw new BackendError(found.error);
  if (!found.data) return null;

  // The row holds what everybody may see; the details what I may.
  const { avatar_url, bio, last_seen } = { ...found.data, ...details };
  return {
    me,
    isMe,
    profile: { ...found.data, avatar_url, bio, last_seen },
    age: details?.age ?? null,
    status,
    more,
    photos: photos.map(({ url }) => url),
    highlights,
    social,
    boosted: boosted.has(id),
    mutuals,
    blocked,
    favourite,
    mutedInGroups,
  };
}

export const nameOfPerson = ({ profile }: Pick<Person, 'profile'>): string => personName(profile, 'Unknown');

const ACTIVE_MS = 300_000;

export const isActiveNow = (lastSeen: string | null, now = Date.now()): boolean =>
  !!lastSeen && now - Date.parse(lastSeen) <= ACTIVE_MS;

/** Label and value of all that somebody tells about themselves. */
export function aboutRows({ more, age }: Pick<Person, 'more' | 'age'>): [label: string, value: string][] {
  const joined = (parts: (string | null)[], by: string) => parts.filter(Boolean).join(by);
  const rows: [string, string | null][] = [
    ['Pronouns', more.pronouns],
    ['Age', age === null ? null : `${age} years`],
    ['Lives in', joined([more.location_city, more.location_country], ', ')],
    ['Works as', more.occupation && joined([more.occupation, more.company], ' at ')],
    ['Works at', more.occupation ? null : more.company],
    ['Studied at', more.school],
    ['Website', more.website],
    ['Relationship', more.relationship_status],
    ['Zodiac', more.zodiac_sign],
    ['Speaks', more.languages_spoken.join(', ')],
  ];
  return rows.filter((row): row is [string, string] => !!row[1]);
}

/** Shows a change at once, and answers with the way to take it back. */
export type ChangePerson = (patch: (person: Person) => Partial<Person>) => () => void;
