import { createHmac, randomInt } from 'node:crypto';
import type { Keys } from '../access.ts';
import type { Database, Queries } from '../database.ts';
import { ApiError } from '../http.ts';
import type { Outbox } from '../outbox.ts';
import { findUser, type UserRow } from './users.ts';

type CodeUse = 'sign-in' | 'recovery' | 'reauthentication' | 'new-phone';

const VALID_SECONDS = 3600;
const SEND_EVERY_SECONDS = 60;

/**
 * What goes into a link: stands for address and code without showing them. Made with our secret, or anybody could
 * work out the links of all codes there are, and try them.
 */
export const linkToken = ({ tokenSecret }: Keys, address: string, code: string) =>
  createHmac('sha256', tokenSecret).update(`${address} ${code}`).digest('hex');

/** Makes a new code for the account; an earlier one for the same use stops working. */
export async function makeCode({ query }: Queries, keys: Keys, user: UserRow, use: CodeUse, address: string) {
  const code = String(randomInt(1_000_000)).padStart(6, '0');
  await query('delete from auth.one_time_tokens where user_id = $1 and token_type = $2', [user.id, use]);
  await query(
    'insert into auth.one_time_tokens (user_id, token_type, token_hash, relates_to) values ($1, $2, $3, $4)',
    [user.id, use, linkToken(keys, address, code), address],
  );
  return code;
}

/** Keeps people from being flooded, where letters leave this machine. */
async function checkPace({ query }: Queries, outbox: Outbox, user: UserRow, use: CodeUse) {
  if (!outbox.delivers) return;
  const [last] = await query<{ wait: number }>(
    `select ceil(extract(epoch from created_at + make_interval(secs => $3) - now() at time zone 'utc'))::int as wait
    from auth.one_time_tokens where user_id = $1 and token_type = $2`,
    [user.id, use, SEND_EVERY_SECONDS],
  );
  if (last && last.wait > 0) {
    throw new ApiError(
      429,
      'over_email_send_rate_limit',
      `For security purposes, you can only request this after ${last.wait} seconds.`,
    );
  }
}

interface CodeLetter {
  user: UserRow;
  use: Exclude<CodeUse, 'new-phone'>;
  /** Goes into the mail, with the token that stands for the code. */
  link?: (token: string) => string;
}

const SUBJECTS: Record<CodeLetter['use'], string> = {
  'sign-in': 'Your sign-in code',
  recovery: 'Reset your password',
  reauthentication: 'Confirm that it is you',
};

export async function mailCode(
  database: Database,
  keys: Keys,
  outbox: Outbox,
  { user, use, link }: CodeLetter,
) {
  await checkPace(database, outbox, user, use);
  const email = user.email!;
  const code = await makeCode(database, keys, user, use, email);
  const text = link
    ? `Open this link within an hour:\n${link(linkToken(keys, email, code))}\n\nOr enter the code ${code}`
    : `Your code is ${code}`;
  await outbox.send({ kind: 'mail', to: email, subject: SUBJECTS[use], text });
}

/** Sends a code to the account's number, or to one that it would like to have. */
export async function textCode(
  database: Database,
  keys: Keys,
  outbox: Outbox,
  user: UserRow,
  newPhone?: string,
) {
  const [use, phone] = newPhone ? (['new-phone', newPhone] as const) : (['sign-in', user.phone!] as const);
  await checkPace(database, outbox, user, use);
  const code = await makeCode(database, keys, user, use, phone);
  await outbox.send({ kind: 'sms', to: `+${phone}`, text: `Your code is ${code}` });
}

const expired = () => new ApiError(403, 'otp_expired', 'This code is wrong or too old.');

/** Uses a code up: the account that it was made for. Throws when it is wrong, used or too old. */
export async function redeemCode({ query }: Queries, token: string, uses: CodeUse[]) {
  const [row] = await query<{ user_id: string; token_type: CodeUse }>(
    `delete from auth.one_time_tokens where token_hash = $1 and token_type = any($2)
      and created_at > now() at time zone 'utc' - make_interval(secs => $3)
    returning user_id, token_type`,
    [token, uses, VALID_SECONDS],
  );
  const user = row && (await findUser({ query }, 'id', row.user_id));
  if (!user) throw expired();
  return { user, use: row.token_type };
}
