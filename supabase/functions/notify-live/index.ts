import { caller } from '../_shared/clients.ts';
import { json, Refusal, serve } from '../_shared/serve.ts';

/** Tells followers, or a group's members, that the caller's stream or room has begun. */
export default serve(async (request) => {
  const { client } = await caller(request);
  const { roomId } = await request.json().catch(() => ({}));
  const { error } = await client.rpc('announce_room', { p_room: roomId });
  if (error) throw new Refusal('There is no such room.');
  return json({ sent: true });
});
