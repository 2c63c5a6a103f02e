import { unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import { getProtection } from '@/queries/chat/conversations';

export type SharedKind = 'media' | 'file' | 'link' | 'voice';

export const SHARED_PAGE_SIZE = 60;

export interface SharedMediaItem {
  /** The message that brought it. */
  id: string;
  created_at: string;
  sender_id: string | null;
  media_url: string | null;
  media_type: string | null;
  media_name: string | null;
  content: string | null;
}

export interface SharedMonth {
  /** Begins with year and month: "2026-12". */
  month: string;
  items: number;
}

export interface SharedAccess {
  /** Others' items are to be looked at only. */
  locked: boolean;
  type: string | null;
  otherUserId: string | null;
}

/** What was shared in a chat, newest first. A full page means that there may be more. */
export async function listSharedItems(
  conversationId: string,
  kind: SharedKind,
  { before, limit = SHARED_PAGE_SIZE }: { before?: string | null; limit?: number } = {},
): Promise<{ data: SharedMediaItem[]; error: string | null }> {
  const { data, error } = await supabase.rpc('shared_media_items', {
    p_conversation: conversationId,
    p_kind: kind,
    p_limit: limit,
    ...(before && { p_before: before }),
  });
  return { data: (data ?? []) as SharedMediaItem[], error: error?.message ?? null };
}

/** The months that hold items of a kind, by this phone's calendar. */
export async function listSharedMonths(conversationId: string, kind: SharedKind): Promise<SharedMonth[]> {
  const months = await unwrap(
    supabase.rpc('shared_media_months', {
      p_conversation: conversationId,
      p_kind: kind,
      p_offset_min: -new Date().getTimezoneOffset(),
    }),
  );
  return months.map(({ month, items }) => ({ month, items: Number(items) || 0 }));
}

export async function getSharedAccess(conversationId: string, me: string): Promise<SharedAccess> {
  const chat = await unwrap(getProtection(conversationId, me));
  const type = chat?.type ?? null;
  // The same as in the chat itself: this screen must not be the way around it.
  const locked = !chat || (chat.isProtected && (type === 'dm' || chat.role !== 'admin'));
  if (type !== 'dm') return { locked, type, otherUserId: null };
  const { data: partner } = await supabase
    .from('conv_members')
    .select('user_id')
    .eq('conversation_id', conversationId)
    .neq('user_id', me)
    .limit(1)
    .maybeSingle();
  return { locked, type, otherUserId: partner?.user_id ?? null };
}
