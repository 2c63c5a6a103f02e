/*
 * Checks what people send about their accounts, and reads and writes the rows of `auth.users` and
 * `auth.identities`. The clean functions and `hashPassword` take unknown input and return a
 * normalised value or throw an ApiError, so they belong before the first query. `createUser` and
 * `confirmPhone` write the user first and hand the returned row to `saveIdentity`, which copies
 * its addresses. Both take a Queries, so that a caller can pass a transaction and have the two
 * writes succeed or fail together.
 */
import { compare, hash } from 'bcryptjs';
import type { Queries } from '../database.ts';
import { ApiError } from '../http.ts';

/** A row of auth.users. */
export interface UserRow {
  id: string;
  aud: string;
  role: string;
  email: string | null;
  /**
   * Null for an account without a password; `checkPassword` then compares with `NOBODY`.
   */
  encrypted_password: string | null;
  email_confirmed_at: string | null;
  phone: string | null;
  phone_confirmed_at: string | null;
  confirmed_at: string | null;
  recovery_sent_at: string | null;
  last_sign_in_at: string | null;
  raw_app_meta_data: Record<string, unknown> | null;
  raw_user_meta_data: Record<string, unknown> | null;
  banned_until: string | null;
  created_at: string;
  updated_at: string;
}

/**
 * `createUser` stores email, phone and data as they are, so they must have been through the clean
 * functions.
 */
export interface NewUser {
  id?: string;
  email?: string;
  phone?: string;
  password?: string;
  /** In place of `password`, from `hashPassword`: a transaction needn't wait for that. */
  hashed?: string;
  data?: Record<string, unknown>;
  /**
   * Spread last into `raw_app_meta_data`, so it can replace `provider` and `providers`.
   */
  appData?: Record<string, unknown>;
}

/**
 * Counted in bytes of UTF-8, not characters: 40 times `é` makes 80 bytes and is refused.
 */
const LONGEST_PASSWORD = 72;
/** They travel in every token, and web servers refuse headers of more than 8 KB. */
const LARGEST_DETAILS = 2000;

/** What a person says about their own account. */
export function cleanDetails(data: unknown): Record<string, unknown> {
  const details = data ?? {};
  if (
    typeof details !== 'object' ||
    Array.isArray(details) ||
    Buffer.byteLength(JSON.stringify(details)) > LARGEST_DETAILS
  ) {
    throw new ApiError(400, 'validation_failed', 'The details of the account are too large');
  }
  return details as Record<string, unknown>;
}

export const cleanEmail = (email: unknown): string => {
  const clean = typeof email === 'string' ? email.trim().toLowerCase() : '';
  if (!/^[^\s@]+@[^\s@]+$/.test(clean) || clean.length > 255) {
    throw new ApiError(400, 'validation_failed', 'Unable to validate email address: invalid format');
  }
  return clean;
};

/** Digits only, as the hosted service keeps numbers. */
export const cleanPhone = (phone: unknown): string => {
  // Drops a leading plus, spaces, brackets and hyphens: `+1 (555) 010-0123` becomes `15550100123`.
  // The pattern then asks for 6 to 15 digits without a leading zero, so a number written without
  // its country code, as `0170…`, is refused.
  const clean = typeof phone === 'string' ? phone.replace(/^\+|[\s()-]/g, '') : '';
  if (!/^[1-9]\d{5,14}$/.test(clean)) {
    throw new ApiError(400, 'validation_failed', 'Invalid phone number format (E.164 required)');
  }
  return clean;
};

export async function hashPassword(password: unknown): Promise<string> {
  if (typeof password !== 'string' || !password) {
    throw new ApiError(400, 'validation_failed', 'Signup requires a valid password');
  }
  if (password.length < 6) {
    throw new ApiError(422, 'weak_password', 'Password should be at least 6 characters.');
  }
  // Of a longer one bcrypt would silently ignore the end.
  if (Buffer.byteLength(password) > LONGEST_PASSWORD) {
    throw new ApiError(400, 'validation_failed', 'Password cannot be longer than 72 characters');
  }
  // The cost of 10 must match the `$2b$10$` at the start of `NOBODY`. If only one of them changes,
  // unknown and known addresses take different times again.
  return hash(password, 10);
}

// Unknown addresses take as long as known ones, so that time doesn't tell them apart.
const NOBODY = '$2b$10$CwTycUXWue0Thq9StjUM0uJ8pZ3vG5G8bU9Xn9kGfQ9Y1mW5rXW1m';

export const checkPassword = (user: UserRow | null, password: unknown): Promise<boolean> =>
  compare(String(password ?? ''), user?.encrypted_password || NOBODY);

export async function findUser(
  { query }: Queries,
  column: 'id' | 'email' | 'phone',
  value: string,
): Promise<UserRow | null> {
  // The column name goes into the SQL text itself, which the three literals of its type allow; the
  // value travels as a parameter.
  const [user] = await query<UserRow>(`select * from auth.users where ${column} = $1`, [value]);
  return user ?? null;
}

/** Adds an account; addresses count as confirmed at once. */
export async function createUser({ query }: Queries, user: NewUser): Promise<UserRow> {
  // The id is made here rather than by the database because the metadata in the same insert
  // repeats it as `sub`.
  const { id = crypto.randomUUID(), email = null, phone = null, password, data = {}, appData } = user;
  // Email comes first, so an account with both addresses gets `provider` "email" and `providers`
  // ["email", "phone"].
  const providers = [...(email ? ['email'] : []), ...(phone ? ['phone'] : [])];
  const encrypted = user.hashed ?? (password === undefined ? null : await hashPassword(password));
  try {
    // In the metadata `sub` and `email` follow the person's own `data`, so a `sub` sent at sign-up
    // is overwritten. The casts settle the type of `$2` and `$3`, which the `is not null` tests
    // leave open.
    const [row] = await query<UserRow>(
      `insert into auth.users (id, email, phone, encrypted_password, email_confirmed_at, phone_confirmed_at,
        raw_user_meta_data, raw_app_meta_data)
      values ($1, $2::text, $3::text, $4, case when $2 is not null then now() end,
        case when $3 is not null then now() end, $5, $6)
      returning *`,
      [
        id,
        email,
        phone,
        encrypted,
        JSON.stringify({ ...data, sub: id, ...(email && { email }) }),
        JSON.stringify({ provider: providers[0], providers, ...appData }),
      ],
    );
    for (const provider of providers) await saveIdentity({ query }, row!, provider);
    return row!;
  } catch (error) {
    const { code, message } = error as { code?: string; message: string };
    // 23505 is PostgreSQL's unique violation. The message is tested as well, since another unique
    // index, hit by a trigger for instance, doesn't mean that the address is taken.
    if (code === '23505' && /"users_(email|phone)/.test(message)) {
      throw new ApiError(422, 'user_already_exists', 'User already registered');
    }
    // What a trigger says to the person: a name that is taken, say.
    if (code === 'P0001' || code?.startsWith('PT')) {
      // P0001 is a plain `raise exception`. A PT code carries the HTTP status itself: PT409
      // answers 409.
      throw new ApiError(code === 'P0001' ? 500 : Number(code.slice(2)), code, message);
    }
    console.error(`An account could not be created: ${message}`);
    throw new ApiError(500, 'unexpected_failure', 'Database error saving new user');
  }
}

/** Gives the account a number whose code it has shown. */
export async function confirmPhone(queries: Queries, userId: string, phone: string): Promise<UserRow> {
  const [user] = await queries
    .query<UserRow>(
      'update auth.users set phone = $2, phone_confirmed_at = now(), updated_at = now() where id = $1 returning *',
      [userId, phone],
    )
    .catch((error) => {
      if (error.code !== '23505') throw error;
      throw new ApiError(422, 'phone_exists', 'A user with this phone number has already been registered');
    });
  // Uses the row the update returned, so the identity gets the new number. The id must belong to
  // an existing account, or there is no row here.
  await saveIdentity(queries, user!, 'phone');
  return user!;
}

/** Keeps the entry that says how the account signs in the same as its address. */
export async function saveIdentity({ query }: Queries, user: UserRow, provider: string): Promise<void> {
  const data = { sub: user.id, email: user.email, phone: user.phone, email_verified: true };
  // `provider_id` is the user's id, so an account has at most one entry per provider, and a second
  // call refreshes its data instead of failing.
  await query(
    `insert into auth.identities (provider_id, user_id, identity_data, provider, last_sign_in_at)
    values ($1::uuid::text, $1::uuid, $2, $3, now())
    on conflict (provider_id, provider) do update set identity_data = excluded.identity_data, updated_at = now()`,
    [user.id, JSON.stringify(data), provider],
  );
}

/** The account as clients see it, without its secrets. */
export async function userJson({ query }: Queries, user: UserRow) {
  // Two subselects give exactly one row, even for an account with neither identities nor factors,
  // where `jsonb_agg` alone would yield null.
  const [more] = await query<{ identities: unknown[]; factors: unknown[] }>(
    `select
      (select coalesce(jsonb_agg(jsonb_build_object('identity_id', id, 'id', provider_id, 'user_id', user_id,
        'identity_data', identity_data, 'provider', provider, 'last_sign_in_at', last_sign_in_at,
        'created_at', created_at, 'updated_at', updated_at, 'email', email) order by created_at), '[]')
        from auth.identities where user_id = $1) as identities,
      (select coalesce(jsonb_agg(jsonb_build_object('id', id, 'friendly_name', friendly_name,
        'factor_type', factor_type, 'status', status, 'created_at', created_at, 'updated_at', updated_at)
        order by created_at), '[]')
        from auth.mfa_factors where user_id = $1) as factors`,
    [user.id],
  );
  // Fields are named one by one, so `encrypted_password` and columns added later stay out until
  // listed here. Those that are undefined vanish from the JSON.
  return {
    id: user.id,
    aud: user.aud,
    role: user.role,
    email: user.email ?? '',
    email_confirmed_at: user.email_confirmed_at ?? undefined,
    phone: user.phone ?? '',
    phone_confirmed_at: user.phone_confirmed_at ?? undefined,
    confirmed_at: user.confirmed_at ?? undefined,
    recovery_sent_at: user.recovery_sent_at ?? undefined,
    last_sign_in_at: user.last_sign_in_at ?? undefined,
    app_metadata: user.raw_app_meta_data ?? {},
    user_metadata: user.raw_user_meta_data ?? {},
    identities: more!.identities,
    ...(more!.factors.length > 0 && { factors: more!.factors }),
    created_at: user.created_at,
    updated_at: user.updated_at,
    ...(user.banned_until && { banned_until: user.banned_until }),
    is_anonymous: false,
  };
}
