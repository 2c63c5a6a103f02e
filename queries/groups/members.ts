/*
 * Reads and changes who belongs to a group or channel, and leaves notes about it in the chat.
 * Changes run first, and a system message follows only when they took effect and the caller passed
 * an `actorId`. Updates that match no row are reported as refusals, since the database gives no
 * error for them. Most functions return errors in their result, but `requireAdmin` and `amIn`
 * throw.
 */
import { BackendError, changed, type Refusal, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import { personName } from '@/lib/user/personName';

export interface GroupMember {
  user_id: string;
  role: string;
  joined_at: string;
  users: {
    id: string;
    display_name: string | null;
    username: string | null;
    avatar_url: string | null;
    status_text: string | null;
  } | null;
}

/**
 * PostgreSQL's own code for a refused action, so callers can treat a refusal thrown here like one
 * from the database.
 */
export const INSUFFICIENT_PRIVILEGE = '42501';

const ONLY_OWNER_SETS_ROLES = 'Only the group owner can make or remove admins.';
const CANNOT_REMOVE =
  "You can't remove this person. Only the group owner removes admins, and nobody removes the owner.";

/** The members I may see, admins first: of very many only the first thousand come. */
export async function getGroupMembers(conversationId: string) {
  return supabase
    .from('conv_members')
    .select(
      'user_id, role, joined_at, users!conv_members_user_id_fkey(id, display_name, username, avatar_url, status_text)',
    )
    .eq('conversation_id', conversationId)
    .order('role')
    .order('joined_at')
    .overrideTypes<GroupMember[], { merge: false }>();
}

/** For what row rules show to others as an empty list: throws `refusal` unless I run the group or channel. */
export async function requireAdmin(conversation: string, refusal: string): Promise<void> {
  // A false or null answer throws the refusal; a failed call throws its own error from `unwrap`
  // instead.
  if (!(await unwrap(supabase.rpc('is_conv_admin', { conversation }))))
    throw new BackendError({ message: refusal, code: INSUFFICIENT_PRIVILEGE });
}

/** How many people are in a group, also where the member list is hidden from me. */
export async function getMemberCount(conversationId: string): Promise<number> {
  const { data } = await supabase.rpc('conversation_member_count', { conv_id: conversationId });
  // The error isn't read, so 0 can also mean that the count couldn't be fetched.
  return typeof data === 'number' ? data : 0;
}

/**
 * Adds people, and tells the chat when `actorId` is given. `skipped` are those who don't let this person add
 * them to groups: the backend leaves them out without an error.
 */
export async function addMembers(conversationId: string, userIds: string[], actorId?: string | null) {
  // All rows go in one statement, so a single existing member makes the whole insert fail and
  // nobody is added.
  const added = await supabase
    .from('conv_members')
    .insert(userIds.map((id) => ({ conversation_id: conversationId, user_id: id, role: 'member' })))
    .select('user_id');
  // The rows that came back, not the ids asked for, say who joined. After an error there are none,
  // so no note is sent.
  const joined = (added.data ?? []).map((row) => row.user_id);
  if (actorId && joined.length) {
    const { data: people } = await supabase
      .from('users')
      .select('id, display_name, username')
      .in('id', joined);
    // If the names can't be read, the note still goes out with the fallback name once per person
    // who joined.
    const names = people?.length
      ? people.map((user) => personName(user))
      : joined.map(() => personName(null));
    await emitSystemMessage(conversationId, actorId, null, `${names.join(', ')} joined the group`);
  }
  const error =
    added.error?.code === '23505' ? { message: 'One of these people is a member already.' } : added.error;
  // Asked for a, b and c with a and c returned, `skipped` is b. After an error it stays empty,
  // because then nobody was left out by their own settings.
  return { ...added, error, skipped: added.error ? [] : userIds.filter((id) => !joined.includes(id)) };
}

export async function setMemberRole(
  conversationId: string,
  userId: string,
  role: 'admin' | 'member',
  actorId?: string | null,
): Promise<{ data: { user_id: string }[] | null; error: Refusal | null }> {
  const { data, error } = await supabase
    .from('conv_members')
    .update({ role })
    .eq('conversation_id', conversationId)
    .eq('user_id', userId)
    .select('user_id');
  if (error) return { data, error };
  // Row rules turn a forbidden update into one that matches nothing, so an empty result is
  // reported as a refusal.
  if (!data.length) return { data: null, error: { message: ONLY_OWNER_SETS_ROLES } };
  if (actorId) {
    const change = role === 'admin' ? 'is now an admin' : 'is no longer an admin';
    await emitSystemMessage(conversationId, actorId, 'role', `${await getName(userId)} ${change}`);
  }
  return { data, error };
}

export async function removeMember(
  conversationId: string,
  userId: string,
  actorId?: string | null,
): Promise<{ count: number | null; error: Refusal | null }> {
  const { count, error } = await supabase
    .from('conv_members')
    .delete({ count: 'exact' })
    .eq('conversation_id', conversationId)
    .eq('user_id', userId);
  if (error) return { count, error };
  // Covers both 0 and null: without a confirmed deletion there is no note.
  if (!count) return { count, error: { message: CANNOT_REMOVE } };
  // The name comes from `users`, not from the membership, so it can still be looked up after the
  // row is gone.
  if (actorId)
    await emitSystemMessage(
      conversationId,
      actorId,
      'removed',
      `${await getName(userId)} was removed from the group`,
    );
  return { count, error };
}

/** The backend tells those who stay. */
export async function leaveConversation(me: string, conversationId: string) {
  return supabase.from('conv_members').delete().eq('conversation_id', conversationId).eq('user_id', me);
}

export async function updateGroupName(conversationId: string, name: string, actorId?: string | null) {
  const trimmed = name.trim();
  const renamed = await changed(
    supabase.from('conversations').update({ name: trimmed }).eq('id', conversationId).select('id'),
    'You are not in this chat.',
  );
  // The note quotes the trimmed name, the same text that was stored.
  if (!renamed.error && actorId)
    await emitSystemMessage(conversationId, actorId, 'rename', `Group renamed to "${trimmed}"`);
  return renamed;
}

/** Leaves a note in the chat. It never fails what it reports. */
export async function emitSystemMessage(
  conversationId: string,
  senderId: string,
  subtype: 'role' | 'removed' | 'rename' | 'protect' | null,
  content: string,
): Promise<void> {
  // The client resolves with an error rather than rejecting, and the result is dropped here, so a
  // note the database refuses doesn't undo or fail the change before it.
  await supabase
    .from('messages')
    .insert({ conversation_id: conversationId, sender_id: senderId, content, is_system: true, subtype });
}

export async function getName(userId: string): Promise<string> {
  const { data } = await supabase
    .from('users')
    .select('display_name, username')
    .eq('id', userId)
    .maybeSingle();
  return personName(data);
}

/**
 * There is no user filter: this relies on `my_conv_members` holding the caller's own rows, and
 * `maybeSingle` fails if more than one matches. A failed read throws, so false means that no row
 * was found.
 */
export const amIn = async (conversationId: string) =>
  !!(await unwrap(
    supabase.from('my_conv_members').select('role').eq('conversation_id', conversationId).maybeSingle(),
  ));
