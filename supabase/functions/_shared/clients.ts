import { createClient, type SupabaseClient } from '@supabase/supabase-js';
import { Refusal, setting } from './serve.ts';

const options = { auth: { persistSession: false, autoRefreshToken: false, detectSessionInUrl: false } };

/** Passes all policies: for what no person may do by themselves. */
export const adminClient = (): SupabaseClient =>
  createClient(setting('SUPABASE_URL'), setting('SUPABASE_SERVICE_ROLE_KEY'), options);

/**
 * Who asks, with a client that has their rights and no more. Refuses when nobody is signed in, a suspended account,
 * and a sign-in that owes its second factor unless `mayOwe`.
 */
export async function caller(
  request: Request,
  { mayOwe = false } = {},
): Promise<{ id: string; client: SupabaseClient }> {
  const authorization = request.headers.get('Authorization') ?? '';
  const client = createClient(setting('SUPABASE_URL'), setting('SUPABASE_ANON_KEY'), {
    ...options,
    global: { headers: { Authorization: authorization } },
  });
  const { data } = await client.auth.getUser(authorization.replace(/^Bearer\s+/i, ''));
  if (!data.user) throw new Refusal('Sign in first.', 401);
  const { error } = mayOwe ? { error: null } : await client.rpc('may_enter');
  if (error) throw new Refusal(error.message, 403);
  return { id: data.user.id, client };
}
