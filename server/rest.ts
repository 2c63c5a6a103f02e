import { AsyncLocalStorage } from 'node:async_hooks';
import { inspect } from 'node:util';
import { App } from '@supabase/lite';
import { CompiledQuery } from 'kysely';
import { identify, type Keys } from './access.ts';
import { becomeUser, type Claims, type Database } from './database.ts';
import { asksTooMuch, timeAllowance } from './restLimits.ts';

/** What a database error says. */
interface Refusal {
  code: string;
  message: string;
  detail: string | null;
  hint: string | null;
}

interface RestRequest {
  claims: Claims;
  method: string;
  path: string;
  headers: string;
}

/** HTTP status of an error's SQLSTATE, as the hosted service has them. */
function statusOf(code: string, signedIn: boolean): number {
  if (/^PT[2-5]\d\d$/.test(code)) return Number(code.slice(2));
  if (code === '42501') return signedIn ? 403 : 401;
  if (code === '23503' || code === '23505') return 409;
  if (code === '42883' || code === '42P01') return 404;
  if (code === '25006') return 405;
  if (/^(0L|0P|28)/.test(code)) return 403;
  if (/^(08|53)/.test(code)) return 503;
  if (code === 'P0001') return 400;
  return /^(09|25|2D|38|39|3B|40|54|55|57|58|F0|HV|P0|XX|42P17)/.test(code) ? 500 : 400;
}

/** What a refusal by the database becomes; null for errors of another kind, which the library words itself. */
function refusal(error: unknown, signedIn: boolean): Response | null {
  const { code, message, detail = null, hint = null } = (error ?? {}) as Partial<Refusal>;
  if (typeof code !== 'string' || code.length !== 5 || code === 'PGRST') return null;
  const status = statusOf(code, signedIn);
  if (status >= 500) console.error(`The database failed: ${message} (${code})`);
  return Response.json({ code, message, details: detail, hint }, { status });
}

/** The data interface at /rest/v1: tables, views and functions, with the rights of the person asking. */
export async function createRest(database: Database, keys: Keys) {
  const { connection } = database;
  const requests = new AsyncLocalStorage<RestRequest>();
  const allow = timeAllowance();
  const [check] = await database.query<{ exists: boolean }>(
    `select to_regprocedure('public.check_request()') is not null as exists`,
  );

  // One statement sets role, claims and request; then the project's own check may refuse the request, as the
  // hosted service's pre-request setting does.
  const runInTransaction = connection.runInTransaction.bind(connection);
  connection.withContext = (vars, run, options) => {
    const auth = (vars?.auth ?? {}) as { uid?: string; role?: string; jwt?: Claims };
    const answer = runInTransaction(async (transaction) => {
      const request = requests.getStore();
      const execute = (text: string, values: unknown[] = []) =>
        transaction.executeQuery(CompiledQuery.raw(text, values));
      const { text, values } = becomeUser({ ...auth.jwt, role: auth.role ?? 'anon' });
      await execute(
        `${text}, set_config('request.method', $4, true), set_config('request.path', $5, true),
          set_config('request.headers', $6, true), set_config('response.status', '', true),
          set_config('response.headers', '', true)
          ${request && check?.exists ? ', public.check_request()' : ''}`,
        [...values, request?.method ?? '', request?.path ?? '', request?.headers ?? '{}'],
      );
      if (options?.rpc?.readOnly) await execute('set local transaction_read_only = on');
      return auth.role === 'service_role'
        ? run(transaction)
        : allow(auth.jwt?.sub ?? '', () => run(transaction));
    });
    // What runs in here answers the request, so a refusal may do the same.
    return answer.catch((error) => {
      const reply = refusal(error, auth.role !== 'anon');
      if (!reply) throw error;
      return reply as never;
    });
  };

  const readRequest = connection.onPostgrestAST.bind(connection);
  connection.onPostgrestAST = async (request: Parameters<typeof readRequest>[0]) => {
    if (asksTooMuch(request)) {
      throw Object.assign(new Error('This request asks for too much at once.'), { code: 'PT400' });
    }
    return readRequest(request);
  };

  // With the text of a view at hand, the library searches it again for every column of every request.
  const introspect = connection.introspect.bind(connection);
  connection.introspect = async (options) => {
    const found = await introspect(options);
    for (const view of found.views) view.sql = '';
    return found;
  };

  // The library prints the errors that it words itself; one line is enough.
  connection.normalizeDbError = (error) =>
    error instanceof Error
      ? Object.assign(error, { [inspect.custom]: () => `Refused: ${error.message}` })
      : error;

  const app = new App({
    connection,
    auth: { enabled: true, jwt_secret: keys.tokenSecret },
    options: {
      server: {
        apiKeys: false,
        disableStudio: true,
        middlewares: [
          async (context, next) => {
            const { claims } = requests.getStore()!;
            context.set('ignoreAuthorization', true);
            context.set('apiKeyType', 'publishable');
            context.set('jwt', claims);
            if (claims.sub) context.set('userId', claims.sub);
            if (claims.session_id) context.set('sessionId', claims.session_id);
            await next();
          },
        ],
      },
    },
  });
  await app.init();

  return async (request: Request): Promise<Response> => {
    const path = new URL(request.url).pathname.slice('/rest/v1'.length);
    const headers = JSON.stringify(Object.fromEntries(request.headers));
    const claims = identify(request, keys);
    return requests.run({ claims, method: request.method, path, headers }, () => app.fetch(request));
  };
}
