import { made, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import { openPrivateChannel } from '@/queries/calls/channels';
import type { JoinAnswer } from '@/queries/rooms/rooms';

export type StreamAccess = 'everyone' | 'subscribers' | 'paid';

const STREAM =
  'id, host_id, title, status, access, price_coins, host:users!live_streams_host_id_fkey(username, display_name, avatar_url)';

export type LiveStream = Awaited<ReturnType<typeof listLiveStreams>>[number];
export type StreamMessage = Awaited<ReturnType<typeof listStreamMessages>>[number];

export const listLiveStreams = () =>
  unwrap(
    supabase
      .from('live_streams')
      .select(STREAM)
      .eq('status', 'live')
      .order('started_at', { ascending: false })
      .limit(100),
  );

export const getStream = (id: string): Promise<LiveStream | null> =>
  unwrap(supabase.from('live_streams').select(STREAM).eq('id', id).maybeSingle());

/** Gives the stream's id, which is also its room's. */
export const goLive = (title: string, access: StreamAccess, price?: number) =>
  unwrap(supabase.rpc('go_live', { p_title: title, p_access: access, p_price: price }));

/** Pays for a stream and takes a seat; where there is none to take, nothing is paid. */
export const unlockStream = async (id: string, device: string) =>
  (await unwrap(supabase.rpc('unlock_stream', { p_stream: id, p_device: device }))) as JoinAnswer;

/** The latest lines of a stream's chat, the newest first. */
export const listStreamMessages = (id: string) =>
  unwrap(
    supabase
      .from('stream_messages')
      .select(
        'id, kind, content, sender_id, sender:users!stream_messages_sender_id_fkey(username, display_name)',
      )
      .eq('stream_id', id)
      .order('created_at', { ascending: false })
      .limit(50),
  );

export const sendStreamMessage = (streamId: string, content: string, id: string) =>
  made(supabase.from('stream_messages').insert({ id, stream_id: streamId, content }));

/** The audience among themselves: tells of new lines, and carries reactions, which nobody keeps. */
export function openChatter(id: string, onLines: () => void, onReaction: (emoji: unknown) => void) {
  const channel = openPrivateChannel(
    `chatter:${id}`,
    (joining) =>
      joining
        .on('broadcast', { event: 'reaction' }, ({ payload }) => onReaction(payload?.emoji))
        .on(
          'postgres_changes',
          { event: 'INSERT', schema: 'public', table: 'stream_messages', filter: `stream_id=eq.${id}` },
          onLines,
        ),
    onLines,
  );
  return { react: (emoji: string) => channel.send('reaction', { emoji }), close: channel.close };
}
