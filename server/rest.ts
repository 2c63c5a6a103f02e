import { AsyncLocalStorage } from 'node:async_hooks';
import { inspect } from 'node:util';
import { App, RelationNotFoundError } from '@supabase/lite';
import { CompiledQuery } from 'kysely';
import { identify, type Keys } from './access.ts';
import { becomeUser, type Claims, type Database } from './database.ts';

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

/**
 * HTTP status of an error's SQLSTATE, for the classes that the library answers with 500.
 * The rest it words like the hosted service by itself.
 */
function statusOf(code: string): number | null {
  if (code === 'P0001') return 400;
  if (/^(23(?!50[235])|28|2D|3[89BDF]|40|44|54|57|58|0[89LP]|P0)/.test(code)) {
    if (code.startsWith('08')) return 503;
    if (code.startsWith('0L') || code.startsWith('0P') || code.startsWith('28')) return 403;
    return code.startsWith('23') || code.startsWith('44') ? 400 : 500;
  }
  return null;
}

/** The data interface at /rest/v1: tables, views and functions, with the rights of the person asking. */
export async function createRest(database: Database, keys: Keys) {
  const { connection } = database;
  const requests = new AsyncLocalStorage<RestRequest>();
  const [check] = await database.query<{ exists: boolean }>(
    `select to_regprocedure('public.check_request()') is not null as exists`,
  );

  // One statement sets role, claims and request; then the project's own check may refuse the request, as the
  // hosted service's pre-request setting does.
  const runInTransaction = connection.runInTransaction.bind(connection);
  connection.withContext = (vars, run, options) =>
    runInTransaction(async (transaction) => {
      const auth = (vars?.auth ?? {}) as { uid?: string; role?: string; jwt?: Claims };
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
      return run(transaction);
    });

  // With the text of a view at hand, the library searches it again for every column of every request.
  const introspect = connection.introspect.bind(connection);
  connection.introspect = async (options) => {
    const found = await introspect(options);
    for (const view of found.views) view.sql = '';
    return found;
  };

  connection.normalizeDbError = (error) => {
    const { code, message, detail = null, hint = null } = (error ?? {}) as Partial<Refusal>;
    // The library prints every error; one line is enough.
    const line = { [inspect.custom]: () => `refused: ${message} (${code ?? 'unknown relation'})` };
    if (error instanceof RelationNotFoundError) return Object.assign(error, line);
    if (typeof code !== 'string' || code.length !== 5) return error;
    const status = statusOf(code);
    if (!status) return { code, message, detail, hint, ...line };
    return {
      code: 'PGRST',
      message: JSON.stringify({ code, message, details: detail, hint }),
      detail: JSON.stringify({ status, headers: {} }),
      ...line,
    };
  };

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
