/*
 * Starts, continues and ends sessions, and builds the answer that carries their tokens. The access
 * token is signed and lasts an hour; the refresh token is a random string kept in the database and
 * swapped for a new one on use. Sign-in, refresh and the second factor all end in answer, which
 * reads level and methods from the database, so these must be written before it is called.
 * Deleting the session row ends a session: refreshing then fails, and so does person in
 * request.ts.
 */
import { randomBytes } from 'node:crypto';
import { type Keys, signToken } from '../access.ts';
import type { Claims, Database, Queries } from '../database.ts';
import { ApiError } from '../http.ts';
import { findUser, type UserRow, userJson } from './users.ts';

/** How somebody proved who they are; the token lists it under `amr`. */
type Method = 'password' | 'otp' | 'totp' | 'recovery';

export interface Device {
  ip: string | null;
  userAgent: string | null;
}

const TOKEN_SECONDS = 3600;
/** A phone that never got the answer to its refresh asks again with the old token: so long it still counts. */
const REUSE_SECONDS = 10;

interface TokenRow {
  token: string;
  session_id: string;
  revoked: boolean;
  /**
   * Whether the row last changed within REUSE_SECONDS; for a revoked token that is the time since
   * it was swapped.
   */
  recent: boolean;
}

/** Signs a person in on a device. */
export async function startSession(
  queries: Queries,
  keys: Keys,
  user: UserRow,
  method: Method,
  device: Device,
) {
  // Checked before anything is written. A ban whose end has passed no longer counts.
  if (user.banned_until && new Date(user.banned_until) > new Date()) {
    throw new ApiError(403, 'user_banned', 'User is banned');
  }
  const [session] = await queries.query<{ id: string }>(
    `insert into auth.sessions (user_id, aal, user_agent, ip) values ($1, 'aal1', $2, $3) returning id`,
    [user.id, device.userAgent, device.ip],
  );
  const [fresh] = await queries.query<UserRow>(
    'update auth.users set last_sign_in_at = now(), updated_at = now() where id = $1 returning *',
    [user.id],
  );
  // Comes before answer, which reads the methods back from the table; otherwise the first token
  // would lack the one just used.
  await noteMethod(queries, session!.id, method);
  return answer(queries, keys, fresh!, session!.id, await addToken(queries, user.id, session!.id));
}

export const noteMethod = ({ query }: Queries, sessionId: string, method: Method) =>
  query(
    `insert into auth.mfa_amr_claims (session_id, authentication_method) values ($1, $2)
    on conflict (session_id, authentication_method) do update set updated_at = now()`,
    [sessionId, method],
  );

async function addToken({ query }: Queries, userId: string, sessionId: string, parent?: string) {
  // 15 bytes divide evenly into base64: 20 characters without padding.
  const token = randomBytes(15).toString('base64url');
  await query(
    'insert into auth.refresh_tokens (token, user_id, session_id, parent) values ($1, $2, $3, $4)',
    [token, userId, sessionId, parent],
  );
  return token;
}

/** A token of the session as it is now, with the refresh token that continues it. */
export async function answer(
  queries: Queries,
  keys: Keys,
  user: UserRow,
  sessionId: string,
  refreshToken: string,
) {
  const [session] = await queries.query<{ aal: 'aal1' | 'aal2'; amr: unknown[] }>(
    `select aal, (select coalesce(jsonb_agg(jsonb_build_object('method', authentication_method,
        'timestamp', extract(epoch from updated_at)::bigint) order by updated_at desc), '[]')
      from auth.mfa_amr_claims where session_id = sessions.id) as amr
    from auth.sessions where id = $1`,
    [sessionId],
  );
  // Token times are whole seconds, while Date.now() gives milliseconds.
  const now = Math.floor(Date.now() / 1000);
  const claims: Claims = {
    aud: user.aud,
    exp: now + TOKEN_SECONDS,
    iat: now,
    sub: user.id,
    email: user.email ?? '',
    phone: user.phone ?? '',
    app_metadata: user.raw_app_meta_data ?? {},
    user_metadata: user.raw_user_meta_data ?? {},
    role: user.role,
    aal: session!.aal,
    amr: session!.amr,
    session_id: sessionId,
    is_anonymous: false,
  };
  return {
    access_token: signToken(claims, keys.tokenSecret),
    token_type: 'bearer',
    expires_in: TOKEN_SECONDS,
    expires_at: now + TOKEN_SECONDS,
    refresh_token: refreshToken,
    user: await userJson(queries, user),
  };
}

/** Continues a session. Each refresh token works once; a stolen one that comes back ends the session. */
export async function refreshSession(database: Database, keys: Keys, token: unknown) {
  // Failures are returned and not thrown, because a throw would roll the transaction back, and
  // with it the deletion of a session whose token was used twice.
  const result = await database.transaction(async (queries) => {
    // The lock makes two requests with the same token take turns: the second finds it revoked but
    // recent, and gets the same successor instead of a second one.
    const [row] = await queries.query<TokenRow>(
      `select token, session_id, revoked, updated_at > now() - make_interval(secs => $2) as recent
      from auth.refresh_tokens where token = $1 for update`,
      [String(token ?? ''), REUSE_SECONDS],
    );
    if (!row) return 'refresh_token_not_found';
    // Locks the session as well, so that refreshes with different tokens of one session also take
    // turns.
    const [session] = await queries.query<{ user_id: string }>(
      'select user_id from auth.sessions where id = $1 for update',
      [row.session_id],
    );
    const user = session && (await findUser(queries, 'id', session.user_id));
    if (!user) return 'refresh_token_not_found';
    let next: string;
    if (row.revoked) {
      const [active] = await queries.query<{ token: string; parent: string | null }>(
        'select token, parent from auth.refresh_tokens where session_id = $1 and not revoked order by id desc limit 1',
        [row.session_id],
      );
      // Say A was swapped for B. A may come back at any time while B is unused, as B's parent is
      // A: the answer was probably lost. Once B was swapped for C, A passes only within 10 seconds
      // of its own swap, and then gets C; later it ends the session for whoever holds it.
      if (!active || !(row.recent || active.parent === row.token)) {
        await queries.query('delete from auth.sessions where id = $1', [row.session_id]);
        return 'refresh_token_already_used';
      }
      next = active.token;
    } else {
      await queries.query(
        'update auth.refresh_tokens set revoked = true, updated_at = now() where token = $1',
        [row.token],
      );
      // The old token is noted as parent, which is what the check above goes by when it comes
      // back.
      next = await addToken(queries, user.id, row.session_id, row.token);
    }
    await queries.query(
      `update auth.sessions set refreshed_at = now() at time zone 'utc', updated_at = now() where id = $1`,
      [row.session_id],
    );
    return answer(queries, keys, user, row.session_id, next);
  });
  if (typeof result !== 'string') return result;
  const reason = result === 'refresh_token_not_found' ? 'Refresh Token Not Found' : 'Already Used';
  throw new ApiError(400, result, `Invalid Refresh Token: ${reason}`);
}

/** Ends this session, all others of the person, or all. Tokens already handed out run out by themselves. */
export async function endSessions({ query }: Queries, claims: Claims, scope: string) {
  // Scopes other than 'local' and 'others' end all sessions, unknown words included.
  const { sub, session_id = null } = claims;
  if (scope === 'local') await query('delete from auth.sessions where id = $1', [session_id]);
  else if (scope === 'others') {
    // With `<>` a missing session_id would compare to null and end nothing; `is distinct from`
    // then ends all of them.
    await query('delete from auth.sessions where user_id = $1 and id is distinct from $2', [sub, session_id]);
  } else await query('delete from auth.sessions where user_id = $1', [sub]);
}
