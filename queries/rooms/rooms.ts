import { invoke } from '@/lib/backend/invoke';
import { unwrap } from '@/lib/backend/result';
import { closeChannel, freshChannel, supabase } from '@/lib/backend/supabase';
import { openPrivateChannel } from '@/queries/calls/channels';
import { eventsOf } from '@/queries/liveEvents';

export type RoomPerson = {
  id: string;
  name: string;
  avatarUrl: string | null;
  /** Runs the room: its host, or an admin of its chat. */
  isHost: boolean;
  maySpeak: boolean;
  /** By a host. */
  muted: boolean;
  handRaised: boolean;
  microphoneOn: boolean;
  cameraOn: boolean;
};

/** A room as somebody inside sees it. */
export type Room = {
  id: string;
  kind: 'voice' | 'video' | 'stream';
  title: string | null;
  hostId: string;
  conversationId: string | null;
  joinMuted: boolean;
  adminsOnlySpeak: boolean;
  inviteOnly: boolean;
  /** What a link needs to let people in. Only its host knows it. */
  invite: string | null;
  count: number;
  people: RoomPerson[];
};

export type JoinAnswer = 'joined' | 'over' | 'removed' | 'locked' | 'full';

/** Why somebody who was inside no longer is. "lost": the backend hasn't heard of them for too long. */
type Out = { out: 'over' | 'removed' | 'elsewhere' | 'lost' };

export type HostOrder =
  | { action: 'allow' | 'mute' | 'unmute' | 'remove'; userId: string }
  | { action: 'settings'; joinMuted: boolean; adminsOnlySpeak: boolean }
  | { action: 'end' };

interface NewRoom {
  title: string;
  conversationId?: string;
  inviteOnly?: boolean;
  /** The planned live chat that this is. */
  planId?: string;
}

/** The rooms that stand by themselves and that I may enter. */
export const listRooms = (kind: 'voice' | 'video') => unwrap(supabase.rpc('list_rooms', { p_kind: kind }));

/** Gives the room's id. A chat that has an open room keeps that one. */
export const startRoom = (kind: 'voice' | 'video', { title, conversationId, inviteOnly, planId }: NewRoom) =>
  unwrap(
    supabase.rpc('start_room', {
      p_kind: kind,
      p_title: title,
      p_conversation: conversationId,
      p_invite_only: inviteOnly,
      p_plan: planId,
    }),
  );

/** Not waited for: the room is there whether or not closed apps hear of it. */
export const announceRoom = (roomId: string): void => void invoke('notify-live', { roomId }).catch(() => {});

export const joinRoom = async (id: string, device: string, invite?: string) =>
  (await unwrap(supabase.rpc('join_room', { p_room: id, p_device: device, p_invite: invite }))) as JoinAnswer;

export const leaveRoom = async (id: string, device: string) =>
  supabase.rpc('leave_room', { p_room: id, p_device: device });

/** A seat that nobody keeps is freed by the backend. */
export const stayInRoom = async (id: string) => supabase.rpc('stay_in_room', { p_room: id });

export const getRoom = async (id: string, device: string) =>
  (await unwrap(supabase.rpc('room_state', { p_room: id, p_device: device }))) as Room | Out;

export const setMySeat = (id: string, seat: { microphone?: boolean; camera?: boolean; hand?: boolean }) =>
  unwrap(
    supabase.rpc('set_my_seat', {
      p_room: id,
      p_microphone: seat.microphone,
      p_camera: seat.camera,
      p_hand: seat.hand,
    }),
  );

export const orderInRoom = async (roomId: string, order: HostOrder): Promise<void> =>
  void (await invoke('live-chat-admin', { roomId, ...order }));

/** The way into the media server; `null` where there is none, and people connect among themselves. */
export const getMediaServer = async (roomId: string) =>
  (await invoke<{ server: { url: string; token: string } | null }>('livekit-token', { roomId })).server;

/** Tells whenever the room or a seat in it may have changed. */
export function watchRoom(name: string, id: string, onChange: () => void): () => void {
  const changes = { event: '*', schema: 'public' } as const;
  const channel = freshChannel(`${name}:${id}`)
    .on('postgres_changes', { ...changes, table: 'voice_rooms', filter: `id=eq.${id}` }, onChange)
    .on(
      'postgres_changes',
      { ...changes, table: 'voice_room_participants', filter: `room_id=eq.${id}` },
      onChange,
    )
    .on('postgres_changes', eventsOf(id), onChange)
    .subscribe((status) => status === 'SUBSCRIBED' && onChange());
  return () => closeChannel(channel);
}

/** Where two people in a room agree on their connection. Nobody else is let into it. */
export function openPairChannel(
  roomId: string,
  pair: [string, string],
  onSignal: (signal: unknown) => void,
  onJoined: () => void,
) {
  const channel = openPrivateChannel(
    `room-link:${roomId}:${[...pair].sort().join(':')}`,
    (joining) => joining.on('broadcast', { event: 'signal' }, ({ payload }) => onSignal(payload)),
    onJoined,
  );
  return { send: (signal: object) => channel.send('signal', signal), close: channel.close };
}
