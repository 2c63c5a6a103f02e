import { slices } from '@/lib/backend/pages';
import { type Refusal, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import type { PrivacyAudience } from '@/lib/settings/userPrefs';
import { onUserChange } from '@/lib/user/userStore';

/** A person as lists show them. */
export interface UserBrief {
  id: string;
  username: string | null;
  display_name: string | null;
  avatar_url: string | null;
  /** In search results only. */
  verified?: boolean;
}

/** What everybody may read of somebody's row, with the phone number if the reader may see it. */
export interface PublicUserRow extends UserBrief {
  status_text: string | null;
  last_seen: string | null;
  show_last_seen: boolean | null;
  who_can_message: PrivacyAudience | null;
  show_phone_to: PrivacyAudience | null;
  show_photo_to: PrivacyAudience | null;
  cover_url: string | null;
  bio?: string | null;
  show_bio_to?: PrivacyAudience | null;
  phone: string | null;
}

/** The values of a profile that this very reader may see. */
export interface ProfileDetails {
  id: string;
  avatar_url: string | null;
  bio: string | null;
  last_seen: string | null;
  age: number | null;
}

const BRIEF = 'id, username, display_name, avatar_url';
const FOUND_AT_MOST = 20;

const readBriefs = (ids: readonly string[]) => supabase.from('users').select(BRIEF).in('id', ids);

/** Short records by id; people who can't be read are missing. */
export async function getUsersByIds(ids: readonly string[]): Promise<Record<string, UserBrief>> {
  const answers = await Promise.all(slices([...new Set(ids)]).map(readBriefs));
  const people = answers.flatMap(({ data }) => (data ?? []) as UserBrief[]);
  return Object.fromEntries(people.map((person) => [person.id, person]));
}

/** For a list that is made of nothing else: in the order given, and a failed read throws. */
export async function listUsers(ids: readonly string[]): Promise<UserBrief[]> {
  const parts = await Promise.all(slices(ids).map((part) => unwrap(readBriefs(part))));
  const people = new Map(parts.flat().map((person) => [person.id, person]));
  return ids.flatMap((id) => people.get(id) ?? []);
}

/** For choosing somebody who should answer or take part. Only a username that ends in "bot" can be a bot's. */
export async function withoutBots(people: UserBrief[]): Promise<UserBrief[]> {
  const doubtful = people.filter(({ username }) => username?.endsWith('bot')).map(({ id }) => id);
  if (!doubtful.length) return people;
  const bots = await unwrap(supabase.from('users').select('id').eq('is_bot', true).in('id', doubtful));
  return people.filter((person) => !bots.some(({ id }) => id === person.id));
}

/** People whose name fits, best first as the backend ranks them. */
export async function searchUsers(
  query: string,
): Promise<{ data: UserBrief[] | null; error: Refusal | null }> {
  // A phone number is counted before it is looked up.
  if (/^[+\d ()./-]{7,}$/.test(query.trim().slice(0, 200))) {
    const { error } = await supabase.rpc('announce_numbers', { p_numbers: [query] });
    if (error) return { data: null, error };
  }
  // Usernames are shown with an "@", and so get typed with one.
  return supabase.rpc('search_users', { p_query: query.replace(/^\s*@/, ''), p_limit: FOUND_AT_MOST });
}

const PUBLIC_COLUMNS =
  'id, username, display_name, avatar_url, status_text, last_seen, show_last_seen, who_can_message, verified, show_phone_to, show_photo_to, cover_url, bio, show_bio_to';

export async function getUserById(
  id: string,
): Promise<{ data: PublicUserRow | null; error: Refusal | null }> {
  const [row, phones] = await Promise.all([
    supabase.from('users').select(PUBLIC_COLUMNS).eq('id', id).maybeSingle(),
    getPhones([id]),
  ]);
  if (row.error || !row.data) return { data: null, error: row.error };
  return {
    data: { ...(row.data as Omit<PublicUserRow, 'phone'>), phone: phones.data?.[id] ?? null },
    error: null,
  };
}

/** The numbers that the reader may see, by person. */
export async function getPhones(
  ids: readonly string[],
): Promise<{ data: Record<string, string> | null; error: Refusal | null }> {
  const answers = await Promise.all(
    slices(ids, 1000).map((p_ids) => supabase.rpc('profile_phones', { p_ids })),
  );
  const error = answers.find((answer) => answer.error)?.error;
  if (error) return { data: null, error };
  const rows = answers.flatMap(({ data }) => data ?? []) as { id: string; phone: string }[];
  return { data: Object.fromEntries(rows.map(({ id, phone }) => [id, phone])), error: null };
}

const DETAILS_LIVE_MS = 60_000;
const details = new Map<string, { at: number; value: ProfileDetails | null }>();
type Waiter = (value: ProfileDetails | null) => void;
let asked = new Map<string, Waiter[]>();

onUserChange(() => details.clear());

/** All who are asked for in one turn go out as one request; answers hold for a minute. */
export function getProfileDetails(id: string): Promise<ProfileDetails | null> {
  const known = details.get(id);
  if (known && Date.now() - known.at < DETAILS_LIVE_MS) return Promise.resolve(known.value);
  return new Promise((resolve) => {
    if (!asked.size) setTimeout(fetchDetails, 0);
    asked.set(id, [...(asked.get(id) ?? []), resolve]);
  });
}

async function fetchDetails() {
  const waiting = asked;
  asked = new Map();
  let rows: ProfileDetails[] | null = null;
  try {
    const { data, error } = await supabase.rpc('profile_details', { p_ids: [...waiting.keys()] });
    if (!error) rows = (data ?? []) as ProfileDetails[];
  } catch {
    // Whoever waits gets nothing, and the next one asks again.
  }
  for (const [id, waiters] of waiting) {
    const value = rows?.find((row) => row.id === id) ?? null;
    if (rows) details.set(id, { at: Date.now(), value });
    for (const tell of waiters) tell(value);
  }
}

/** The details of several people, by id; those without any are missing. */
export async function getManyProfileDetails(ids: readonly string[]): Promise<Map<string, ProfileDetails>> {
  const found = await Promise.all([...new Set(ids)].map(getProfileDetails));
  return new Map(found.filter((row) => row !== null).map((row) => [row.id, row]));
}

/** Makes the next read ask again, after the profile was saved. */
export function forgetProfileDetails(id?: string) {
  if (id) details.delete(id);
  else details.clear();
}

/** What I have in common with somebody; nothing unless they let others see that. */
export type ProfileMutuals = {
  visible: boolean;
  mutual_contacts?: number;
  groups_in_common?: number;
  groups?: { id: string; name: string | null; avatar_url: string | null }[];
};

export async function getProfileMutuals(userId: string): Promise<ProfileMutuals> {
  const { data } = await supabase.rpc('profile_mutuals', { p_user: userId });
  return (data as ProfileMutuals | null) ?? { visible: false };
}

/** The person who goes by exactly that name, in any case. */
export async function findUserIdByUsername(name: string): Promise<string | null> {
  const { data } = await supabase.from('users').select('id').eq('username', name.toLowerCase()).maybeSingle();
  return data?.id ?? null;
}
