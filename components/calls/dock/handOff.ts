import { useLocalSearchParams } from 'expo-router';
import { useEffect } from 'react';
import { callDock } from '@/lib/calls/callDock';
import { leave } from '@/lib/navigation/leave';
import { getRoomPlace } from '@/queries/rooms/liveChats';
import { isTalking } from '@/services/calls/incomingCalls';
import { mayTakeDock } from '@/services/calls/startCall';

// The routes of calls, rooms and streams draw nothing: they hand their session to the dock and leave.

type Params = Record<string, string> & { id: string };

function useDockHandoff(handOver: (params: Params) => unknown): null {
  const params = useLocalSearchParams<Params>();
  useEffect(() => {
    handOver(params);
    const frame = requestAnimationFrame(() => leave('/'));
    return () => cancelAnimationFrame(frame);
  }, []);
  return null;
}

async function open(kind: string, params: Params) {
  if (await mayTakeDock(`${kind}:${params.id}`)) callDock.open(kind, params);
}

export const CallRoute = () =>
  useDockHandoff((params) => {
    // While I am talking or on air, the call shows by itself and asks first.
    const isBusy = isTalking() || callDock.isHosting();
    const waits = params.role === 'callee' && isBusy && callDock.current()?.key !== `call:${params.id}`;
    if (!waits) callDock.open('call', params);
  });

export const LiveRoute = () => useDockHandoff((params) => open('live', params));

/** Notifications know a room by its id alone, whatever kind it is. */
const useRoomHandoff = (named: 'voice' | 'video') =>
  useDockHandoff(async (params) => {
    // A room by invitation can't be looked at from outside; the view tells what is wrong with any other.
    const room = await getRoomPlace(params.id).catch(() => null);
    if (room?.conversation_id)
      return open('live-chat', { id: room.conversation_id, room: params.id, title: room.title ?? '' });
    if (room?.kind === 'stream') return open('live', params);
    return open(`${room?.kind ?? named}-room`, params);
  });

export const VoiceRoomRoute = () => useRoomHandoff('voice');
export const VideoRoomRoute = () => useRoomHandoff('video');
