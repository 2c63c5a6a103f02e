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

/** The newest messages of some chats, found by their times. `null` when they could not be read. */
export async function findLastSenders(chats: { id: string; at: string }[]) {
  const { data } = await supabase
    .from('messages')
    .select('conversation_id, sender_id, created_at, is_system')
    .in(
      'conversation_id',
      chats.map(({ id }) => id),
    )
    .in('created_at', [...new Set(chats.map(({ at }) => at))]);
  return data;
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

/** What the start of the app asks about a new account, and the cover of my profile. */
export async function getMyStart(me: string) {
  const { data } = await supabase
    .from('users')
    .select('interests, onboarded_at, cover_url')
    .eq('id', me)
    .maybeSingle();
  return data;
}
