import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { Keys } from './access.ts';
import { ApiError } from './http.ts';
import type { Relay } from './relay.ts';

const folder = join(import.meta.dirname, '../supabase/functions');

type Handler = (request: Request) => Promise<Response> | Response;

/**
 * Functions at /functions/v1/<name>: the same files that run by themselves on the hosted service, which export
 * their handler. They find address and keys in the environment, and their own secrets beside them.
 */
export function createFunctions(keys: Keys, url: () => string, relay: () => Relay | undefined) {
  return async (name: string, request: Request): Promise<Response> => {
    const file = join(folder, name, 'index.ts');
    if (!/^[a-z][\w-]*$/.test(name) || !existsSync(file)) {
      throw new ApiError(404, 'NOT_FOUND', 'Requested function was not found');
    }
    process.env.SUPABASE_URL = url();
    process.env.SUPABASE_ANON_KEY = keys.publishable;
    process.env.SUPABASE_SERVICE_ROLE_KEY = keys.secret;
    process.env.OWN_TURN_URL = relay()?.url ?? '';
    process.env.OWN_TURN_SECRET = relay()?.secret ?? '';
    const { default: handle } = (await import(file)) as { default: Handler };
    return handle(request);
  };
}
