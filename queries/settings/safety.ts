import { made, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';

export interface BanRow {
  id: string;
  user_id: string;
  /** The chat it is about; `null` for the whole account. */
  conversation_id: string | null;
  reason: string | null;
  /** `null` for ever. */
  expires_at: string | null;
  created_at: string;
}

/** The suspension that holds longest. `known` is false when it could not be read. */
export async function getActiveGlobalBan(userId: string): Promise<{ ban: BanRow | null; known: boolean }> {
  const { data, error } = await supabase
    .from('user_bans')
    .select('id, user_id, conversation_id, reason, expires_at, created_at')
    .eq('user_id', userId)
    .is('conversation_id', null)
    .or(`expires_at.is.null,expires_at.gt.${new Date().toISOString()}`)
    .order('expires_at', { ascending: false, nullsFirst: true })
    .limit(1)
    .maybeSingle();
  return { ban: data, known: !error };
}

export interface Warning {
  id: string;
  reason: string | null;
}

/** Warnings about the whole account that the person has not confirmed yet, oldest first. */
export async function listUnseenWarnings(userId: string): Promise<Warning[]> {
  const { data } = await supabase
    .from('user_warnings')
    .select('id, reason')
    .eq('user_id', userId)
    .is('conversation_id', null)
    .is('seen_at', null)
    .order('created_at');
  return data ?? [];
}

export const acknowledgeWarnings = async (ids: string[]) =>
  supabase.rpc('acknowledge_warnings', { p_ids: ids });

export const blockUser = async (me: string, otherId: string) =>
  supabase.from('blocks').insert({ blocker_id: me, blocked_id: otherId });

export const unblockUser = async (me: string, otherId: string) =>
  supabase.from('blocks').delete().eq('blocker_id', me).eq('blocked_id', otherId);

/** Whether I block somebody. Who blocks me is not for me to undo. */
export async function isBlocked(me: string, otherId: string): Promise<boolean> {
  const { data } = await supabase
    .from('blocks')
    .select('blocked_id')
    .eq('blocker_id', me)
    .eq('blocked_id', otherId)
    .maybeSingle();
  return !!data;
}

export interface BlockedUser {
  blocked_id: string;
  users: {
    id: string;
    username: string | null;
    display_name: string | null;
    avatar_url: string | null;
  } | null;
}

export const getBlockedUsers = (me: string): Promise<BlockedUser[]> =>
  unwrap(
    supabase
      .from('blocks')
      .select('blocked_id, users!blocks_blocked_id_fkey (id, username, display_name, avatar_url)')
      .eq('blocker_id', me),
  );

// ---------------------------------------------------------------------------------------------- data rights

export interface DsarRequestRow {
  id: string;
  kind: 'export' | 'rectify' | 'erase' | (string & {});
  status: 'pending' | 'in_progress' | 'completed' | 'rejected' | (string & {});
  requested_at: string;
}

/** Asks for a copy of one's data, its correction or its erasure. People answer these. */
export const fileDsar = (userId: string, kind: 'export' | 'rectify' | 'erase', id?: string) =>
  made(supabase.from('dsar_requests').insert({ id, user_id: userId, kind }));

/** The newest first. */
export const listMyDsars = (userId: string, most = 5): Promise<DsarRequestRow[]> =>
  unwrap(
    supabase
      .from('dsar_requests')
      .select('id, kind, status, requested_at')
      .eq('user_id', userId)
      .order('requested_at', { ascending: false })
      .limit(most),
  );

// ---------------------------------------------------------------------------------------------- reports

/** What a report is about; the more it names, the easier it is to judge. */
export interface ReportTarget {
  userId?: string | null;
  messageId?: string | null;
  conversationId?: string | null;
}

export const REPORT_CATEGORIES: readonly [key: string, label: string][] = [
  ['spam', 'Spam'],
  ['scam', 'Scam or fraud'],
  ['harassment', 'Harassment or bullying'],
  ['hate', 'Hate speech'],
  ['sexual', 'Nudity or sexual content'],
  ['violence', 'Violence or threats'],
  ['child_safety', 'Child safety'],
  ['illegal', 'Illegal goods or services'],
  ['privacy', 'Private information'],
  ['impersonation', 'Pretending to be someone'],
  ['other', 'Something else'],
];

const LONGEST_EXCERPT = 2000;

/** The text cut to so many UTF-16 units, without half an emoji at its end. */
export const clip = (text: string, most: number): string =>
  text.slice(0, most).replace(/[\uD800-\uDBFF]$/, '');

export const submitReport = (
  me: string,
  category: string,
  target: ReportTarget,
  reason: string | null = null,
  excerpt: string | null = null,
  id?: string,
) =>
  made(
    supabase.from('reports').insert({
      id,
      reporter_id: me,
      target_user_id: target.userId ?? null,
      target_message_id: target.messageId ?? null,
      conversation_id: target.conversationId ?? null,
      category,
      reason,
      excerpt: clip(excerpt?.trim() ?? '', LONGEST_EXCERPT) || null,
    }),
  );
