/*
 * Gathers a person's own data: profile, rows, uploaded files, chats and messages. Chats and
 * messages are read in pages through readPages, which hands each query its first and last row. The
 * list of chats is put together from memberships and, for direct chats, the names found by
 * partnerNames; its ids are what listChatMessages takes to read a single chat.
 */
import { readPages, slices } from '@/lib/backend/pages';
import { unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import { personName } from '@/lib/user/personName';

export const getMyProfileRow = () => unwrap(supabase.rpc('my_profile_row'));

/** My rows of every area, by table; all but the profile and the messages. */
export const getMyRows = () => unwrap(supabase.rpc('my_data'));

type StoredFile = { bucket: string; name: string; bytes: number; type: string; uploaded_at: string };

/** All that I have uploaded. The drive's files and view-once media have no lasting address. */
export async function listMyFiles(): Promise<(StoredFile & { url?: string })[]> {
  const files = (await unwrap(supabase.rpc('my_files'))) as StoredFile[];
  // The address is put together without a request, so it does not prove that the file is still
  // there. Files of other buckets are passed on without a url.
  const media = supabase.storage.from('chat-media');
  return files.map((file) =>
    file.bucket === 'chat-media' ? { ...file, url: media.getPublicUrl(file.name).data.publicUrl } : file,
  );
}

/** The other person of each direct chat. */
async function partnerNames(me: string, chatIds: string[]): Promise<Map<string, string>> {
  // An `in` filter travels in the address of the request, so a long list of ids is asked for in
  // slices, side by side. A chat with nobody else in it gets no entry in the map.
  const pages = await Promise.all(
    slices(chatIds).map((ids) =>
      unwrap(
        supabase
          .from('conv_members')
          .select('conversation_id, users (display_name, username)')
          .in('conversation_id', ids)
          .neq('user_id', me),
      ),
    ),
  );
  return new Map(pages.flat().map((member) => [member.conversation_id, personName(member.users, 'Chat')]));
}

/** All my chats with the names I know them by, the latest activity first. */
export async function listMyChatsBrief(me: string) {
  // Pages need a fixed order, or rows could be skipped or repeated between them; the order by
  // activity comes only at the end. The inner join drops memberships whose conversation can't be
  // read.
  const members = await unwrap(
    readPages((from, to) =>
      supabase
        .from('conv_members')
        .select('role, joined_at, conversations!inner (id, type, name, last_message_at, restrict_saving)')
        .eq('user_id', me)
        .order('conversation_id')
        .range(from, to),
    ),
  );
  // Lifts the conversation's columns to the top, beside role and joined_at, so that `id` is the
  // chat's id.
  const chats = members.map(({ conversations, ...membership }) => ({ ...conversations, ...membership }));
  const partners = await partnerNames(
    me,
    chats.filter((chat) => chat.type === 'dm').map((chat) => chat.id),
  );
  // A direct chat whose partner is not in the map becomes "Chat", and a group with a null or empty
  // name becomes "Group".
  const nameOf = ({ id, type, name }: (typeof chats)[number]) =>
    type === 'saved' ? 'Saved Messages' : type === 'dm' ? (partners.get(id) ?? 'Chat') : name || 'Group';
  // ISO times in one format sort correctly as text. A chat without messages counts as an empty
  // string and so ends up last.
  return chats
    .map((chat) => ({ ...chat, name: nameOf(chat) }))
    .sort((a, b) => (b.last_message_at ?? '').localeCompare(a.last_message_at ?? ''));
}

export type ChatBrief = Awaited<ReturnType<typeof listMyChatsBrief>>[number];

/** A chat's messages, oldest first; with `from`, only one person's. */
export const listChatMessages = (conversationId: string, { from, most }: { from?: string; most?: number }) =>
  unwrap(
    readPages(
      (first, last) =>
        supabase
          .from('messages')
          .select(
            'id, sender_id, content, media_type, media_name, created_at, edited_at, is_system, expires_at, users!messages_sender_id_fkey (display_name, username)',
          )
          .match({ conversation_id: conversationId, ...(from && { sender_id: from }) })
          .order('created_at')
          .order('id')
          .range(first, last),
      most,
    ),
  );

export type KeptMessage = Awaited<ReturnType<typeof listChatMessages>>[number];
