import { unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';

export const AUDIT_PAGE = 40;

export type AuditCategory = 'members' | 'admins' | 'settings' | 'messages';

export interface AuditEntry {
  id: number;
  at: string;
  action: string;
  category: string;
  /** `null` for the system, and for an account that is gone. */
  actor_id: string | null;
  actor_name: string | null;
  actor_avatar: string | null;
  target_id: string | null;
  target_name: string | null;
  target_avatar: string | null;
  conv_type: string;
  /** What else is known, which depends on the action. */
  meta: Record<string, unknown>;
}

export interface AuditPerson {
  id: string;
  name: string | null;
  avatar_url: string | null;
  /** Entries by or about this person. */
  count: number;
}

interface AuditQuestion {
  /** The last entry of the page before. */
  before?: Pick<AuditEntry, 'at' | 'id'>;
  category?: AuditCategory;
  userId?: string;
}

/** A page of a group's or channel's recent actions, newest first. Only its admins get one. */
export async function getGroupAuditLog(
  conversationId: string,
  { before, category, userId }: AuditQuestion = {},
): Promise<AuditEntry[]> {
  const entries = await unwrap(
    supabase.rpc('group_audit_log', {
      p_conv: conversationId,
      p_limit: AUDIT_PAGE,
      p_before_at: before?.at,
      p_before_id: before?.id,
      p_category: category,
      p_user: userId,
    }),
  );
  return entries as AuditEntry[];
}

/** Who appears in the log, most entries first. */
export const getGroupAuditPeople = (conversationId: string): Promise<AuditPerson[]> =>
  unwrap(supabase.rpc('group_audit_people', { p_conv: conversationId }));
