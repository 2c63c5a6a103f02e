import { supabase } from '@/lib/supabase';

export interface BanRow {
  id: string;
  user_id: string;
  banned_by: string | null;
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
    .select('id, user_id, banned_by, conversation_id, reason, expires_at, created_at')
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
export async function getUnseenWarnings(userId: string): Promise<Warning[]> {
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
