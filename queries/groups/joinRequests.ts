import { supabase } from '@/lib/backend/supabase';
import type { MemberUser } from '@/queries/chat/conversations';

export interface JoinRequest {
  id: string;
  conversation_id: string;
  user_id: string;
  status: 'pending' | 'approved' | 'rejected';
  decided_by: string | null;
  decided_at: string | null;
  created_at: string;
  user: MemberUser | null;
}

/** Asks to be let in. After a decision the same request waits again. */
export const requestToJoin = async (conversationId: string, me: string) =>
  supabase
    .from('join_requests')
    .upsert(
      { conversation_id: conversationId, user_id: me, status: 'pending' },
      { onConflict: 'conversation_id,user_id' },
    );

/** Requests that wait for a decision, newest first; `null` when they could not be read. */
export async function listJoinRequests(conversationId: string): Promise<JoinRequest[] | null> {
  const { data } = await supabase
    .from('join_requests')
    .select(
      'id, conversation_id, user_id, status, decided_by, decided_at, created_at, user:users!join_requests_user_id_fkey(id, display_name, username, avatar_url)',
    )
    .eq('conversation_id', conversationId)
    .eq('status', 'pending')
    .order('created_at', { ascending: false })
    .overrideTypes<JoinRequest[], { merge: false }>();
  return data;
}

/**
 * Lets somebody in, or not. The backend adds an approved person itself: when it can't (the group is full, say), the
 * request goes on waiting.
 */
export async function decideJoinRequest(
  requestId: string,
  approve: boolean,
  me: string,
): Promise<{ error: { message: string } | null }> {
  const { error } = await supabase
    .from('join_requests')
    .update({
      status: approve ? 'approved' : 'rejected',
      decided_by: me,
      decided_at: new Date().toISOString(),
    })
    .eq('id', requestId)
    .select('id')
    .single();
  return { error };
}
