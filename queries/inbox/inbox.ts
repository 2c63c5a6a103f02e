import { supabase } from '@/lib/backend/supabase';

// What only the list of chats reads.

/** A message as it arrives live. */
export interface LiveMessage {
  id: string;
  conversation_id: string;
  created_at: string;
  sender_id: string | null;
  is_system: boolean | null;
  media_type: string | null;
  media_url: string | null;
  content: string | null;
}

/** Who else has read some chats at or after a time. */
export async function findReaders(conversationIds: string[], me: string, since: string) {
  const { data } = await supabase
    .from('conv_members')
    .select('conversation_id, last_read_at')
    .in('conversation_id', conversationIds)
    .neq('user_id', me)
    .gte('last_read_at', since)
    .limit(1000);
  return data;
}

/** What the start of the app asks about a new account, and my profile. */
export async function getMyStart(me: string) {
  const { data } = await supabase
    .from('my_user')
    .select('interests, onboarded_at, timezone, avatar_url, display_name, username, phone, cover_url')
    .eq('id', me)
    .maybeSingle();
  return data;
}
