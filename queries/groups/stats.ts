import { unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';

export type StatsDay = { d: string; joins: number; leaves: number; messages: number };

export type GroupStats = {
  members: number;
  admins: number;
  joins: number;
  leaves: number;
  messages: number;
  senders: number;
  /** Oldest first; the last is today. */
  days: StatsDay[];
  /** Messages by the hour of the day. */
  hours: number[];
  /** Most messages first. */
  top: { user_id: string; name: string | null; avatar_url: string | null; count: number }[];
};

/** The last thirty days of a group or channel, by this phone's clock. Only its admins get them. */
export async function getGroupStats(conversationId: string): Promise<GroupStats> {
  const stats = await unwrap(
    supabase.rpc('group_stats', { p_conv: conversationId, p_tz_offset_min: new Date().getTimezoneOffset() }),
  );
  return stats as GroupStats;
}
