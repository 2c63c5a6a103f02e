import type { RealtimeChannel } from '@supabase/supabase-js';
import { closeChannel, realtimeReady, supabase } from '@/lib/backend/supabase';

export interface PrivateChannel {
  /** Lost while the line is down: whoever needs an answer says it again. */
  send(event: string, payload: object): void;
  close(): void;
}

const REJOIN_MS = 2000;

/**
 * A channel that the database admits people to. `listen` adds what to hear; `onJoined` comes each time it is
 * joined, since things may have been missed before.
 */
export function openPrivateChannel(
  name: string,
  listen: (channel: RealtimeChannel) => unknown,
  onJoined: () => void = () => {},
): PrivateChannel {
  let channel: RealtimeChannel | undefined;
  let closed = false;
  let rejoin: ReturnType<typeof setTimeout> | undefined;

  async function join() {
    await realtimeReady();
    if (closed) return;
    // The client hands out the old channel of a name until that is gone.
    const old = supabase.getChannels().find(({ topic }) => topic === `realtime:${name}`);
    if (old) await supabase.removeChannel(old);
    if (closed) return;
    channel = supabase.channel(name, { config: { private: true } });
    listen(channel);
    channel.subscribe((status) => {
      if (closed) return;
      if (status === 'SUBSCRIBED') onJoined();
      // After an error the client tries again by itself, but not after the server has closed the channel.
      if (status === 'CLOSED') rejoin = setTimeout(join, REJOIN_MS);
    });
  }
  void join();

  return {
    send(event, payload) {
      const isUp = channel?.state === 'joined' && supabase.realtime.isConnected();
      if (isUp) void channel?.send({ type: 'broadcast', event, payload });
    },
    close() {
      closed = true;
      clearTimeout(rejoin);
      if (channel) closeChannel(channel);
    },
  };
}
