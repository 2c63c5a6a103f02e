import { AccessToken } from 'livekit-server-sdk';
import { adminClient, caller } from '../_shared/clients.ts';
import { mediaServer, type RoomKind, rightsOf, roomName } from '../_shared/mediaServer.ts';
import { json, Refusal, serve } from '../_shared/serve.ts';

/** Only for getting in: who was removed must not come back with it. The server renews it for those inside. */
const LIFETIME_SECONDS = 60;

type State = { id: string; kind: RoomKind; people?: { id: string; maySpeak: boolean }[] };

/** Lets somebody who has a seat in a room into the media server. `server` is null where there is none. */
export default serve(async (request) => {
  const { id, client } = await caller(request);
  const { roomId } = await request.json().catch(() => ({}));
  const room: State | null = (await client.rpc('room_state', { p_room: roomId })).data;
  const seat = room?.people?.find((person) => person.id === id);
  if (!room || !seat) throw new Refusal('You are not in this room.', 403);
  const server = mediaServer();
  if (!server) return json({ server: null });

  // From here on the room is no longer bounded by what phones can send to each other.
  await adminClient()
    .from('voice_rooms')
    .update({ on_media_server: true })
    .match({ id: room.id, on_media_server: false })
    .throwOnError();
  const token = new AccessToken(server.key, server.secret, { identity: id, ttl: LIFETIME_SECONDS });
  token.addGrant({
    roomJoin: true,
    room: roomName(room.kind, room.id),
    ...rightsOf(room.kind, seat.maySpeak),
  });
  return json({ server: { url: server.url, token: await token.toJwt() } });
});
