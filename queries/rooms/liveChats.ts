import { freshChannel, supabase } from '@/lib/backend/supabase';

/** Chat → what runs in it now: a voice room or a live stream. */
export type LiveConversationMap = Record<string, 'voice' | 'stream'>;

const MOST = 200;

/** `null` when it could not be read. */
export async function listLiveConversations(): Promise<LiveConversationMap | null> {
  const [rooms, streams] = await Promise.all([
    supabase
      .from('voice_rooms')
      .select('conversation_id')
      .is('ended_at', null)
      .not('conversation_id', 'is', null)
      .limit(MOST),
    supabase
      .from('live_streams')
      .select('conversation_id')
      .eq('status', 'live')
      .not('conversation_id', 'is', null)
      .limit(MOST),
  ]);
  if (!rooms.data || !streams.data) return null;
  const live: LiveConversationMap = {};
  for (const { conversation_id: id } of rooms.data) if (id) live[id] = 'voice';
  // Who streams from a room is seen as streaming.
  for (const { conversation_id: id } of streams.data) if (id) live[id] = 'stream';
  return live;
}

/** Tells whenever a room or stream begins, changes or ends. */
export function subscribeToLiveConversations(name: string, onChange: () => void): () => void {
  const channel = freshChannel(`inbox:live:${name}`)
    .on('postgres_changes', { event: '*', schema: 'public', table: 'voice_rooms' }, onChange)
    .on('postgres_changes', { event: '*', schema: 'public', table: 'live_streams' }, onChange)
    .subscribe();
  return () => void supabase.removeChannel(channel).catch(() => {});
}
