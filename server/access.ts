import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto';
import type { Claims } from './database.ts';
import { ApiError } from './http.ts';

export interface Keys {
  /** Names the app; public by nature. */
  publishable: string;
  /** Opens everything, past all policies: for functions and scripts on this machine. */
  secret: string;
  /** Signs the tokens of signed-in people. */
  tokenSecret: string;
}

export const publishableKey = 'sb_publishable_local';

export const makeKeys = (): Keys => ({
  publishable: publishableKey,
  secret: `sb_secret_${randomBytes(24).toString('base64url')}`,
  tokenSecret: randomBytes(32).toString('base64url'),
});

const encode = (value: unknown) => Buffer.from(JSON.stringify(value)).toString('base64url');
const sign = (text: string, secret: string) => createHmac('sha256', secret).update(text).digest();

export function signToken(claims: Claims, secret: string): string {
  const body = `${encode({ alg: 'HS256', typ: 'JWT' })}.${encode(claims)}`;
  return `${body}.${sign(body, secret).toString('base64url')}`;
}

/** The claims of a token that we signed and that hasn't run out. Throws an `ApiError` otherwise. */
export function verifyToken(token: string, secret: string): Claims {
  const [head, body, signature, ...rest] = token.split('.');
  if (!head || !body || !signature || rest.length) throw new ApiError(401, 'PGRST301', 'Invalid JWT');
  const expected = sign(`${head}.${body}`, secret);
  const given = Buffer.from(signature, 'base64url');
  if (given.length !== expected.length || !timingSafeEqual(given, expected)) {
    throw new ApiError(401, 'PGRST301', 'Invalid JWT signature');
  }
  const claims = JSON.parse(Buffer.from(body, 'base64url').toString()) as Claims;
  if (claims.exp && claims.exp * 1000 < Date.now()) throw new ApiError(401, 'PGRST303', 'JWT expired');
  return claims;
}

/**
 * Who asks. Every request names the app by an API key (header or `?apikey=`); a signed-in person adds a token.
 * Without one, the key decides: `anon` for the publishable, `service_role` for the secret one.
 */
export function identify(request: Request, keys: Keys): Claims {
  const key = request.headers.get('apikey') ?? new URL(request.url).searchParams.get('apikey') ?? undefined;
  if (!key) throw new ApiError(401, 'UNAUTHORIZED_MISSING_API_KEY', 'No API key found in request');
  const role = key === keys.secret ? 'service_role' : key === keys.publishable ? 'anon' : null;
  if (!role) throw new ApiError(401, 'UNAUTHORIZED_INVALID_API_KEY', 'Invalid API key');
  return bearer(request, keys) ?? { role };
}

/** The claims of the token in the `Authorization` header; null when it only repeats the API key. */
export function bearer(request: Request, keys: Keys): Claims | null {
  const token = request.headers.get('authorization')?.replace(/^Bearer\s+/i, '');
  if (!token || token.startsWith('sb_publishable_')) return null;
  return claimsOf(token, keys);
}

/** What a token or the secret key says about its bearer. Throws an `ApiError` when it isn't valid. */
export function claimsOf(token: string, keys: Keys): Claims {
  return token === keys.secret ? { role: 'service_role' } : verifyToken(token, keys.tokenSecret);
}
