import { adminClient, caller } from '../_shared/clients.ts';
import { json, Refusal, serve } from '../_shared/serve.ts';

/** Backup codes for people who lost their authenticator app: makes a set, or takes one in its place. */
export default serve(async (request) => {
  const { id, client } = await caller(request, { mayOwe: true });
  const { action, code } = await request.json().catch(() => ({}));

  if (action === 'generate') {
    // Who knows only the password must not get codes that take the second factor's place.
    const owed = await client.rpc('second_factor_owed');
    if (owed.error || owed.data) throw new Refusal('Finish signing in with your second factor first.', 403);
    const { data, error } = await adminClient().rpc('make_recovery_codes', { p_user: id });
    if (error) throw error;
    return json({ codes: data });
  }
  if (action === 'use') {
    const { data, error } = await adminClient().rpc('spend_recovery_code', {
      p_user: id,
      p_code: String(code ?? ''),
    });
    if (error?.code === 'PT429') throw new Refusal(error.message, 429);
    if (error) throw error;
    if (!data) throw new Refusal('That backup code isn’t right, or it was used before.');
    return json({ used: true });
  }
  throw new Refusal('Ask to "generate" codes or to "use" one.');
});
