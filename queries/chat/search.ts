import { unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import type { ConversationType, MemberUser } from '@/queries/chat/conversations';

export const MESSAGE_SEARCH_PAGE = 30;

export interface PublicChatHit {
  id: string;
  name: string | null;
  type: 'group' | 'channel';
  avatar_url: string | null;
  description: string | null;
  /** `null` for a channel that keeps it to itself. */
  member_count: number | null;
  needs_approval: boolean;
  is_member: boolean;
}

export interface MessageSearchHit {
  id: string;
  conversation_id: string;
  conv_type: ConversationType;
  chat_title: string | null;
  sender_id: string | null;
  sender_name: string | null;
  /** My partner in a direct chat. */
  other_user_id: string | null;
  content: string | null;
  created_at: string;
}

export type MessageSearchKind = 'all' | 'dm' | 'group' | 'channel';

/** Public groups and channels by name; none for less than two characters. */
export async function searchPublicChats(q: string, lim = 20): Promise<PublicChatHit[]> {
  const text = q.trim();
  if (text.length < 2) return [];
  return (await unwrap(supabase.rpc('search_public_chats', { q: text, lim }))) as PublicChatHit[];
}

/** "joined", "requested" when an admin has to agree, anything else when I was in already. */
export async function joinPublicChat(
  conversationId: string,
): Promise<{ result: string | null; error: string | null }> {
  const { data, error } = await supabase.rpc('join_public_chat', { conv: conversationId });
  return error ? { result: null, error: error.message } : { result: data, error: null };
}

/** My messages that hold a text, newest first. `before` is the `created_at` of the last hit shown. */
export async function searchMyMessages(q: string, kind: MessageSearchKind = 'all', before?: string) {
  const asked = { q: q.trim(), kind: kind === 'all' ? undefined : kind, before, lim: MESSAGE_SEARCH_PAGE };
  return (await unwrap(supabase.rpc('search_my_messages', asked))) as MessageSearchHit[];
}

export const CONVERSATION_SEARCH_LIMIT = 50;

export interface ConversationHit {
  id: string;
  content: string | null;
  created_at: string;
  sender_id: string | null;
  users: Omit<MemberUser, 'id'> | null;
}

/** Messages of one chat that hold a text, newest first. */
export const searchConversation = (conversationId: string, text: string): Promise<ConversationHit[]> =>
  unwrap(
    supabase
      .rpc('search_chat', { conv: conversationId, q: text, lim: CONVERSATION_SEARCH_LIMIT })
      .select(
        'id, content, created_at, sender_id, users!messages_sender_id_fkey(display_name, username, avatar_url)',
      )
      .order('created_at', { ascending: false }),
  );
