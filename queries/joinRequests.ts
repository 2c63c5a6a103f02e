import { supabase } from '@/lib/supabase';
import type { MemberUser } from '@/queries/conversations';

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

/** Requests that wait for a decision, newest first. */
export async function listJoinRequests(conversationId: string): Promise<JoinRequest[]> {
  const { data } = await supabase
    .from('join_requests')
    .select(
      'id, conversation_id, user_id, status, decided_by, decided_at, created_at, user:users!join_requests_user_id_fkey(id, display_name, username, avatar_url)',
    )
    .eq('conversation_id', conversationId)
    .eq('status', 'pending')
    .order('created_at', { ascending: false })
    .overrideTypes<JoinRequest[], { merge: false }>();
  return data ?? [];
}

/** Lets somebody in, or not. A person who couldn't be added (the group is full, say) keeps waiting. */
export async function decideJoinRequest(
  requestId: string,
  approve: boolean,
  me: string,
): Promise<{ error: { message: string } | null }> {
  const request = await supabase
    .from('join_requests')
    .select('conversation_id, user_id')
    .eq('id', requestId)
    .single();
  if (request.error) return { error: request.error };
  if (approve) {
    // Somebody who is in already keeps the role they have.
    const { error } = await supabase
      .from('conv_members')
      .upsert(
        { ...request.data, role: 'member' },
        { onConflict: 'conversation_id,user_id', ignoreDuplicates: true },
      );
    if (error) return { error };
  }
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
