import { changed, made, unwrap } from '@/lib/backend/result';
import { closeChannel, freshChannel, supabase } from '@/lib/backend/supabase';
import { eventsOf, type LiveEvent } from '@/queries/liveEvents';

/** Tells whenever a room or stream begins, changes or ends. */
export function subscribeToLiveConversations(name: string, onChange: () => void): () => void {
  const channel = freshChannel(`live:${name}`)
    .on('postgres_changes', { event: '*', schema: 'public', table: 'voice_rooms' }, onChange)
    .on('postgres_changes', { event: '*', schema: 'public', table: 'live_streams' }, onChange)
    .subscribe();
  return () => closeChannel(channel);
}

export type VoiceRoomRow = NonNullable<Awaited<ReturnType<typeof getActiveRoomForConversation>>>;

/** A chat has at most one open room. */
export const getActiveRoomForConversation = (conversationId: string) =>
  unwrap(
    supabase
      .from('voice_rooms')
      .select('id, title')
      .eq('conversation_id', conversationId)
      .is('ended_at', null)
      .maybeSingle(),
  );

/** What a room is, for a link or notification that only knows its id. */
export const getRoomPlace = (id: string) =>
  unwrap(supabase.from('voice_rooms').select('kind, conversation_id, title').eq('id', id).maybeSingle());

/** How many are in a chat's room, and the first three of them. */
export async function getRoomHeadcount(roomId: string): Promise<{ count: number; userIds: string[] }> {
  const { data, count } = await supabase
    .from('voice_room_participants')
    .select('user_id', { count: 'exact' })
    .eq('room_id', roomId)
    .is('left_at', null)
    .order('joined_at')
    .limit(3)
    .throwOnError();
  return { count: count ?? 0, userIds: data.map(({ user_id }) => user_id) };
}

/** The next live chat that a chat has planned, also when it is a little overdue. */
export const getNextScheduledChat = (conversationId: string) =>
  unwrap(
    supabase
      .from('scheduled_voice_chats')
      .select('id, title, starts_at')
      .eq('conversation_id', conversationId)
      .order('starts_at')
      .limit(1)
      .maybeSingle(),
  );

export const scheduleVoiceChat = (conversationId: string, title: string, startsAt: Date, id: string) =>
  made(
    supabase.from('scheduled_voice_chats').insert({
      id,
      conversation_id: conversationId,
      title: title || null,
      starts_at: startsAt.toISOString(),
    }),
  );

export const cancelScheduledChat = (id: string) =>
  changed(supabase.from('scheduled_voice_chats').delete().eq('id', id).select('id'));

/** My reminder of a planned live chat. */
export const getChatReminder = (id: string) =>
  unwrap(
    supabase
      .from('user_reminders')
      .select('id')
      .match({ target_kind: 'voice_chat', target_id: id })
      .limit(1)
      .maybeSingle(),
  );

/** Tells whenever a chat's room or its plans may have changed. */
export function watchLiveChat(conversationId: string, onChange: () => void): () => void {
  const changes = { event: '*', schema: 'public', filter: `conversation_id=eq.${conversationId}` } as const;
  const channel = freshChannel(`vrconv:${conversationId}`)
    .on('postgres_changes', { ...changes, table: 'voice_rooms' }, onChange)
    .on('postgres_changes', { ...changes, table: 'scheduled_voice_chats' }, onChange)
    .on<LiveEvent>('postgres_changes', eventsOf(conversationId), ({ new: { kind } }) => {
      if (kind === 'scheduled_voice_chats') onChange();
    })
    .subscribe((status) => status === 'SUBSCRIBED' && onChange());
  return () => closeChannel(channel);
}
