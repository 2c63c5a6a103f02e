import { unwrap } from '@/lib/backend/result';
import { closeChannel, freshChannel, supabase } from '@/lib/backend/supabase';
import type { ChatFacts, MyFacts, Person } from '@/lib/chat/bannerRules';

// What the in-app banner hears and asks.

const PERSON = 'display_name, username, avatar_url';

export interface StreamRow {
  id: string;
  host_id: string;
  status: string | null;
  title: string | null;
}

export interface RoomRow {
  id: string;
  host_id: string;
  conversation_id: string | null;
  title: string | null;
}

const inserted = (table: string) => ({ event: 'INSERT', schema: 'public', table }) as const;

/** Live streams and rooms as they begin. */
export function subscribeToLiveStarts(
  onStream: (stream: StreamRow) => void,
  onRoom: (room: RoomRow) => void,
): () => void {
  const channel = freshChannel('inapp:live')
    .on<StreamRow>('postgres_changes', inserted('live_streams'), (change) => onStream(change.new))
    .on<RoomRow>('postgres_changes', inserted('voice_rooms'), (change) => onRoom(change.new))
    .subscribe();
  return () => closeChannel(channel);
}

export const getMyNoticeFacts = async () => (await unwrap(supabase.rpc('my_notice_facts'))) as MyFacts;

/** `null` when I'm no member. */
export const getChatNoticeFacts = async (conversationId: string) =>
  (await unwrap(supabase.rpc('chat_notice_facts', { p_conversation: conversationId }))) as ChatFacts | null;

/** `null` for somebody who is anonymous to me. */
export const getPerson = (userId: string): Promise<Person | null> =>
  unwrap(supabase.from('users').select(PERSON).eq('id', userId).maybeSingle());

export const isMyMessage = async (me: string, messageId: string): Promise<boolean> =>
  !!(await unwrap(
    supabase.from('messages').select('id').eq('id', messageId).eq('sender_id', me).maybeSingle(),
  ));

export async function doIFollow(me: string, userId: string): Promise<boolean> {
  const { data } = await supabase
    .from('user_follows')
    .select('followee_id')
    .eq('follower_id', me)
    .eq('followee_id', userId)
    .maybeSingle();
  return data !== null;
}
