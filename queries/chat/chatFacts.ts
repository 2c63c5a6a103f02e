import { isMalformedId, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import type { MemberUser } from '@/queries/chat/conversations';
import type { ConversationUpdate } from '@/queries/chat/pins';
import type { MemberTagMap } from '@/queries/groups/memberTags';

export interface ChatMemberBrief extends MemberUser {
  username: string;
  role: string;
}

export interface ChatPartner extends MemberUser {
  /** As far as I may know. */
  last_seen: string | null;
  live_status: unknown;
  last_read_at: string | null;
  /** Takes no messages at all. */
  refuses: boolean;
  allows: { polls: boolean; tips: boolean; gifts: boolean; calls: boolean };
  away: { until: string; reply: string | null } | null;
  activity: { kind: string; detail: string | null } | null;
}

/** All that a chat shows beside its messages and pins. */
export interface ChatFacts {
  row: ConversationUpdate;
  isAdmin: boolean;
  wallpaperId: string | null;
  /** I gave it a PIN. */
  isLocked: boolean;
  memberCount: number;
  myself: MemberUser;
  partner: ChatPartner | null;
  /** Admins first; nobody in a direct chat. */
  members: ChatMemberBrief[];
  memberTags: MemberTagMap;
  starredIds: string[];
  scheduled: { count: number; due: number };
  /** How far I have read, and what others wrote since. The count ends at 1,001. */
  readTo: string | null;
  unread: { firstAt: string; count: number } | null;
}

/** `null` when I am not in the chat, or there is none. `seen` is how far this phone has shown it. */
export async function getChatFacts(conversationId: string, seen: string | null): Promise<ChatFacts | null> {
  try {
    const facts: unknown = await unwrap(
      supabase.rpc('chat_facts', { conv: conversationId, ...(seen && { seen }) }),
    );
    return facts as ChatFacts | null;
  } catch (error) {
    if (isMalformedId(error)) return null;
    throw error;
  }
}

/** The kind of a chat and, for a direct one, my partner in it. */
export async function getChatKind(conversationId: string, me: string | null) {
  const { data } = await supabase
    .from('conversations')
    .select('type, conv_members(user_id)')
    .eq('id', conversationId)
    .maybeSingle();
  if (!data) return null;
  const partner =
    data.type === 'dm' ? data.conv_members.find(({ user_id }) => user_id !== me)?.user_id : null;
  return { type: data.type, partner: partner ?? null };
}

/** Who made a chat; `null` when that could not be read. */
export async function getChatOwner(conversationId: string) {
  const { data } = await supabase
    .from('conversations')
    .select('created_by')
    .eq('id', conversationId)
    .maybeSingle();
  return data;
}
