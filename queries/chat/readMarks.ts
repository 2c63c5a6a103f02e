import { freshChannel, supabase } from '@/lib/backend/supabase';
import type { MemberUser } from '@/queries/chat/conversations';
import { eventsOf, type LiveEvent } from '@/queries/liveEvents';

export interface MessageReaderRow {
  user_id: string;
  last_read_at: string;
  users: MemberUser | null;
}

/** Marks the whole chat read. */
export const markAsRead = async (conversationId: string) =>
  supabase.rpc('mark_chat_read', { conv: conversationId });

/** Marks the chat read up to the `created_at` of the newest message I have seen. */
export const markReadUpTo = async (conversationId: string, upto: string) =>
  supabase.rpc('mark_chat_read', { conv: conversationId, upto });

export const markAllAsRead = async () => supabase.rpc('mark_all_chats_read');

/** Makes everything after `before` unread again, for me only. */
export const markUnreadFrom = async (conversationId: string, before: string) =>
  supabase.rpc('mark_chat_unread_from', { conv: conversationId, before });

/** Follows how far my partner has read. The caller removes the channel. */
export function subscribeToPartnerReads(
  conversationId: string,
  partner: string,
  onRead: (lastReadAt: string | null) => void,
) {
  return freshChannel(`reads:${conversationId}:${partner}`)
    .on<LiveEvent>('postgres_changes', eventsOf(conversationId), ({ new: { kind, detail } }) => {
      if (kind === 'read' && detail.by === partner) onRead(detail.at);
    })
    .subscribe();
}

/** Who has read a message: everybody but its sender who read the chat after it came. */
export async function getMessageReaders(conversationId: string, since: string, sender: string) {
  return supabase
    .from('conv_members')
    .select('user_id, last_read_at, users!conv_members_user_id_fkey(id, display_name, username, avatar_url)')
    .eq('conversation_id', conversationId)
    .neq('user_id', sender)
    .gte('last_read_at', since)
    .overrideTypes<MessageReaderRow[], { merge: false }>();
}
