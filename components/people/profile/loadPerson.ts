import { isUserMuted } from '@/lib/chat/mutedMembers';
import { getPrefs } from '@/lib/settings/prefs';
import { personName } from '@/lib/user/personName';
import { getCurrentUser } from '@/lib/user/session';
import { isFavourite } from '@/queries/inbox/favourites';
import { getContactNote } from '@/queries/people/contactNotes';
import { EMPTY_SOCIAL, getProfileSocial, type ProfileSocial } from '@/queries/people/follows';
import {
  getProfileDetails,
  getProfileMutuals,
  getUserById,
  type ProfileMutuals,
  type PublicUserRow,
} from '@/queries/people/people';
import { listUserPhotos } from '@/queries/people/photos';
import {
  bumpProfileView,
  DEFAULT_EXTENDED_PROFILE,
  type ExtendedProfile,
  getExtendedProfile,
} from '@/queries/people/users';
import { isBlocked } from '@/queries/settings/safety';

/** Somebody's profile as I may see it, and what they are to me. */
export interface Person {
  me: string;
  isMe: boolean;
  profile: PublicUserRow;
  age: number | null;
  more: ExtendedProfile;
  /** Addresses of all their pictures, first the one that lists and chats show. */
  photos: string[];
  social: ProfileSocial;
  mutuals: ProfileMutuals;
  note: string | null;
  blocked: boolean;
  favourite: boolean;
  mutedInGroups: boolean;
}

/** "gone" for who hides from me or has no account any more, `null` when it could not be read. */
export async function loadPerson(id: string): Promise<Person | 'gone' | null> {
  const { data } = await getCurrentUser();
  const me = data.user?.id;
  if (!me) return null;
  const isMe = me === id;
  const or = <Value>(read: Promise<Value>, fallback: Value) => read.catch(() => fallback);
  /** What they are to me; asked only about others. */
  const between = <Value>(read: () => Promise<Value>, fallback: Value) =>
    isMe ? fallback : or(read(), fallback);

  const [found, details, more, photos, social, mutuals, note, blocked, favourite, mutedInGroups] =
    await Promise.all([
      getUserById(id),
      getProfileDetails(id),
      or(getExtendedProfile(id), DEFAULT_EXTENDED_PROFILE),
      or(listUserPhotos(id), []),
      or(getProfileSocial(id), EMPTY_SOCIAL),
      between(() => getProfileMutuals(id), { visible: false }),
      between(() => getContactNote(me, id), null),
      between(() => isBlocked(me, id), false),
      between(() => isFavourite(me, id), false),
      between(() => isUserMuted(id), false),
    ]);
  if (!found.data) return found.error?.code === 'PGRST116' ? 'gone' : null;
  if (!isMe && getPrefs().profile_views_visible) bumpProfileView(id).then();

  // The row holds what everybody may see; the details what I may.
  const { avatar_url, bio, last_seen } = { ...found.data, ...details };
  const urls = [avatar_url, ...photos.map(({ url }) => url)].filter((url) => !!url);
  return {
    me,
    isMe,
    profile: { ...found.data, avatar_url, bio, last_seen },
    age: details?.age ?? null,
    more,
    photos: [...new Set(urls as string[])],
    social,
    mutuals,
    note,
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
    ['Interests', more.interests.join(', ')],
  ];
  return rows.filter((row): row is [string, string] => !!row[1]);
}
