import { adminClient, caller } from '../_shared/clients.ts';
import { json, Refusal, serve } from '../_shared/serve.ts';

/** Rings the callee's apps, open and closed. Who calls whom is read from the call, not from the request. */
export default serve(async (request) => {
  const { client } = await caller(request);
  const { callId } = await request.json().catch(() => ({}));
  const { data: callee } = await client.rpc('announce_call', { p_call: callId });
  if (!callee) throw new Refusal('No call of yours is ringing.', 403);
  await adminClient()
    .channel(`calls:user:${callee}`, { config: { private: true } })
    .httpSend('invite', { callId });
  return json({ sent: true });
});
