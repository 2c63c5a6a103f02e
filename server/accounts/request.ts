import type { Context } from 'hono';
import { bearer, type Keys } from '../access.ts';
import { callerOf, networkOf } from '../address.ts';
import type { Claims, Database } from '../database.ts';
import { ApiError } from '../http.ts';
import type { Outbox } from '../outbox.ts';
import type { callerLimit, guessGuard } from './limits.ts';
import type { Device } from './sessions.ts';
import { findUser, type UserRow } from './users.ts';

export interface AccountOptions {
  database: Database;
  keys: Keys;
  outbox: Outbox;
  /** The address of this server as the one who asks may see it. */
  siteOf: (request: Request) => string;
  /** Schemes of the phone app, which links in mails may lead to beside the address of this backend. */
  appSchemes?: string[];
}

/** What the routes share: the options, and the counts of tries. */
export interface Accounts extends AccountOptions {
  guard: ReturnType<typeof guessGuard>;
  limit: ReturnType<typeof callerLimit>;
}

export const device = (context: Context): Device => ({
  ip: callerOf(context.env.incoming),
  userAgent: context.req.header('user-agent')?.slice(0, 500) ?? null,
});

export const caller = (context: Context) => networkOf(device(context).ip);

/** The signed-in person and what their token says. */
export async function person(
  { database, keys }: Accounts,
  context: Context,
): Promise<{ user: UserRow; claims: Claims }> {
  let claims: Claims | null;
  try {
    claims = bearer(context.req.raw, keys);
  } catch (error) {
    throw new ApiError(403, 'bad_jwt', `invalid JWT: ${(error as Error).message}`);
  }
  if (!claims?.sub)
    throw new ApiError(401, 'no_authorization', 'This endpoint requires a valid Bearer token');
  const user = await findUser(database, 'id', claims.sub);
  if (!user) throw new ApiError(403, 'user_not_found', 'User from sub claim in JWT does not exist');
  const sessions = await database.query('select from auth.sessions where id::text = $1 and user_id = $2', [
    claims.session_id ?? '',
    user.id,
  ]);
  if (!sessions.length) {
    throw new ApiError(403, 'session_not_found', 'Session from session_id claim in JWT does not exist');
  }
  return { user, claims };
}
