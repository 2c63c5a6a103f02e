/*
 * Carries out a host's order on a room in two steps. `carryOut` picks the database call for the
 * action, and an error from it ends the request before the media server hears anything.
 * `tellMediaServer` then closes the room, removes a person, or sends out speaking rights as the
 * database now holds them.
 */
import type { SupabaseClient } from '@supabase/supabase-js';
import { RoomServiceClient } from 'livekit-server-sdk';
import { adminClient, caller } from '../_shared/clients.ts';
import { mediaServer, rightsOf, roomName } from '../_shared/mediaServer.ts';
import { json, Refusal, serve } from '../_shared/serve.ts';

interface Order {
  roomId: string;
  action: 'allow' | 'mute' | 'unmute' | 'remove' | 'settings' | 'end';
  userId?: string;
  joinMuted?: boolean;
  adminsOnlySpeak?: boolean;
}

/** What a host does to a room. The database decides, with the caller's rights; the media server follows it. */
export default serve(async (request) => {
  const { client } = await caller(request);
  const order: Order = await request.json().catch(() => ({}));
  const { error } = await carryOut(client, order);
  if (error) throw new Refusal(error.message, 403);
  await tellMediaServer(order);
  return json({ done: true });
});

function carryOut(client: SupabaseClient, { roomId: p_room, action, ...order }: Order) {
  if (action === 'end') return client.rpc('end_room', { p_room });
  if (action !== 'settings')
    return client.rpc('moderate_room', { p_room, p_action: action, p_user: order.userId });
  return client.rpc('set_room_rules', {
    p_room,
    p_join_muted: order.joinMuted,
    p_admins_only_speak: order.adminsOnlySpeak,
  });
}

async function tellMediaServer({ roomId, action, userId }: Order) {
  const server = mediaServer();
  if (!server) return;
  // This client speaks HTTP, while the address may be for web sockets. Only the leading `ws` is
  // replaced, so `wss:` becomes `https:`.
  const service = new RoomServiceClient(server.url.replace(/^ws/, 'http'), server.key, server.secret);
  const admin = adminClient();
  const { data: room } = await admin
    .from('voice_rooms')
    .select('id, kind')
    .eq('id', roomId)
    .single()
    .throwOnError();
  const name = roomName(room.kind, room.id);
  // A room that is already absent counts as ended, and likewise below a person as removed.
  if (action === 'end') return service.deleteRoom(name).catch(unlessAbsent);
  if (action === 'remove') return service.removeParticipant(name, userId!).catch(unlessAbsent);
  // Read after the order has changed the database, so `may_speak` is the new value. New settings
  // concern everybody still seated, the other actions just `userId`.
  const { data: seats } = await admin
    .from('voice_room_participants')
    .select('user_id, may_speak')
    .match({ room_id: room.id, ...(action !== 'settings' && { user_id: userId }) })
    .is('left_at', null)
    .throwOnError();
  // A failure other than 404 fails the request, though the database keeps its change.
  await Promise.all(
    seats.map(({ user_id, may_speak }) =>
      service
        .updateParticipant(name, user_id, { permission: rightsOf(room.kind, may_speak) })
        .catch(unlessAbsent),
    ),
  );
}

/** Who isn't connected gets their rights with their next token. */
function unlessAbsent(error: { status?: number }) {
  if (error.status !== 404) throw error;
}
