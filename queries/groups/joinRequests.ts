import { changed, unwrap } from '@/lib/backend/result';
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

/** Requests that wait for a decision, newest first. */
export const listJoinRequests = (conversationId: string): Promise<JoinRequest[]> =>
  unwrap(
    supabase
      .from('join_requests')
      .select(
        'id, conversation_id, user_id, status, decided_by, decided_at, created_at, user:users!join_requests_user_id_fkey(id, display_name, username, avatar_url)',
      )
      .eq('conversation_id', conversationId)
      .eq('status', 'pending')
      .order('created_at', { ascending: false })
      .overrideTypes<JoinRequest[], { merge: false }>(),
  );

/**
 * Lets somebody in, or not. The backend adds an approved person itself: when it can't (the group is full, say), the
 * request goes on waiting.
 */
export const decideJoinRequest = (requestId: string, approve: boolean, me: string) =>
  changed(
    supabase
      .from('join_requests')
      .update({ status: approve ? 'approved' : 'rejected', decided_by: me })
      .eq('id', requestId)
      .select('id'),
    'This request is no longer waiting, or you are no longer an admin.',
  );
