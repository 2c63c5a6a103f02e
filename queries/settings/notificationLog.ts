/*
 * Reads, clears and takes apart a person's notification log. Paging goes by time: the created_at
 * of the last row shown is passed as `before` to get the older ones.
 */
import { unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';

export const NOTIFICATION_LOG_PAGE_SIZE = 50;

export interface NotificationLogRow {
  id: string;
  /** What happened, and after a colon who did it. */
  kind: string;
  title: string | null;
  body: string | null;
  conversation_id: string | null;
  delivered: boolean | null;
  created_at: string;
}

/** A page of the alerts about follows, likes and reactions, the newest first. */
export function listNotificationLog(me: string, before?: string): Promise<NotificationLogRow[]> {
  const rows = supabase
    .from('notification_log')
    .select('id, kind, title, body, conversation_id, delivered, created_at')
    .eq('user_id', me)
    .order('created_at', { ascending: false })
    .limit(NOTIFICATION_LOG_PAGE_SIZE);
  return unwrap(before ? rows.lt('created_at', before) : rows);
}

export const clearNotificationLog = async (me: string) =>
  supabase.from('notification_log').delete().eq('user_id', me);

/**
 * "like:" followed by a 36-character id gives kind "like" and that id as actor; "like:abc" gives
 * "like" and null. Text without a colon is all kind, and text that starts with one is kept whole
 * as the kind.
 */
export function parseNotificationKind(text: string): { kind: string; actorId: string | null } {
  const [kind, actor = ''] = text.split(':');
  return { kind: kind || text, actorId: /^[0-9a-f-]{36}$/i.test(actor) ? actor : null };
}
