/*
 * Registers the routes by which people sign up, sign in, renew a session, and ask for or hand in a
 * code. The POST handlers first pass the request to `identify`; the GET handler for mailed links
 * works from its query alone, as a browser opens it. A password check or `redeemCode` then yields
 * a user, and `startSession` turns that user into the session sent back, except for a phone
 * change, which answers with the account. Password tries and typed codes run inside `guard` and
 * `limit.ifWrong`. Routes that send mail give the same empty answer whether or not they found an
 * account.
 */
import type { Context, Hono } from 'hono';
import { identify } from '../access.ts';
import { ApiError, readBody } from '../http.ts';
import { linkToken, mailCode, redeemCode, textCode } from './codes.ts';
import { type Accounts, caller, device } from './request.ts';
import { refreshSession, startSession } from './sessions.ts';
import {
  checkPassword,
  cleanDetails,
  cleanEmail,
  cleanPhone,
  confirmPhone,
  createUser,
  findUser,
  hashPassword,
  type UserRow,
  userJson,
} from './users.ts';

/** Where a link in a mail may lead: this backend's own pages and the phone app, nobody else's site. */
function safeReturn(accounts: Accounts, context: Context, target: string | undefined): string {
  const origin = accounts.siteOf(context.req.raw);
  // Without a base, `canParse` refuses relative addresses too, so `/settings` ends at the home
  // page just as a missing target does.
  if (!target || !URL.canParse(target)) return `${origin}/`;
  const url = new URL(target);
  const isOurs = url.origin === origin || accounts.appSchemes?.includes(url.protocol.slice(0, -1));
  return isOurs ? target : `${origin}/`;
}

/**
 * Takes the request first and the token later, so that `mailCode` can be handed a function that
 * still lacks the token. URLSearchParams escapes `redirect_to`, which keeps the target's own `?`
 * and `&` from ending up as parameters of this link.
 */
const mailLink = (accounts: Accounts, context: Context, type: string) => (token: string) => {
  const origin = accounts.siteOf(context.req.raw);
  const redirect_to = safeReturn(accounts, context, context.req.query('redirect_to'));
  return `${origin}/auth/v1/verify?${new URLSearchParams({ token, type, redirect_to })}`;
};

/** Mails a link. That one went out a moment ago isn't told: an address without an account gets the same answer. */
const mailQuietly = (accounts: Accounts, context: Context, user: UserRow, use: 'sign-in' | 'recovery') => {
  const { database, keys, outbox } = accounts;
  const link = mailLink(accounts, context, use === 'recovery' ? use : 'magiclink');
  return mailCode(database, keys, outbox, { user, use, link }).catch((error) => {
    if (error.code !== 'over_email_send_rate_limit') throw error;
  });
};

/** Signing up and in with a password, and renewing a sign-in. */
export function addPasswords(app: Hono, accounts: Accounts) {
  const { database, keys, guard, limit } = accounts;

  app.post('/signup', async (context) => {
    identify(context.req.raw, keys);
    const { email, phone, password, data } = await readBody(context.req.raw);
    // A number is added later, by its code.
    if (phone && !email) throw new ApiError(400, 'phone_provider_disabled', 'Phone signups are disabled');
    // Everything is checked before the transaction opens, and in this order: a bad address or
    // oversized details fail before any time goes into hashing.
    const account = {
      email: cleanEmail(email),
      data: cleanDetails(data),
      hashed: await hashPassword(password),
    };
    // Account and session belong to one transaction. If the session can't be started, no account
    // is left behind that would block a second try with the same address.
    const session = await database.transaction(async (queries) => {
      const user = await createUser(queries, account);
      return startSession(queries, keys, user, 'password', device(context));
    });
    return context.json(session);
  });

  app.post('/token', async (context) => {
    identify(context.req.raw, keys);
    const body = await readBody(context.req.raw);
    const grant = context.req.query('grant_type');
    if (grant === 'refresh_token')
      return context.json(await refreshSession(database, keys, body.refresh_token));
    if (grant !== 'password') {
      throw new ApiError(400, 'validation_failed', 'unsupported_grant_type');
    }
    // A phone wins if both are sent. The email is only tidied, not checked: a malformed one finds
    // nobody and gets the same answer as a wrong password. The cut at 256 bounds the key for
    // `guard` and can't turn a longer address into a stored one, as `cleanEmail` lets through 255
    // at most.
    const [column, address] = body.phone
      ? (['phone', cleanPhone(body.phone)] as const)
      : ([
          'email',
          String(body.email ?? '')
            .trim()
            .toLowerCase()
            .slice(0, 256),
        ] as const);
    // A wrong try has to end as a rejection, because that is how `guard` and `ifWrong` learn of
    // it.
    const attempt = async () => {
      const found = await findUser(database, column, address);
      if (await checkPassword(found, body.password)) return found!;
      throw new ApiError(400, 'invalid_credentials', 'Invalid login credentials');
    };
    // Counted by where the tries come from, or anybody could lock somebody else out.
    const from = caller(context);
    // `guard` counts per address and caller together, `ifWrong` per caller across all addresses.
    // The session is started after both, so a failure there isn't taken for a wrong password.
    const user = await limit.ifWrong(from, () => guard(`password ${address} ${from}`, attempt));
    return context.json(await startSession(database, keys, user, 'password', device(context)));
  });
}

/** Sends a code or a link, by mail or text message. */
export function addCodeSending(app: Hono, accounts: Accounts) {
  const { database, keys, outbox } = accounts;

  app.on('POST', ['/otp', '/magiclink'], async (context) => {
    identify(context.req.raw, keys);
    const { email, phone, create_user = true, data } = await readBody(context.req.raw);
    if (phone) {
      const user = await findUser(database, 'phone', cleanPhone(phone));
      // The sign-in screen says so: nobody is to wait for a text message that never comes.
      if (!user) throw new ApiError(422, 'otp_disabled', 'No account has this number.');
      await textCode(database, keys, outbox, user);
      return context.json({});
    }
    const account = { email: cleanEmail(email), data: cleanDetails(data) };
    let user = await findUser(database, 'email', account.email);
    // `??=` creates an account only if none was found, so `data` sent for an existing one is
    // ignored. With `create_user` false an unknown address stays null and nothing is mailed.
    if (create_user) user ??= await database.transaction((queries) => createUser(queries, account));
    if (user) await mailQuietly(accounts, context, user, 'sign-in');
    return context.json({});
  });

  app.post('/recover', async (context) => {
    identify(context.req.raw, keys);
    const { email } = await readBody(context.req.raw);
    const user = await findUser(database, 'email', cleanEmail(email));
    if (user) {
      await mailQuietly(accounts, context, user, 'recovery');
      await database.query('update auth.users set recovery_sent_at = now() where id = $1', [user.id]);
    }
    return context.json({});
  });

  app.post('/resend', async (context) => {
    identify(context.req.raw, keys);
    const { email, phone } = await readBody(context.req.raw);
    const user = phone
      ? await findUser(database, 'phone', cleanPhone(phone))
      : await findUser(database, 'email', cleanEmail(email));
    // A repeated mail is one for signing in; a recovery mail is asked for again through
    // `/recover`.
    if (user && phone) await textCode(database, keys, outbox, user);
    else if (user) await mailQuietly(accounts, context, user, 'sign-in');
    return context.json({});
  });
}

/** Takes a code that was typed, or a link that was followed. */
export function addCodeChecks(app: Hono, accounts: Accounts) {
  const { database, keys, guard, limit } = accounts;

  /** Signs in with a code, or with the token of a link. */
  async function verify(context: Context, type: string, token: string) {
    // Any type but `recovery` counts as a sign-in. The session's method below follows the `use`
    // that comes back, not the type the caller named.
    const { user, use } = await redeemCode(database, token, type === 'recovery' ? ['recovery'] : ['sign-in']);
    return startSession(database, keys, user, use === 'recovery' ? 'recovery' : 'otp', device(context));
  }

  /** Confirms a number by its code. It signs nobody in. */
  const takePhone = (phone: string, token: string) =>
    database.transaction(async (queries) => {
      // Redeeming and confirming share a transaction: if the number turns out to be taken, the
      // code isn't used up either.
      const { user } = await redeemCode(queries, token, ['new-phone']);
      return userJson(queries, await confirmPhone(queries, user.id, phone));
    });

  app.post('/verify', async (context) => {
    identify(context.req.raw, keys);
    const { type, token, token_hash, email, phone } = await readBody(context.req.raw);
    // The token of a link is used as it stands. A typed code goes through `linkToken` with its
    // address first, so it counts only together with the address it was sent to.
    if (token_hash) return context.json(await verify(context, String(type), String(token_hash)));
    const address = phone ? cleanPhone(phone) : cleanEmail(email);
    const link = linkToken(keys, address, String(token ?? '').trim());
    const attempt = async () =>
      type === 'phone_change' ? takePhone(address, link) : verify(context, String(type), link);
    // Unlike for passwords, the key leaves out the caller: a typed code has few possible values,
    // so tries at one address add up wherever they come from.
    return context.json(await limit.ifWrong(caller(context), () => guard(`code ${address}`, attempt)));
  });

  app.get('/verify', async (context) => {
    const { token = '', type = 'magiclink', redirect_to } = context.req.query();
    const target = safeReturn(accounts, context, redirect_to);
    let values: Record<string, string>;
    try {
      const { access_token, refresh_token, expires_in, expires_at } = await verify(context, type, token);
      values = {
        access_token,
        refresh_token,
        expires_in: String(expires_in),
        expires_at: String(expires_at),
        token_type: 'bearer',
        type,
      };
    } catch (error) {
      // Only refusals become a redirect that the page can show; other failures go on to the
      // general error handling.
      if (!(error instanceof ApiError)) throw error;
      values = {
        error: 'access_denied',
        error_code: error.code,
        error_description: 'Email link is invalid or has expired',
      };
    }
    // Browsers don't send the part after `#` to a server, so the tokens stay out of its request
    // logs. The target's own fragment has to go first: `/done#top` becomes `/done#access_token=…`.
    return context.redirect(`${target.split('#')[0]}#${new URLSearchParams(values)}`, 303);
  });
}
