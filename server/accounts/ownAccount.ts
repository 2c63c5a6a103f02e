/*
 * Serves the routes on which signed-in people read and change their account, sign out and manage
 * their second factor. Each handler first calls person, which refuses a token whose user or
 * session is gone, and passes the claims on where the session or its level matters. Changes to the
 * account go through one transaction; a new phone number is only sent a code. Where a verified
 * factor exists, a session at aal1 can read the account but not change it.
 */
import type { Hono } from 'hono';
import { ApiError, readBody } from '../http.ts';
import { mailCode, textCode } from './codes.ts';
import { challenge, enroll, owesFactor, unenroll, verifyFactor } from './factors.ts';
import { type Accounts, caller, person } from './request.ts';
import { endSessions } from './sessions.ts';
import {
  checkPassword,
  cleanDetails,
  cleanEmail,
  cleanPhone,
  hashPassword,
  saveIdentity,
  type UserRow,
  userJson,
} from './users.ts';

/** What a signed-in person reads and changes of their account, and signing out. */
export function addOwnAccount(app: Hono, accounts: Accounts) {
  const { database, keys, outbox, limit } = accounts;

  app.get('/user', async (context) =>
    context.json(await userJson(database, (await person(accounts, context)).user)),
  );

  app.put('/user', async (context) => {
    const { user, claims } = await person(accounts, context);
    const { email, phone, password, data } = await readBody(context.req.raw);
    // Null means nothing to change: a client may send back the address it has without needing
    // aal2, using up tries or confirming it anew.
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
    // Counts before the costly hashing, from the same allowance as the caller's sign-ups and
    // codes. Changing only the details is free.
    if (newEmail || newPhone || password) limit.count(caller(context));
    let encrypted: string | null = null;
    if (password !== undefined) {
      encrypted = await hashPassword(password);
      // Accounts without a password skip the comparison. Hashing and comparing are slow on
      // purpose, so both are done before the transaction opens.
      if (user.encrypted_password && (await checkPassword(user, password))) {
        throw new ApiError(422, 'same_password', 'New password should be different from the old password.');
      }
    }
    // In the update a null parameter keeps the old value, and a new address counts as confirmed at
    // once. Details are merged at the top level and nulls dropped: {"a":1,"b":2} with
    // {"b":null,"c":3} becomes {"a":1,"c":3}.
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
          // 23505 is the unique violation of Postgres, here read as an address that is taken. The
          // database decides this, so two requests at once can't both get it.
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
    // The update above leaves the number alone: the new one is only kept with the code that goes
    // to it. The answer therefore still shows the old number.
    if (newPhone) await textCode(database, keys, outbox, updated, newPhone);
    return context.json(await userJson(database, updated));
  });

  app.get('/reauthenticate', async (context) => {
    const { user } = await person(accounts, context);
    limit.count(caller(context));
    if (user.email) await mailCode(database, keys, outbox, { user, use: 'reauthentication' });
    else await textCode(database, keys, outbox, user);
    return context.json({});
  });

  app.post('/logout', async (context) => {
    const { claims } = await person(accounts, context);
    const scope = context.req.query('scope') ?? 'global';
    // Somebody who knows only the password can't put the owner out, and leaves alone.
    const owes = scope !== 'local' && (await owesFactor(database, claims));
    // With a factor owed, 'global' shrinks to 'local' below and still signs this session out.
    // 'others' leaves this session out, so nothing would remain to be done, and it is refused.
    if (owes && scope === 'others') {
      throw new ApiError(403, 'insufficient_aal', 'AAL2 session is required to end other sessions.');
    }
    await endSessions(database, claims, owes ? 'local' : scope);
    return context.body(null, 204);
  });
}

/** Setting up, proving and removing an authenticator app. */
export function addSecondFactor(app: Hono, accounts: Accounts) {
  const { database, keys, guard } = accounts;

  app.post('/factors', async (context) => {
    const { user, claims } = await person(accounts, context);
    return context.json(await enroll(database, user, claims, await readBody(context.req.raw)));
  });
  app.delete('/factors/:id', async (context) => {
    const { user, claims } = await person(accounts, context);
    return context.json(await unenroll(database, user, claims, context.req.param('id')));
  });
  app.post('/factors/:id/challenge', async (context) => {
    const { user } = await person(accounts, context);
    return context.json(await challenge(database, user, context.req.param('id')));
  });
  app.post('/factors/:id/verify', async (context) => {
    const { user, claims } = await person(accounts, context);
    // Read outside the guard, so that a body that can't be read doesn't count as a guess.
    const body = await readBody(context.req.raw);
    // Counted by user and not by factor, or each further factor would bring ten more guesses. A
    // success clears the count.
    const session = await guard(`factor ${user.id}`, () =>
      verifyFactor(database, keys, user, claims, context.req.param('id'), body),
    );
    return context.json(session);
  });
}
