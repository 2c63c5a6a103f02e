import { type Refusal, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import type { Json } from '@/lib/database.types';
import { DEFAULT_PRIVACY, type UserPrefs } from '@/lib/settings/userPrefs';
import { myUserId, peekMyUserId } from '@/lib/user/session';
import { forgetProfileDetails, getPhones } from '@/queries/people/people';

// The person's own row and a few columns of others'. Private columns (settings, phone, birthday) are read
// through the view `my_user`, where everybody finds only themselves, and written to the table.

export interface BasicProfile {
  username: string | null;
  display_name: string | null;
  bio: string | null;
  avatar_url: string | null;
  phone: string | null;
}

export interface ExtendedProfile {
  pronouns: string | null;
  birthday: string | null;
  location_city: string | null;
  location_country: string | null;
  website: string | null;
  social_links: Record<string, string>;
  profile_theme_color: string | null;
  profile_emoji: string | null;
  business_category: string | null;
  business_hours: Json;
  interests: string[];
  languages_spoken: string[];
  zodiac_sign: string | null;
  relationship_status: string | null;
  occupation: string | null;
  company: string | null;
  school: string | null;
  badges: string[];
  profile_views_count: number;
}

export const DEFAULT_EXTENDED_PROFILE: ExtendedProfile = {
  pronouns: null,
  birthday: null,
  location_city: null,
  location_country: null,
  website: null,
  social_links: {},
  profile_theme_color: null,
  profile_emoji: null,
  business_category: null,
  business_hours: null,
  interests: [],
  languages_spoken: [],
  zodiac_sign: null,
  relationship_status: null,
  occupation: null,
  company: null,
  school: null,
  badges: [],
  profile_views_count: 0,
};

const isMe = async (userId: string) => userId === (peekMyUserId() ?? (await myUserId()));

/** The stored settings. */
export async function getPrivacySettings(
  userId: string,
): Promise<{ data: Partial<UserPrefs> | null; error: Refusal | null }> {
  const columns = Object.keys(DEFAULT_PRIVACY).join(', ');
  return supabase.from('my_user').select(columns).eq('id', userId).single<UserPrefs>();
}

/** Writes the given settings, all or some, but never the snooze. */
export async function updatePrivacySettings(
  userId: string,
  settings: Partial<UserPrefs>,
): Promise<{ error: Refusal | null }> {
  const { snooze_until: _, ...row } = settings;
  if (row.status_text !== undefined) row.status_text = row.status_text.trim();
  if (!Object.keys(row).length) return { error: null };
  return supabase.from('users').update(row).eq('id', userId);
}

/** Name, photo and phone as far as the reader may see them; the own ones in full. */
export async function getProfile(
  userId: string,
): Promise<{ data: BasicProfile | null; error: Refusal | null }> {
  if (await isMe(userId)) {
    const own = await myProfileRow();
    if (own) {
      const { username = null, display_name = null, bio = null, avatar_url = null, phone = null } = own;
      return { data: { username, display_name, bio, avatar_url, phone }, error: null };
    }
  }
  const [row, phones] = await Promise.all([
    supabase.from('users').select('username, display_name, bio, avatar_url').eq('id', userId).single(),
    getPhones([userId]),
  ]);
  if (row.error || !row.data) return { data: null, error: row.error };
  if (phones.error || !phones.data) {
    return { data: null, error: phones.error ?? { message: 'Could not load your profile' } };
  }
  return { data: { ...row.data, phone: phones.data[userId] ?? null }, error: null };
}

async function myProfileRow(): Promise<(Partial<BasicProfile> & { birthday?: string | null }) | null> {
  const { data } = await supabase.rpc('my_profile_row');
  return (Array.isArray(data) ? data[0] : data) ?? null;
}

/** All that a person tells about themselves. */
export interface OwnProfile extends BasicProfile, ExtendedProfile {
  cover_url: string | null;
  status_text: string | null;
  availability_emoji: string | null;
  availability_message: string | null;
}

/** The own profile in full. */
export async function getOwnProfile(me: string): Promise<OwnProfile | null> {
  const columns = [
    'username, display_name, bio, avatar_url, phone, cover_url',
    'status_text, availability_emoji, availability_message',
    ...Object.keys(DEFAULT_EXTENDED_PROFILE),
  ];
  return unwrap(supabase.from('my_user').select(columns.join(', ')).eq('id', me).maybeSingle<OwnProfile>());
}

/** Saves the basic profile. The row exists since the sign-up. */
export async function upsertProfile(
  id: string,
  profile: { [Field in keyof BasicProfile]: string },
): Promise<{ error: Refusal | null }> {
  const bio = profile.bio.trim();
  const avatar_url = profile.avatar_url.trim();
  const answer = await supabase
    .from('users')
    .update({
      // Names are told apart without regard to case; an empty one must not occupy the place of "no name".
      username: profile.username.trim().toLowerCase() || null,
      display_name: profile.display_name.trim(),
      bio,
      avatar_url,
      phone: profile.phone.trim(),
      updated_at: new Date().toISOString(),
    })
    .eq('id', id);
  if (answer.error) return answer;
  const hidden = await supabase.rpc('set_my_profile_private', { p_avatar_url: avatar_url, p_bio: bio });
  forgetProfileDetails(id);
  return hidden.error ? { ...answer, error: hidden.error } : answer;
}

export const setDisplayName = async (userId: string, name: string) =>
  supabase.from('users').update({ display_name: name.trim() }).eq('id', userId);

/** The longer part of a profile; nothing filled in when it can't be read. */
export async function getExtendedProfile(userId: string): Promise<ExtendedProfile> {
  const columns = Object.keys(DEFAULT_EXTENDED_PROFILE).join(', ');
  const { data: row, error } = await supabase
    .from('users')
    .select(columns)
    .eq('id', userId)
    .maybeSingle<ExtendedProfile>();
  if (error || !row) return { ...DEFAULT_EXTENDED_PROFILE };
  if (await isMe(userId)) row.birthday = (await myProfileRow())?.birthday ?? null;
  const filled = Object.entries(row).filter(([, value]) => value !== null && value !== undefined);
  return { ...DEFAULT_EXTENDED_PROFILE, ...Object.fromEntries(filled) };
}

/** Saves the given fields. The count of views is the backend's own; the birthday is kept where others can't read it. */
export async function updateExtendedProfile(
  userId: string,
  patch: Partial<ExtendedProfile>,
): Promise<{ error: Refusal | null }> {
  const { profile_views_count: _, birthday, ...row } = patch;
  const answer = Object.keys(row).length
    ? await supabase.from('users').update(row).eq('id', userId)
    : { error: null };
  if (answer.error || birthday === undefined) return answer;
  const day = birthday?.trim();
  const hidden = await supabase.rpc(
    'set_my_profile_private',
    day ? { p_birthday: day } : { p_clear_birthday: true },
  );
  return hidden.error ? { ...answer, error: hidden.error } : answer;
}

/** Names have at least three letters. When nobody can be asked, the save will tell. */
export async function isUsernameAvailable(name: string, myId: string): Promise<boolean> {
  const username = name.trim().toLowerCase();
  if (username.length < 3) return false;
  const { data } = await supabase
    .from('users')
    .select('id')
    .eq('username', username)
    .neq('id', myId)
    .limit(1)
    .maybeSingle();
  return !data;
}

/** Silences every notification until then; `null` ends the silence. */
export const snoozeNotifications = (userId: string, until: Date | null) =>
  supabase
    .from('users')
    .update({ snooze_until: until?.toISOString() ?? null })
    .eq('id', userId);

export const updateCoverPhoto = (userId: string, url: string | null) =>
  supabase.from('users').update({ cover_url: url }).eq('id', userId);

/** Counts one visit to somebody's profile. */
export const bumpProfileView = (target: string) => supabase.rpc('bump_profile_view', { target });

export const setAvatar = async (userId: string, url: string) =>
  supabase.from('users').update({ avatar_url: url }).eq('id', userId);

/** Notes that the onboarding tour was finished or skipped. */
export const finishTour = async (userId: string) =>
  supabase.from('users').update({ onboarded_at: new Date().toISOString() }).eq('id', userId);

/** Whether the person has finished or skipped the onboarding tour; `null` when it could not be read. */
export async function hasFinishedTour(userId: string): Promise<boolean | null> {
  const { data, error } = await supabase.from('users').select('onboarded_at').eq('id', userId).maybeSingle();
  return error || !data ? null : data.onboarded_at !== null;
}
