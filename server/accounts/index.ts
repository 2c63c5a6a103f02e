import { setTimeout as after } from 'node:timers/promises';
import { type Context, Hono } from 'hono';
import { bearer, identify, type Keys } from '../access.ts';
import { callerOf, networkOf } from '../address.ts';
import type { Claims, Database } from '../database.ts';
import { ApiError, readBody } from '../http.ts';
import type { Outbox } from '../outbox.ts';
import { adminRoutes } from './admin.ts';
import { linkToken, mailCode, redeemCode, textCode } from './codes.ts';
import { challenge, enroll, owesFactor, unenroll, verifyFactor } from './factors.ts';
import { callerLimit, guessGuard } from './limits.ts';
import { type Device, endSessions, refreshSession, startSession } from './sessions.ts';
import {
  checkPassword,
  cleanDetails,
  cleanEmail,
  cleanPhone,
  confirmPhone,
  createUser,
  findUser,
  hashPassword,
  saveIdentity,
  type UserRow,
  userJson,
} from './users.ts';

interface AccountOptions {
  database: Database;
  keys: Keys;
  outbox: Outbox;
  /** The address of this server as the one who asks may see it. */
  siteOf: (request: Request) => string;
  /** Schemes of the phone app, which links in mails may lead to beside the address of this backend. */
  appSchemes?: string[];
}

const device = (context: Context): Device => ({
  ip: callerOf(context.env.incoming),
  userAgent: context.req.header('user-agent')?.slice(0, 500) ?? null,
});

const caller = (context: Context) => networkOf(device(context).ip);

const HEALTHY_WITHIN_MS = 5000;

/**
 * The account service at /auth/v1: sign-up, sign-in by password or code, refresh, reset, second factor.
 * Speaks what the client library expects of the hosted one, its error codes included.
 */
export function accountRoutes(options: AccountOptions) {
  const { database, keys, outbox } = options;
  const guard = guessGuard();
  const limit = callerLimit();
  const app = new Hono();

  /** The signed-in person and what their token says. */
  async function person(context: Context): Promise<{ user: UserRow; claims: Claims }> {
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

  /** Where a link in a mail may lead: this backend's own pages and the phone app, nobody else's site. */
  function safeReturn(context: Context, target: string | undefined): string {
    const origin = options.siteOf(context.req.raw);
    if (!target || !URL.canParse(target)) return `${origin}/`;
    const url = new URL(target);
    const isOurs = url.origin === origin || options.appSchemes?.includes(url.protocol.slice(0, -1));
    return isOurs ? target : `${origin}/`;
  }

  const mailLink = (context: Context, type: string) => (token: string) => {
    const origin = options.siteOf(context.req.raw);
    const redirect_to = safeReturn(context, context.req.query('redirect_to'));
    return `${origin}/auth/v1/verify?${new URLSearchParams({ token, type, redirect_to })}`;
  };

  /** Mails a link. That one went out a moment ago isn't told: an address without an account gets the same answer. */
  const mailQuietly = (context: Context, user: UserRow, use: 'sign-in' | 'recovery') => {
    const link = mailLink(context, use === 'recovery' ? use : 'magiclink');
    return mailCode(database, keys, outbox, { user, use, link }).catch((error) => {
      if (error.code !== 'over_email_send_rate_limit') throw error;
    });
  };

  app.on('POST', ['/signup', '/otp', '/magiclink', '/recover', '/resend'], (context, next) => {
    limit.count(caller(context));
    return next();
  });

  app.get('/health', async (context) => {
    const answers = database.query('select 1').then(
      (rows) => rows.length === 1,
      () => false,
    );
    if (await Promise.race([answers, after(HEALTHY_WITHIN_MS, false, { ref: false })])) {
      return context.json({ name: 'accounts' });
    }
    throw new ApiError(503, 'unavailable', 'The database does not answer.');
  });
  app.get('/settings', (context) =>
    context.json({
      external: { email: true, phone: true },
      disable_signup: false,
      mailer_autoconfirm: true,
      phone_autoconfirm: false,
    }),
  );

  app.post('/signup', async (context) => {
    identify(context.req.raw, keys);
    const { email, phone, password, data } = await readBody(context.req.raw);
    // A number is added later, by its code.
    if (phone && !email) throw new ApiError(400, 'phone_provider_disabled', 'Phone signups are disabled');
    const account = {
      email: cleanEmail(email),
      data: cleanDetails(data),
      hashed: await hashPassword(password),
    };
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
    const [column, address] = body.phone
      ? (['phone', cleanPhone(body.phone)] as const)
      : ([
          'email',
          String(body.email ?? '')
            .trim()
            .toLowerCase()
            .slice(0, 256),
        ] as const);
    const attempt = async () => {
      const found = await findUser(database, column, address);
      if (await checkPassword(found, body.password)) return found!;
      throw new ApiError(400, 'invalid_credentials', 'Invalid login credentials');
    };
    // Counted by where the tries come from, or anybody could lock somebody else out.
    const from = caller(context);
    const user = await limit.ifWrong(from, () => guard(`password ${address} ${from}`, attempt));
    return context.json(await startSession(database, keys, user, 'password', device(context)));
  });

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
    if (create_user) user ??= await database.transaction((queries) => createUser(queries, account));
    if (user) await mailQuietly(context, user, 'sign-in');
    return context.json({});
  });

  app.post('/recover', async (context) => {
    identify(context.req.raw, keys);
    const { email } = await readBody(context.req.raw);
    const user = await findUser(database, 'email', cleanEmail(email));
    if (user) {
      await mailQuietly(context, user, 'recovery');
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
    if (user && phone) await textCode(database, keys, outbox, user);
    else if (user) await mailQuietly(context, user, 'sign-in');
    return context.json({});
  });

  /** Signs in with a code, or with the token of a link. */
  async function verify(context: Context, type: string, token: string) {
    const { user, use } = await redeemCode(database, token, type === 'recovery' ? ['recovery'] : ['sign-in']);
    return startSession(database, keys, user, use === 'recovery' ? 'recovery' : 'otp', device(context));
  }

  /** Confirms a number by its code. It signs nobody in. */
  const takePhone = (phone: string, token: string) =>
    database.transaction(async (queries) => {
      const { user } = await redeemCode(queries, token, ['new-phone']);
      return userJson(queries, await confirmPhone(queries, user.id, phone));
    });

  app.post('/verify', async (context) => {
    identify(context.req.raw, keys);
    const { type, token, token_hash, email, phone } = await readBody(context.req.raw);
    if (token_hash) return context.json(await verify(context, String(type), String(token_hash)));
    const address = phone ? cleanPhone(phone) : cleanEmail(email);
    const link = linkToken(keys, address, String(token ?? '').trim());
    const attempt = async () =>
      type === 'phone_change' ? takePhone(address, link) : verify(context, String(type), link);
    return context.json(await limit.ifWrong(caller(context), () => guard(`code ${address}`, attempt)));
  });

  app.get('/verify', async (context) => {
    const { token = '', type = 'magiclink', redirect_to } = context.req.query();
    const target = safeReturn(context, redirect_to);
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
      if (!(error instanceof ApiError)) throw error;
      values = {
        error: 'access_denied',
        error_code: error.code,
        error_description: 'Email link is invalid or has expired',
      };
    }
    return context.redirect(`${target.split('#')[0]}#${new URLSearchParams(values)}`, 303);
  });

  app.get('/user', async (context) => context.json(await userJson(database, (await person(context)).user)));

  app.put('/user', async (context) => {
    const { user, claims } = await person(context);
    const { email, phone, password, data } = await readBody(context.req.raw);
    const newEmail = email && cleanEmail(email) !== user.email ? cleanEmail(email) : null;
    const newPhone = phone && cleanPhone(phone) !== user.phone ? cleanPhone(phone) : null;
    if ((newEmail || newPhone || password || data) && (await owesFactor(database, claims))) {
      throw new ApiError(
        401,
        'insufficient_aal',
        'AAL2 session is required to update email or password when MFA is enabled.',
      );
    }
    const details = cleanDetails(data);
    if (newEmail || newPhone || password) limit.count(caller(context));
    let encrypted: string | null = null;
    if (password !== undefined) {
      encrypted = await hashPassword(password);
      if (user.encrypted_password && (await checkPassword(user, password))) {
        throw new ApiError(422, 'same_password', 'New password should be different from the old password.');
      }
    }
    const updated = await database.transaction(async (queries) => {
      const [row] = await queries
        .query<UserRow>(
          `update auth.users set email = coalesce($2, email),
            email_confirmed_at = case when $2 is null then email_confirmed_at else now() end,
            encrypted_password = coalesce($3, encrypted_password),
            raw_user_meta_data = jsonb_strip_nulls(coalesce(raw_user_meta_data, '{}') || $4::jsonb),
            updated_at = now()
          where id = $1 returning *`,
          [user.id, newEmail, encrypted, JSON.stringify(details)],
        )
        .catch((error) => {
          if (error.code !== '23505') throw error;
          throw new ApiError(
            422,
            'email_exists',
            'A user with this email address has already been registered',
          );
        });
      // Together with what was there.
      if (data) cleanDetails(row!.raw_user_meta_data);
      if (newEmail) await saveIdentity(queries, row!, 'email');
      // Whoever knew the old password is out.
      if (encrypted) await endSessions(queries, claims, 'others');
      return row!;
    });
    if (newPhone) await textCode(database, keys, outbox, updated, newPhone);
    return context.json(await userJson(database, updated));
  });

  app.get('/reauthenticate', async (context) => {
    const { user } = await person(context);
    limit.count(caller(context));
    if (user.email) await mailCode(database, keys, outbox, { user, use: 'reauthentication' });
    else await textCode(database, keys, outbox, user);
    return context.json({});
  });

  app.post('/logout', async (context) => {
    const { claims } = await person(context);
    const scope = context.req.query('scope') ?? 'global';
    // Somebody who knows only the password can't put the owner out, and leaves alone.
    const owes = scope !== 'local' && (await owesFactor(database, claims));
    if (owes && scope === 'others') {
      throw new ApiError(403, 'insufficient_aal', 'AAL2 session is required to end other sessions.');
    }
    await endSessions(database, claims, owes ? 'local' : scope);
    return context.body(null, 204);
  });

  app.post('/factors', async (context) => {
    const { user, claims } = await person(context);
    return context.json(await enroll(database, user, claims, await readBody(context.req.raw)));
  });
  app.delete('/factors/:id', async (context) => {
    const { user, claims } = await person(context);
    return context.json(await unenroll(database, user, claims, context.req.param('id')));
  });
  app.post('/factors/:id/challenge', async (context) => {
    const { user } = await person(context);
    return context.json(await challenge(database, user, context.req.param('id')));
  });
  app.post('/factors/:id/verify', async (context) => {
    const { user, claims } = await person(context);
    const body = await readBody(context.req.raw);
    const session = await guard(`factor ${user.id}`, () =>
      verifyFactor(database, keys, user, claims, context.req.param('id'), body),
    );
    return context.json(session);
  });

  app.route('/admin', adminRoutes(database, keys, options.siteOf));

  app.notFound((context) => context.json({ code: 'not_found', message: 'There is nothing here.' }, 404));
  return app;
}
