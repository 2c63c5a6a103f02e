/*
 * Serves the account management that the admin part of the Supabase client calls: listing, making,
 * changing and deleting accounts, removing factors and generating links. One check in front of the
 * routes admits only the `service_role`. Routes that name an account look it up first and so share
 * one 404 for unknown ids. Bodies for making and changing accounts pass through a common cleaning
 * step, and accounts are answered in the form that `userJson` gives them.
 */
import { type Context, Hono } from 'hono';
import { identify, type Keys } from '../access.ts';
import type { Database } from '../database.ts';
import { ApiError, type Body, readBody } from '../http.ts';
import { linkToken, makeCode } from './codes.ts';
import { removeFactor } from './factors.ts';
import {
  cleanEmail,
  cleanPhone,
  createUser,
  findUser,
  hashPassword,
  type NewUser,
  saveIdentity,
  type UserRow,
  userJson,
} from './users.ts';

const PAGE = 50;

/**
 * Leaves out empty values instead of passing them on, so that an update can tell what wasn't
 * given. An empty string counts as not given and thus can't clear an address.
 */
const fields = ({ id, email, phone, password, user_metadata, app_metadata }: Body): NewUser => ({
  ...(id ? { id: String(id) } : {}),
  ...(email ? { email: cleanEmail(email) } : {}),
  ...(phone ? { phone: cleanPhone(phone) } : {}),
  ...(password ? { password: String(password) } : {}),
  data: user_metadata as Body | undefined,
  appData: app_metadata as Body | undefined,
});

/** What only the secret key may do with accounts. */
export function adminRoutes(database: Database, keys: Keys, siteOf: (request: Request) => string) {
  const app = new Hono();

  // Hono runs handlers in the order they are added, so this has to stay above the routes; one
  // added before it would be open to everyone.
  app.use(async (context, next) => {
    if (identify(context.req.raw, keys).role !== 'service_role') {
      throw new ApiError(403, 'not_admin', 'User not allowed');
    }
    await next();
  });

  async function account(context: Context): Promise<UserRow> {
    const id = context.req.param('id') ?? '';
    // Text that can't be a uuid, such as `abc`, becomes a 404 here; Postgres would raise an error
    // on comparing it with a uuid.
    const user = /^[\da-f-]{36}$/i.test(id) ? await findUser(database, 'id', id) : null;
    if (!user) throw new ApiError(404, 'user_not_found', 'User not found');
    return user;
  }

  app.get('/users', async (context) => {
    // A missing, unreadable, zero or negative page becomes the first. Page 3 with 50 to a page
    // skips (3 - 1) * 50 = 100 rows.
    const page = Math.max(1, Number(context.req.query('page')) || 1);
    const size = Math.min(1000, Number(context.req.query('per_page')) || PAGE);
    // The id settles the order of accounts made at the same moment, so that none appears on two
    // pages or on none.
    const rows = await database.query<UserRow>(
      'select * from auth.users order by created_at desc, id limit $1 offset $2',
      [size, (page - 1) * size],
    );
    const [count] = await database.query<{ total: number }>('select count(*)::int as total from auth.users');
    const users = await Promise.all(rows.map((row) => userJson(database, row)));
    return context.json({ users, aud: 'authenticated' }, 200, { 'X-Total-Count': String(count!.total) });
  });

  app.post('/users', async (context) => {
    const user = fields(await readBody(context.req.raw));
    if (!user.email && !user.phone) {
      throw new ApiError(400, 'validation_failed', 'Cannot create a user without either an email or phone');
    }
    // The transaction keeps a failure halfway from leaving a partly made account.
    const row = await database.transaction((queries) => createUser(queries, user));
    return context.json(await userJson(database, row));
  });

  app.get('/users/:id', async (context) => context.json(await userJson(database, await account(context))));

  app.put('/users/:id', async (context) => {
    const user = await account(context);
    const body = await readBody(context.req.raw);
    // What wasn't given becomes null or an empty object, and the statement below then keeps the
    // stored value.
    const { email = null, phone = null, password, data = {}, appData = {} } = fields(body);
    const ban = typeof body.ban_duration === 'string' ? body.ban_duration : null;
    // Details are merged key by key and a null removes one: `{a: 1, b: 2}` changed by `{b: null,
    // c: 3}` gives `{a: 1, c: 3}`. A ban of `24h` counts from now, `none` lifts it, and leaving it
    // out changes nothing. A new phone number counts as confirmed at once.
    const [row] = await database.query<UserRow>(
      `update auth.users set email = coalesce($2, email), phone = coalesce($3, phone),
        phone_confirmed_at = case when $3 is null then phone_confirmed_at else now() end,
        encrypted_password = coalesce($4, encrypted_password),
        raw_user_meta_data = jsonb_strip_nulls(coalesce(raw_user_meta_data, '{}') || $5::jsonb),
        raw_app_meta_data = jsonb_strip_nulls(coalesce(raw_app_meta_data, '{}') || $6::jsonb),
        banned_until = case when $7::text is null then banned_until
          when $7 = 'none' then null else now() + $7::interval end,
        updated_at = now()
      where id = $1 returning *`,
      [
        user.id,
        email,
        phone,
        password ? await hashPassword(password) : null,
        JSON.stringify(data),
        JSON.stringify(appData),
        ban,
      ],
    );
    // Uses the row that the update returned, so the identity gets the new address and not the old
    // one.
    if (email) await saveIdentity(database, row!, 'email');
    if (phone) await saveIdentity(database, row!, 'phone');
    return context.json(await userJson(database, row!));
  });

  app.delete('/users/:id', async (context) => {
    const user = await account(context);
    await database.query('delete from auth.users where id = $1', [user.id]);
    return context.json({});
  });

  app.get('/users/:id/factors', async (context) => {
    const { factors = [] } = await userJson(database, await account(context));
    return context.json(factors);
  });

  app.delete('/users/:id/factors/:factor', async (context) => {
    const user = await account(context);
    return context.json(await removeFactor(database, user.id, context.req.param('factor')));
  });

  app.post('/generate_link', async (context) => {
    const { type, email, password, data, redirect_to } = await readBody(context.req.raw);
    const address = cleanEmail(email);
    let user = await findUser(database, 'email', address);
    // A recovery needs an existing account. Any other type makes the missing account below, with
    // the password and details given.
    if (!user && type === 'recovery')
      throw new ApiError(404, 'user_not_found', 'User with this email not found');
    user ??= await database.transaction((queries) =>
      createUser(queries, {
        email: address,
        ...(password ? { password: String(password) } : {}),
        data: data as Body | undefined,
      }),
    );
    // Every type but `recovery` gets a code for signing in. The link's token is built from this
    // code and the address, so both must match those used here.
    const code = await makeCode(database, keys, user, type === 'recovery' ? 'recovery' : 'sign-in', address);
    const token = linkToken(keys, address, code);
    const origin = siteOf(context.req.raw);
    const target = String(redirect_to || `${origin}/`);
    return context.json({
      ...(await userJson(database, user)),
      action_link: `${origin}/auth/v1/verify?${new URLSearchParams({ token, type: String(type), redirect_to: target })}`,
      email_otp: code,
      hashed_token: token,
      redirect_to: target,
      verification_type: type,
    });
  });

  return app;
}
