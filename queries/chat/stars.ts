/*
 * Sets and removes a user's stars on messages and reads them back in pages, each star joined with
 * its message, the sender and the chat. Pages follow the time of the star, so an old message
 * starred today comes first. To go on, the caller hands the `created_at` of the last star back as
 * `before`.
 */
import { unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import type { MemberUser } from '@/queries/chat/conversations';

export const STARRED_PAGE_SIZE = 50;

export interface StarredItem {
  id: string;
  /** When it was starred. */
  created_at: string;
  /** Empty when the message can no longer be read. */
  message: {
    id: string;
    content: string | null;
    media_url: string | null;
    media_type: string | null;
    media_name: string | null;
    /**
     * When the message was sent; paging needs the star's own `created_at` instead.
     */
    created_at: string;
    sender_id: string | null;
    conversation_id: string;
    users: Omit<MemberUser, 'id'> | null;
    conversations: { id: string; type: string; name: string | null } | null;
  } | null;
}

/**
 * The name after each `!` is the foreign key that the join follows.
 */
const MESSAGE =
  'id, content, media_url, media_type, media_name, created_at, sender_id, conversation_id, users!messages_sender_id_fkey(display_name, username, avatar_url), conversations!messages_conversation_id_fkey(id, type, name)';

/**
 * Starring again leaves the existing row untouched, so the star keeps its time and its place in
 * the list.
 */
export const starMessage = async (userId: string, messageId: string) =>
  supabase
    .from('starred_messages')
    .upsert(
      { user_id: userId, message_id: messageId },
      { onConflict: 'user_id,message_id', ignoreDuplicates: true },
    );

export const unstarMessage = async (userId: string, messageId: string) =>
  supabase.from('starred_messages').delete().eq('user_id', userId).eq('message_id', messageId);

/** The newest star first. `before` is the star time of the last one shown. */
export async function getStarredMessages(
  userId: string,
  { limit = STARRED_PAGE_SIZE, before }: { limit?: number; before?: string } = {},
) {
  const stars = supabase
    .from('starred_messages')
    .select(`id, created_at, message:messages!starred_messages_message_id_fkey(${MESSAGE})`)
    .eq('user_id', userId)
    .order('created_at', { ascending: false })
    .limit(limit);
  // The filter can still join after `limit`, because nothing is sent until the query is awaited.
  // `lt` is strict, so the last star shown does not come again.
  return unwrap(
    (before ? stars.lt('created_at', before) : stars).overrideTypes<StarredItem[], { merge: false }>(),
  );
}
