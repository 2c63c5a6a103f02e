/*
 * Covers communities from creation to membership, roles, linked chats and announcements. Reads are
 * unwrapped into rows or throw. Writes that can be refused without an error ask for the touched
 * rows back and pass them to `changed` with a message for the person, while joining, leaving and
 * attaching return the raw response. Permissions are decided by the backend; the role helper here
 * only answers from values the caller already has.
 */
import { changed, made, madeRow, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import { uuid } from '@/platform/random';
import type { UserBrief } from '@/queries/people/people';

export interface CommunityRow {
  id: string;
  owner_id: string;
  name: string;
  description: string | null;
  avatar_url: string | null;
  banner_url: string | null;
  is_public: boolean;
  is_verified: boolean;
  is_official: boolean;
  created_at: string;
}

export type CommunityRole = 'owner' | 'admin' | 'mod' | 'member';

export interface CommunityMember {
  user_id: string;
  role: CommunityRole;
  joined_at: string;
  users: UserBrief | null;
}

export interface LinkableChat {
  id: string;
  type: 'group' | 'channel';
  name: string | null;
  avatar_url: string | null;
}

/**
 * The chat's id goes by `conversation_id` here, so a `LinkedChat` can't be passed where a
 * `LinkableChat` is expected.
 */
export interface LinkedChat extends Omit<LinkableChat, 'id'> {
  conversation_id: string;
  /** `null` for a channel that keeps it to itself. */
  member_count: number | null;
  is_member: boolean;
  /** Without an invitation. */
  joinable: boolean;
}

export interface AnnouncementRow {
  id: string;
  title: string;
  body_md: string | null;
  pinned: boolean;
  created_at: string;
}

/**
 * Shared by the reads of whole communities and kept in step with `CommunityRow` by hand: those
 * queries assert the row type, so the compiler won't notice a column missing here.
 */
const COMMUNITY_COLUMNS =
  'id, owner_id, name, description, avatar_url, banner_url, is_public, is_verified, is_official, created_at';
/**
 * Lower numbers come first in the member list. A new role needs a place here, which the `Record`
 * type enforces.
 */
const ROLE_ORDER: Record<CommunityRole, number> = { owner: 0, admin: 1, mod: 2, member: 3 };

/**
 * Moderators don't count. `isOwner` wins even when the role is null or not loaded yet.
 */
export const isCommunityAdmin = (role: CommunityRole | null | undefined, isOwner: boolean): boolean =>
  isOwner || role === 'owner' || role === 'admin';

// ---------------------------------------------------------------------------------------------- communities

/** The newest first. */
export const listPublicCommunities = (limit = 50): Promise<CommunityRow[]> =>
  unwrap(
    supabase
      .from('communities')
      .select(COMMUNITY_COLUMNS)
      .eq('is_public', true)
      .order('created_at', { ascending: false })
      .limit(limit)
      .overrideTypes<CommunityRow[], { merge: false }>(),
  );

export async function listMyCommunities(me: string): Promise<CommunityRow[]> {
  const rows = await unwrap(
    supabase
      .from('community_members')
      .select(`communities(${COMMUNITY_COLUMNS})`)
      .eq('user_id', me)
      .order('joined_at')
      .overrideTypes<{ communities: CommunityRow | null }[], { merge: false }>(),
  );
  // A membership whose community comes back as null is dropped, because `flatMap` flattens the
  // empty array away. The rest stay in the order of joining, the oldest first.
  return rows.flatMap((row) => row.communities ?? []);
}

export const getCommunity = (id: string): Promise<CommunityRow | null> =>
  unwrap(supabase.from('communities').select(COMMUNITY_COLUMNS).eq('id', id).maybeSingle<CommunityRow>());

export async function createCommunity(
  me: string,
  { name, description, is_public = true }: { name: string; description?: string; is_public?: boolean },
  id?: string,
) {
  // A description that is missing or only spaces becomes null. An undefined `id` is left out of
  // the request, so the database has to supply one.
  const row = { id, owner_id: me, name: name.trim(), description: description?.trim() || null, is_public };
  return unwrap(madeRow(id, supabase.from('communities').insert(row).select('id').single()));
}

// ---------------------------------------------------------------------------------------------- members

/** `null` when I am no member. */
export async function getMyCommunityRole(communityId: string, me: string): Promise<CommunityRole | null> {
  const row = await unwrap(
    supabase
      .from('community_members')
      .select('role')
      .match({ community_id: communityId, user_id: me })
      .maybeSingle<{ role: CommunityRole }>(),
  );
  // `maybeSingle` gives null instead of an error when there is no row, so a failed read throws and
  // only a missing membership ends up as null.
  return row?.role ?? null;
}

export async function countCommunityMembers(communityId: string): Promise<number> {
  // With `head` no rows travel, only the exact count, so a large community costs no more to
  // transfer than a small one.
  const answer = await supabase
    .from('community_members')
    .select('user_id', { count: 'exact', head: true })
    .eq('community_id', communityId);
  // The response is awaited first because `count` sits beside the data and `unwrap` would discard
  // it. Wrapping the finished response in a promise sends it through the same error check without
  // a second request.
  await unwrap(Promise.resolve(answer));
  return answer.count ?? 0;
}

/** Those who came first: the owner, then admins, mods and members. */
export async function listMembersWithProfiles(communityId: string, limit = 200): Promise<CommunityMember[]> {
  const members = await unwrap(
    supabase
      .from('community_members')
      .select('user_id, role, joined_at, users(id, display_name, username, avatar_url)')
      .eq('community_id', communityId)
      .order('joined_at')
      .limit(limit)
      .overrideTypes<CommunityMember[], { merge: false }>(),
  );
  // The limit has already been applied by joining date, so an admin who joined after the first
  // `limit` people isn't in the list. Sorting is stable: member A, admin B and member C, in order
  // of joining, become B, A, C.
  return members.sort((a, b) => ROLE_ORDER[a.role] - ROLE_ORDER[b.role]);
}

/** Who is a member already keeps their role. */
export const joinCommunity = async (communityId: string, me: string) =>
  supabase
    .from('community_members')
    .upsert(
      { community_id: communityId, user_id: me, role: 'member' },
      { onConflict: 'community_id,user_id', ignoreDuplicates: true },
    );

/**
 * Returns the query unsent, as it only runs once awaited. That lets `removeCommunityMember` still
 * add a `select` to it.
 */
const deleteMember = (communityId: string, userId: string) =>
  supabase.from('community_members').delete().match({ community_id: communityId, user_id: userId });

/**
 * Being async, it awaits the query and so sends it. No row is asked back: leaving a community one
 * isn't in passes without an error.
 */
export const leaveCommunity = async (communityId: string, me: string) => deleteMember(communityId, me);

/**
 * A delete that row rules block matches nothing and reports no error. The returned ids are what
 * tells a removal from a refusal.
 */
export const removeCommunityMember = (communityId: string, userId: string) =>
  changed(deleteMember(communityId, userId).select('user_id'), 'You can’t remove this person.');

/**
 * The type leaves out `owner` and `mod`, so neither can be given through here.
 */
export const setCommunityMemberRole = (communityId: string, userId: string, role: 'admin' | 'member') =>
  changed(
    supabase
      .from('community_members')
      .update({ role })
      .match({ community_id: communityId, user_id: userId })
      .select('user_id'),
    'Only the owner can change roles.',
  );

// ---------------------------------------------------------------------------------------------- linked chats

export const listLinkedChats = async (cid: string) =>
  (await unwrap(supabase.rpc('community_linked_chats', { cid }))) as LinkedChat[];

/** The groups and channels that I am an admin of, by name. */
export async function listLinkableChats(me: string): Promise<LinkableChat[]> {
  // `!inner` makes the type filter drop the membership itself. Without it, other kinds of chat
  // would come back with a null conversation, and the sort below would fail on reading its name.
  const rows = await unwrap(
    supabase
      .from('conv_members')
      .select('conversations!inner(id, type, name, avatar_url)')
      .match({ user_id: me, role: 'admin' })
      .in('conversations.type', ['group', 'channel'])
      .overrideTypes<{ conversations: LinkableChat }[], { merge: false }>(),
  );
  // Chats without a name compare as empty text and so come first.
  return rows.map((row) => row.conversations).sort((a, b) => (a.name ?? '').localeCompare(b.name ?? ''));
}

/**
 * Attaching a chat again doesn't fail but overwrites its position, so a call that leaves out
 * `position` moves an already linked chat to 0.
 */
export const attachConversationToCommunity = async (
  communityId: string,
  conversationId: string,
  position = 0,
) =>
  supabase
    .from('community_channels')
    .upsert(
      { community_id: communityId, conversation_id: conversationId, position },
      { onConflict: 'community_id,conversation_id' },
    );

export const detachConversationFromCommunity = (communityId: string, conversationId: string) =>
  changed(
    supabase
      .from('community_channels')
      .delete()
      .match({ community_id: communityId, conversation_id: conversationId })
      .select('conversation_id'),
    'Only community admins can unlink chats.',
  );

// ---------------------------------------------------------------------------------------------- announcements

/** Pinned ones first, then the newest. */
export const listAnnouncements = (communityId: string, limit = 50): Promise<AnnouncementRow[]> =>
  unwrap(
    supabase
      .from('community_announcements')
      .select('id, title, body_md, pinned, created_at')
      .eq('community_id', communityId)
      .order('pinned', { ascending: false })
      .order('created_at', { ascending: false })
      .limit(limit),
  );

/**
 * The id is settled before the insert, either the caller's or a fresh one. A body of only spaces
 * is stored as null.
 */
export const postAnnouncement = (communityId: string, me: string, title: string, body = '', id = uuid()) =>
  made(
    supabase.from('community_announcements').insert({
      id,
      community_id: communityId,
      posted_by: me,
      title: title.trim(),
      body_md: body.trim() || null,
    }),
  );
