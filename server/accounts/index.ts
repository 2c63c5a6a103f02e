/*
 * Puts the account service together as one Hono app. The guard and the limit are made once per app
 * and handed to the route groups, so tries count together across routes; they live in memory and
 * start at zero with each new app.
 */
import { setTimeout as after } from 'node:timers/promises';
import { Hono } from 'hono';
import { ApiError } from '../http.ts';
import { adminRoutes } from './admin.ts';
import { callerLimit, guessGuard } from './limits.ts';
import { addOwnAccount, addSecondFactor } from './ownAccount.ts';
import { type AccountOptions, caller } from './request.ts';
import { addCodeChecks, addCodeSending, addPasswords } from './signIn.ts';

const HEALTHY_WITHIN_MS = 5000;

/**
 * The account service at /auth/v1: sign-up, sign-in by password or code, refresh, reset, second factor.
 * Speaks what the client library expects of the hosted one, its error codes included.
 */
export function accountRoutes(options: AccountOptions) {
  const accounts = { ...options, guard: guessGuard(), limit: callerLimit() };
  const { database, keys, limit } = accounts;
  const app = new Hono();

  // Stands before the routes it covers, since Hono runs handlers in the order they were added.
  // When the caller is over the limit, count throws and the route isn't reached.
  app.on('POST', ['/signup', '/otp', '/magiclink', '/recover', '/resend'], (context, next) => {
    limit.count(caller(context));
    return next();
  });

  app.get('/health', async (context) => {
    // A failed query becomes false here, so a rejection that comes after the race is lost doesn't
    // go unhandled.
    const answers = database.query('select 1').then(
      (rows) => rows.length === 1,
      () => false,
    );
    // Whichever is first decides: a database silent for 5 seconds counts as down. The timer is
    // unreferenced and doesn't keep the process alive.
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

  addPasswords(app, accounts);
  addCodeSending(app, accounts);
  addCodeChecks(app, accounts);
  addOwnAccount(app, accounts);
  addSecondFactor(app, accounts);
  app.route('/admin', adminRoutes(database, keys, options.siteOf));

  app.notFound((context) => context.json({ code: 'not_found', message: 'There is nothing here.' }, 404));
  return app;
}
