import { readPages, slices } from '@/lib/backend/pages';
import { unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import { personName } from '@/lib/user/personName';
import { getManyProfileDetails } from '@/queries/people/people';

export const INBOX_PAGE_SIZE = 50;

export type ConversationType = 'dm' | 'group' | 'channel' | 'saved';

/** A person as lists and bubbles show one. */
export interface MemberUser {
  id: string;
  display_name: string | null;
  username: string | null;
  avatar_url: string | null;
}

export interface ConversationMember {
  user_id: string;
  role: string;
  users: MemberUser | null;
}

/** What the name of a chat is made of. */
interface NamedConversation {
  type: string;
  name: string | null;
  conv_members: { user_id: string; users: Pick<MemberUser, 'display_name' | 'username'> | null }[];
}

interface InboxConversation {
  id: string;
  type: ConversationType;
  name: string | null;
  avatar_url: string | null;
  created_at: string;
  last_message_at: string | null;
  last_message_preview: string | null;
  last_message_sender_id: string | null;
  disappearing_after_seconds: number | null;
  theme_color: string | null;
  background_image_url: string | null;
  bubble_radius: number | null;
  admins_only_post: boolean | null;
  restrict_saving?: boolean | null;
  conv_members: ConversationMember[];
}

/** My own membership as the backend stores it. */
export interface MembershipRow {
  conversation_id: string;
  role: string;
  last_read_at: string | null;
  seen_at: string | null;
  muted_until: string | null;
  pinned_at: string | null;
  archived_at: string | null;
  last_mention_at: string | null;
  marked_unread: boolean | null;
  folder_id: string | null;
  wallpaper: string | null;
  group_size?: number | null;
  newest_is_system?: boolean | null;
  conversations: InboxConversation | null;
}

/** One chat in a list of chats: my membership together with its conversation. */
export interface InboxItem {
  conversation: InboxConversation;
  /** My own read position. */
  last_read_at: string | null;
  muted_until: string | null;
  pinned_at: string | null;
  archived_at: string | null;
  last_mention_at: string | null;
  marked_unread: boolean;
  folder_id: string | null;
  wallpaper: string | null;
  /** Of a group: all its members, listed or not. */
  group_size?: number | null;
  newest_is_system?: boolean | null;
  isUnread: boolean;
  isMuted: boolean;
  isPinned: boolean;
  isArchived: boolean;
  hasUnreadMention: boolean;
}

const USER = 'id, display_name, username, avatar_url';
const MEMBERS = `conv_members!conv_members_conversation_id_fkey(user_id, role, users!conv_members_user_id_fkey(${USER}))`;
const CONVERSATION = `id, type, name, avatar_url, created_at, last_message_at, last_message_preview, last_message_sender_id, disappearing_after_seconds, theme_color, background_image_url, bubble_radius, admins_only_post, restrict_saving, ${MEMBERS}`;
const MEMBERSHIP = `conversation_id, role, last_read_at, seen_at, muted_until, pinned_at, archived_at, last_mention_at, marked_unread, folder_id, wallpaper, group_size, newest_is_system, conversations!conv_members_conversation_id_fkey(${CONVERSATION})`;

/** A list of chats needs names and faces, not all of a group's thousands: those who were there last. */
const LISTED = 'conversations.conv_members';
const MOST_LISTED = 100;

// ---------------------------------------------------------------------------------------------- lists of chats

/** My chats, or `null` when they could not be read, so that a list can keep what it shows. */
export async function getInboxOrNull(
  me: string,
  archived = false,
  { limit, offset = 0 }: { limit?: number; offset?: number } = {},
): Promise<InboxItem[] | null> {
  const read = (from: number, to: number) =>
    supabase
      .rpc('my_inbox', { archived, skip: from, lim: to - from + 1 })
      .select(MEMBERSHIP)
      .order('last_read_at', { referencedTable: LISTED, ascending: false, nullsFirst: false })
      .limit(MOST_LISTED, { referencedTable: LISTED })
      .overrideTypes<MembershipRow[], { merge: false }>();
  const { data, error } = limit ? await read(offset, offset + limit - 1) : await readPages(read);
  if (error || !data) return null;

  const now = new Date().toISOString();
  const items = data.flatMap((row) => toInboxItem(row, me, now) ?? []);
  // Without them the list shows the photos that everybody sees.
  await addPartnerAvatars(items, me).catch(() => {});
  return items.sort(compareInboxItems);
}

/** Times are compared as text: the backend writes them all in UTC and in one form. */
export function toInboxItem(row: MembershipRow, me: string, now: string): InboxItem | null {
  const { conversations: conversation, conversation_id, role, seen_at, ...mine } = row;
  if (!conversation) return null;
  const members = conversation.conv_members;
  if (!members.some((member) => member.user_id === me)) members.push({ user_id: me, role, users: null });
  const read = seen_at ?? mine.last_read_at;
  const isAfterRead = (time: string | null) => time !== null && (read === null || time > read);
  return {
    ...mine,
    conversation,
    last_read_at: read,
    marked_unread: mine.marked_unread ?? false,
    isUnread:
      mine.marked_unread === true ||
      (conversation.last_message_sender_id !== me && isAfterRead(conversation.last_message_at)),
    isMuted: mine.muted_until !== null && mine.muted_until > now,
    isPinned: mine.pinned_at !== null,
    isArchived: mine.archived_at !== null,
    hasUnreadMention: isAfterRead(mine.last_mention_at),
  };
}

/** The saved chat first, then pinned ones, the latest pin first, then by newest message. */
function compareInboxItems(a: InboxItem, b: InboxItem): number {
  const newestFirst = (left: string | null, right: string | null) =>
    (left ?? '') === (right ?? '') ? 0 : (left ?? '') > (right ?? '') ? -1 : 1;
  return (
    Number(b.conversation.type === 'saved') - Number(a.conversation.type === 'saved') ||
    newestFirst(a.pinned_at, b.pinned_at) ||
    newestFirst(a.conversation.last_message_at, b.conversation.last_message_at)
  );
}

/** A picture with a narrower audience is missing from the public row; the profile details may have it for me. */
async function addPartnerAvatars(items: InboxItem[], me: string): Promise<void> {
  const faceless = items
    .filter((item) => item.conversation.type === 'dm')
    .flatMap((item) => item.conversation.conv_members)
    .flatMap((member) =>
      member.user_id !== me && member.users && !member.users.avatar_url ? member.users : [],
    );
  if (!faceless.length) return;
  const details = await getManyProfileDetails(faceless.map((user) => user.id));
  for (const user of faceless) user.avatar_url = details.get(user.id)?.avatar_url ?? null;
}

export function getConvDisplayName(conversation: NamedConversation, me: string): string {
  if (conversation.type === 'saved') return 'Saved Messages';
  if (conversation.type === 'channel') return conversation.name ?? 'Channel';
  if (conversation.type === 'group') return conversation.name ?? 'Group';
  const partner = conversation.conv_members.find((member) => member.user_id !== me)?.users;
  return personName(partner, 'Member');
}

// ---------------------------------------------------------------------------------------------- opening and making chats

/** The one direct chat with a person, made when there is none. */
export async function getOrCreateDM(
  other: string,
): Promise<{ id: string | null; error: { message: string } | null }> {
  const { data, error } = await supabase.rpc('resolve_dm', { other_user: other });
  return { id: error ? null : data, error };
}

export async function findExistingDM(me: string, other: string): Promise<string | null> {
  const mine = await readPages((from, to) =>
    supabase
      .from('conv_members')
      .select('conversation_id, conversations!conv_members_conversation_id_fkey!inner(type)')
      .eq('user_id', me)
      .eq('conversations.type', 'dm')
      .order('conversation_id')
      .range(from, to),
  );
  if (mine.error) throw mine.error;
  for (const ids of slices(mine.data.map((row) => row.conversation_id))) {
    const [shared] = await unwrap(
      supabase
        .from('conv_members')
        .select('conversation_id')
        .eq('user_id', other)
        .in('conversation_id', ids)
        .limit(1),
    );
    if (shared) return shared.conversation_id;
  }
  return null;
}

interface NewMember {
  user_id: string;
  role?: 'admin' | 'member';
}

type NewConversation = Promise<{
  /** `skipped` counts those who don't let themselves be added. */
  data: { id: string; skipped: number } | null;
  error: { message: string } | null;
}>;

/** The last chat whose members got no good answer. They may be in it all the same, so a second try takes it up. */
let unfinished: { wish: string; id: string } | undefined;

/** Makes the conversation first and its members after it: its maker may read it before being a member. */
async function createConversation(
  row: { type: ConversationType; name?: string; description?: string | null; is_public?: boolean },
  members: NewMember[],
): NewConversation {
  const wish = JSON.stringify([row, members]);
  const made = (id: string, count: number | null) => {
    if (unfinished?.id === id) unfinished = undefined;
    return { data: { id, skipped: Math.max(0, members.length - (count ?? members.length)) }, error: null };
  };

  if (unfinished?.wish === wish) {
    const { id } = unfinished;
    const { count, error } = await supabase
      .from('conv_members')
      .select('user_id', { count: 'exact', head: true })
      .eq('conversation_id', id);
    if (error) return { data: null, error };
    if (count) return made(id, count);
  }

  const { data, error } = await supabase.from('conversations').insert(row).select('id').single();
  if (error) return { data: null, error };
  if (!members.length) return made(data.id, 0);
  const added = await supabase.from('conv_members').insert(
    members.map((member) => ({ conversation_id: data.id, ...member })),
    { count: 'exact' },
  );
  if (!added.error) return made(data.id, added.count);
  unfinished = { wish, id: data.id };
  return { data: null, error: added.error };
}

export const createGroup = (me: string, name: string, memberIds: string[]): NewConversation =>
  createConversation({ type: 'group', name }, [
    { user_id: me, role: 'admin' },
    ...memberIds.map((id) => ({ user_id: id, role: 'member' as const })),
  ]);

export const createChannel = (
  me: string,
  name: string,
  description: string | null | undefined,
  isPublic: boolean,
): NewConversation =>
  createConversation(
    { type: 'channel', name, description: description?.trim() || null, is_public: isPublic },
    [{ user_id: me, role: 'admin' }],
  );

// Two screens that open at once must not each make a saved chat.
const savedChats = new Map<string, Promise<string | null>>();

/** My private chat with myself. `null` when it could neither be found nor made. */
export function getOrCreateSavedConversation(me: string): Promise<string | null> {
  const running = savedChats.get(me);
  if (running) return running;
  const search = findOrMakeSavedChat(me).finally(() => savedChats.delete(me));
  savedChats.set(me, search);
  return search;
}

async function findOrMakeSavedChat(me: string): Promise<string | null> {
  const find = () =>
    supabase
      .from('conv_members')
      .select('conversation_id, conversations!conv_members_conversation_id_fkey!inner(type)')
      .eq('user_id', me)
      .eq('conversations.type', 'saved')
      .limit(1)
      .maybeSingle();
  const found = await find();
  if (found.error) return null;
  if (found.data) return found.data.conversation_id;
  // The backend makes me its member.
  const made = await createConversation({ type: 'saved' }, []);
  // Refused when another phone of mine was first.
  return made.data?.id ?? (await find()).data?.conversation_id ?? null;
}

// ---------------------------------------------------------------------------------------------- channels

/** Whether a chat's content is protected, and what I am in it. */
export async function getProtection(conversationId: string, me: string) {
  const [chat, member] = await Promise.all([
    supabase.from('conversations').select('type, restrict_saving').eq('id', conversationId).maybeSingle(),
    supabase
      .from('conv_members')
      .select('role')
      .eq('conversation_id', conversationId)
      .eq('user_id', me)
      .maybeSingle(),
  ]);
  if (!chat.data) return { data: null, error: chat.error };
  const { type, restrict_saving } = chat.data;
  return {
    data: { type, isProtected: restrict_saving === true, role: member.data?.role ?? null },
    error: null,
  };
}

// ---------------------------------------------------------------------------------------------- my own settings of a chat

const updateMembership = async (
  me: string,
  conversationId: string,
  change: Partial<
    Pick<InboxItem, 'muted_until' | 'pinned_at' | 'archived_at' | 'marked_unread' | 'folder_id' | 'wallpaper'>
  >,
) => supabase.from('conv_members').update(change).eq('user_id', me).eq('conversation_id', conversationId);

export const setMute = (me: string, conversationId: string, until: string | null) =>
  updateMembership(me, conversationId, { muted_until: until });

export const setPin = (me: string, conversationId: string, pinnedAt: string | null) =>
  updateMembership(me, conversationId, { pinned_at: pinnedAt });

export const setArchived = (me: string, conversationId: string, on: boolean) =>
  updateMembership(me, conversationId, { archived_at: on ? new Date().toISOString() : null });

export const markAsUnread = (me: string, conversationId: string) =>
  updateMembership(me, conversationId, { marked_unread: true });

export const setWallpaper = (me: string, conversationId: string, wallpaper: string | null) =>
  updateMembership(me, conversationId, { wallpaper });

/** The same background for every chat I am in now. */
export const setWallpaperEverywhere = async (me: string, wallpaper: string | null) =>
  supabase.from('conv_members').update({ wallpaper }).eq('user_id', me);

export const setConversationFolder = (me: string, conversationId: string, folderId: string | null) =>
  updateMembership(me, conversationId, { folder_id: folderId });
