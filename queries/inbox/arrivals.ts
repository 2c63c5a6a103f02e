import { briefly } from '@/lib/async/briefly';
import { freshChannel, supabase } from '@/lib/backend/supabase';
import type { Arrival, Chat, Person } from '@/lib/chat/bannerRules';
import { isSnoozed as readSnooze } from '@/queries/interactive/reminders';

// What the in-app banner hears and asks. Every read that fails gives nothing, and then nothing is shown.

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

/** New messages of all my chats: the backend sends only what I may read. */
export function subscribeToArrivals(onMessage: (message: Arrival) => void): () => void {
  const channel = freshChannel('inapp:messages')
    .on<Arrival>('postgres_changes', inserted('messages'), (change) => onMessage(change.new))
    .subscribe();
  return () => void supabase.removeChannel(channel);
}

/** Live streams and rooms as they begin. */
export function subscribeToLiveStarts(
  onStream: (stream: StreamRow) => void,
  onRoom: (room: RoomRow) => void,
): () => void {
  const channel = freshChannel('inapp:live')
    .on<StreamRow>('postgres_changes', inserted('live_streams'), (change) => onStream(change.new))
    .on<RoomRow>('postgres_changes', inserted('voice_rooms'), (change) => onRoom(change.new))
    .subscribe();
  return () => void supabase.removeChannel(channel);
}

/** Until when I muted the chat; `undefined` when I'm no member, or when it can't be read. */
export const getMutedUntil = briefly(
  async (me: string, conversationId: string): Promise<string | null | undefined> => {
    const { data } = await supabase
      .from('my_conv_members')
      .select('muted_until')
      .eq('conversation_id', conversationId)
      .eq('user_id', me)
      .is('removed_at', null)
      .maybeSingle();
    return data?.muted_until;
  },
);

export const isSnoozed = briefly(readSnooze);

export const getPerson = briefly(async (userId: string): Promise<Person | null> => {
  const { data } = await supabase.from('users').select(PERSON).eq('id', userId).maybeSingle();
  return data;
});

export const getChat = briefly(async (conversationId: string): Promise<Chat | null> => {
  const { data } = await supabase
    .from('conversations')
    .select('type, name')
    .eq('id', conversationId)
    .maybeSingle();
  return data;
});

/** Whether I ever wrote in a chat. */
export async function haveIWritten(me: string, conversationId: string): Promise<boolean> {
  const { data } = await supabase
    .from('messages')
    .select('id')
    .eq('conversation_id', conversationId)
    .eq('sender_id', me)
    .limit(1);
  return Boolean(data?.length);
}

export async function isPrioritySender(me: string, senderId: string): Promise<boolean> {
  const { data } = await supabase
    .from('user_priority_senders')
    .select('sender_id')
    .eq('user_id', me)
    .eq('sender_id', senderId)
    .maybeSingle();
  return data !== null;
}

export async function doIFollow(me: string, userId: string): Promise<boolean> {
  const { data } = await supabase
    .from('user_follows')
    .select('followee_id')
    .eq('follower_id', me)
    .eq('followee_id', userId)
    .maybeSingle();
  return data !== null;
}
