/*
 * Sets up, proves and removes authenticator apps (TOTP) as a second factor, and tells whether a
 * sign-in still owes one. A factor starts as an 'unverified' row holding its secret; the client
 * then asks for a challenge and answers it with a code from the app. An accepted code makes the
 * factor 'verified', raises the session to aal2 and ends the person's weaker sessions. Factors are
 * looked up by id and user together, so somebody else's id finds nothing.
 */
import { Secret, TOTP } from 'otpauth';
import { toString as drawCode } from 'qrcode';
import type { Keys } from '../access.ts';
import type { Claims, Database, Queries } from '../database.ts';
import { ApiError, type Body } from '../http.ts';
import { answer, noteMethod } from './sessions.ts';
import { findUser, type UserRow } from './users.ts';

/**
 * Serves both the expiry told to the client and the check in verifyFactor, so the two agree.
 */
const CHALLENGE_SECONDS = 300;
const MOST_FACTORS = 10;

interface FactorRow {
  id: string;
  factor_type: string;
  status: 'verified' | 'unverified';
  secret: string;
}

const totp = (secret: string, label = '', issuer = '') =>
  new TOTP({ secret: Secret.fromBase32(secret), label, issuer });

const wrongCode = () => new ApiError(422, 'mfa_verification_failed', 'Invalid TOTP code entered');

/** Whether a sign-in with a second factor has passed only the first. */
export async function owesFactor({ query }: Queries, { sub, aal }: Claims): Promise<boolean> {
  if (aal === 'aal2') return false;
  const verified = await query(`select from auth.mfa_factors where user_id = $1 and status = 'verified'`, [
    sub,
  ]);
  // The empty select list gives rows without columns; their number is enough. Unverified factors
  // don't count, or a setup broken off halfway would demand codes that nobody can give.
  return verified.length > 0;
}

/** Starts setting up an authenticator app: its secret, also as an address and a picture to scan. */
export async function enroll(queries: Queries, user: UserRow, claims: Claims, body: Body) {
  const { factor_type = 'totp', friendly_name = '', issuer } = body;
  if (factor_type !== 'totp') {
    throw new ApiError(400, 'validation_failed', 'factor_type needs to be totp');
  }
  const factors = await queries.query<{ friendly_name: string | null; status: string }>(
    'select friendly_name, status from auth.mfa_factors where user_id = $1',
    [user.id],
  );
  // The first factor needs no aal2, as there is nothing yet to reach it with. Later ones do, or
  // somebody with only the password could add their own app and pass with that.
  if (factors.some(({ status }) => status === 'verified') && claims.aal !== 'aal2') {
    throw new ApiError(403, 'insufficient_aal', 'AAL2 required to enroll a new factor');
  }
  // Unverified factors count too: with 10 rows of either kind the next setup is refused. A
  // successful verifyFactor deletes the unverified ones and so makes room.
  if (factors.length >= MOST_FACTORS) {
    throw new ApiError(
      422,
      'too_many_enrolled_mfa_factors',
      'Maximum number of enrolled factors reached, unenroll to continue',
    );
  }
  // Cut before the comparison, so that the name is checked as it will be stored. Blank names may
  // repeat.
  const name = String(friendly_name).slice(0, 200);
  if (name.trim() && factors.some((factor) => factor.friendly_name === name)) {
    throw new ApiError(
      422,
      'mfa_factor_name_conflict',
      `A factor with the friendly name "${name}" for this user already exists`,
    );
  }
  // 20 random bytes are 160 bits; at 5 bits a character that makes 32 characters of base32.
  const secret = new Secret({ size: 20 }).base32;
  const [factor] = await queries.query<{ id: string }>(
    `insert into auth.mfa_factors (user_id, friendly_name, factor_type, status, secret)
    values ($1, $2, 'totp', 'unverified', $3) returning id`,
    [user.id, name, secret],
  );
  const uri = totp(
    secret,
    user.email || `+${user.phone}`,
    String(issuer || 'Vantiro').slice(0, 60),
  ).toString();
  // Clients put the picture into an address, where a "#" would end it.
  const picture = (await drawCode(uri, { type: 'svg', margin: 2 }))
    .replaceAll('#ffffff', 'white')
    .replaceAll('#000000', 'black')
    .trim();
  return { id: factor!.id, type: 'totp', friendly_name: name, totp: { qr_code: picture, secret, uri } };
}

async function findFactor({ query }: Queries, user: UserRow, id: string): Promise<FactorRow> {
  // Compared as text, so that a malformed id matches nothing and ends in the 404 below instead of
  // a failed cast in the database.
  const [factor] = await query<FactorRow>(
    'select id, factor_type, status, secret from auth.mfa_factors where id::text = $1 and user_id = $2',
    [id, user.id],
  );
  if (!factor) throw new ApiError(404, 'mfa_factor_not_found', 'Factor not found');
  return factor;
}

export async function challenge(queries: Queries, user: UserRow, factorId: string) {
  const factor = await findFactor(queries, user, factorId);
  // Clears challenges only after twice their life. One that is 400 seconds old is expired but
  // still there, so verifyFactor can say so; from 600 seconds on it may be gone and counts as not
  // found.
  await queries.query(
    'delete from auth.mfa_challenges where factor_id = $1 and created_at < now() - make_interval(secs => $2)',
    [factor.id, 2 * CHALLENGE_SECONDS],
  );
  const [row] = await queries.query<{ id: string; expires_at: number }>(
    `insert into auth.mfa_challenges (factor_id) values ($1)
    returning id, extract(epoch from created_at)::int + $2::int as expires_at`,
    [factor.id, CHALLENGE_SECONDS],
  );
  await queries.query('update auth.mfa_factors set last_challenged_at = now() where id = $1', [factor.id]);
  return { id: row!.id, type: factor.factor_type, expires_at: row!.expires_at };
}

/** Checks a code. From then on the session counts as proven twice, and sessions that aren't end. */
export async function verifyFactor(
  database: Database,
  keys: Keys,
  user: UserRow,
  claims: Claims,
  factorId: string,
  body: Body,
) {
  const factor = await findFactor(database, user, factorId);
  // Expiry is a column and not a condition, which keeps a late challenge apart from an unknown or
  // used one.
  const [asked] = await database.query<{ id: string; expired: boolean }>(
    `select id, created_at < now() - make_interval(secs => $3) as expired from auth.mfa_challenges
    where id::text = $1 and factor_id = $2 and verified_at is null`,
    [String(body.challenge_id), factor.id, CHALLENGE_SECONDS],
  );
  if (!asked) {
    throw new ApiError(422, 'mfa_factor_not_found', 'MFA factor with the provided challenge ID not found');
  }
  if (asked.expired) {
    throw new ApiError(422, 'mfa_challenge_expired', 'MFA challenge has expired, create a new challenge.');
  }
  const app = totp(factor.secret);
  // One reading of the clock for validate and counter: with two, a step could turn in between and
  // the wrong one be marked as spent.
  const timestamp = Date.now();
  // Gives the distance in steps, -1, 0 or 1, or null without a match. 0 is a match, so test for
  // null and not for falsehood. A wrong code leaves the challenge open for another try.
  const drift = app.validate({ token: String(body.code ?? '').trim(), timestamp, window: 1 });
  if (drift === null) throw wrongCode();
  return database.transaction(async (queries) => {
    const { query } = queries;
    // Asks for verified_at again, because two requests may both have passed the check above; the
    // row lets only one of them through.
    const used = await query(
      'update auth.mfa_challenges set verified_at = now() where id = $1 and verified_at is null returning id',
      [asked.id],
    );
    // Each code works once: somebody may have seen it being typed.
    const unspent = await query(
      `update auth.mfa_factors set status = 'verified', last_used_step = $2, updated_at = now()
      where id = $1 and coalesce(last_used_step, 0) < $2 returning id`,
      [factor.id, app.counter({ timestamp }) + drift],
    );
    // The step stored is the counter plus the drift. At counter 100 the code of the step before
    // gives 99; sent again it fails 99 < 99, while the code of step 100 still passes.
    if (!used.length || !unspent.length) throw wrongCode();
    await query(`delete from auth.mfa_factors where user_id = $1 and status = 'unverified'`, [user.id]);
    await query(`update auth.sessions set aal = 'aal2', factor_id = $2, updated_at = now() where id = $1`, [
      claims.session_id,
      factor.id,
    ]);
    // Has to follow the update to aal2, or the session that just proved itself would be deleted as
    // well.
    await query(`delete from auth.sessions where user_id = $1 and aal <> 'aal2'`, [user.id]);
    await noteMethod(queries, claims.session_id!, 'totp');
    // The session goes on with the refresh token that it has; no new one is made here.
    const [token] = await query<{ token: string }>(
      'select token from auth.refresh_tokens where session_id = $1 and not revoked order by id desc limit 1',
      [claims.session_id],
    );
    const fresh = await findUser(queries, 'id', user.id);
    return answer(queries, keys, fresh!, claims.session_id!, token?.token ?? '');
  });
}

/** Removes a factor; sessions proven by it fall back to the first level. */
export async function removeFactor(database: Database, userId: string, factorId: string) {
  await database.transaction(async ({ query }) => {
    // Returns the ids while changing the rows: afterwards factor_id is null and no longer leads to
    // these sessions, whose 'totp' entries have to go too.
    const sessions = await query<{ id: string }>(
      `update auth.sessions set aal = 'aal1', factor_id = null where factor_id = $1 and user_id = $2 returning id`,
      [factorId, userId],
    );
    await query(
      `delete from auth.mfa_amr_claims where authentication_method = 'totp' and session_id = any($1::uuid[])`,
      [sessions.map(({ id }) => id)],
    );
    await query('delete from auth.mfa_factors where id = $1 and user_id = $2', [factorId, userId]);
  });
  return { id: factorId };
}

export async function unenroll(database: Database, user: UserRow, claims: Claims, factorId: string) {
  const factor = await findFactor(database, user, factorId);
  // An unverified factor may go without aal2, so that a setup can be given up before its first
  // code.
  if (factor.status === 'verified' && claims.aal !== 'aal2') {
    throw new ApiError(422, 'insufficient_aal', 'AAL2 required to unenroll verified factor');
  }
  return removeFactor(database, user.id, factor.id);
}
