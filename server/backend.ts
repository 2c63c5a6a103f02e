/*
 * Builds one HTTP server that answers for accounts, REST, storage, functions and realtime over a
 * single database, and returns its address with a way to stop it. A request to a service passes
 * the CORS step, then a size limit where one is listed, then the service's own route; one handler
 * turns errors into JSON. The final address and the relay exist only after the server listens, so
 * accounts and functions get closures that look them up later. The ticker and the queues start
 * last and are stopped first.
 */
import { readFileSync } from 'node:fs';
import type { Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { createAdaptorServer } from '@hono/node-server';
import { Hono } from 'hono';
import { bodyLimit } from 'hono/body-limit';
import { claimsOf, type Keys, makeKeys } from './access.ts';
import { accountRoutes } from './accounts/index.ts';
import { isEverywhere, siteOf } from './address.ts';
import { type Database, type DatabaseOptions, openDatabase } from './database.ts';
import { createFunctions } from './functions.ts';
import { ApiError } from './http.ts';
import { createOutbox, type Outbox } from './outbox.ts';
import { startQueues } from './queues.ts';
import { attachRealtime } from './realtime/index.ts';
import { type Relay, startRelay } from './relay.ts';
import { createRest } from './rest.ts';
import { openFiles } from './storage/files.ts';
import { storageRoutes } from './storage/index.ts';
import { startTicker } from './ticker.ts';

export interface BackendOptions extends DatabaseOptions {
  /** 0 takes any free port. */
  port?: number;
  /** Who may reach it: this machine only, unless told otherwise. */
  host?: string;
  keys?: Keys;
  outbox?: Outbox;
  /** Where uploaded files are kept; a temporary place without it. */
  filesFolder?: string;
  /** Answers every address that isn't a service: the web app. */
  web?: (request: Request) => Promise<Response>;
}

interface Backend {
  url: string;
  keys: Keys;
  database: Database;
  httpServer: Server;
  outbox: Outbox;
  stop(): Promise<void>;
}

/** The phone app opens addresses that begin with these. */
const appSchemes: string[] = JSON.parse(readFileSync(join(import.meta.dirname, '../app.json'), 'utf8')).expo
  .scheme;

/** Files are larger, and have limits of their own. */
const LARGEST_BODY = { auth: 16_384, rest: 2_097_152, functions: 10_485_760, realtime: 3_145_728 };

const IDLE_MS = 120_000;

const allowedHeaders =
  'authorization, apikey, content-type, cache-control, prefer, x-client-info, x-upsert, x-region, x-metadata, ' +
  'accept-profile, content-profile, range, range-unit, accept, x-supabase-api-version, if-none-match';
const exposedHeaders =
  'Date, Content-Range, Content-Location, Content-Length, Preference-Applied, ETag, X-Supabase-Api-Version';

/** Starts everything that the app talks to, at one address. */
export async function startBackend(options: BackendOptions = {}): Promise<Backend> {
  const { port = 0, host = '127.0.0.1', keys = makeKeys(), outbox = createOutbox() } = options;
  const database = await openDatabase(options);
  const rest = await createRest(database, keys);

  const app = new Hono();
  app.use('/:service/v1/*', async (context, next) => {
    // A browser's preflight carries no token, so it is answered before a service could ask for
    // one.
    if (context.req.method === 'OPTIONS') {
      return context.body(null, 204, {
        'Access-Control-Allow-Origin': '*',
        'Access-Control-Allow-Methods': 'GET, HEAD, POST, PUT, PATCH, DELETE, OPTIONS',
        'Access-Control-Allow-Headers':
          context.req.header('Access-Control-Request-Headers') ?? allowedHeaders,
        'Access-Control-Max-Age': '86400',
      });
    }
    // Hono has turned an error from further in into a response by the time this returns, so
    // failures get the headers below too and the browser lets the app read them.
    await next();
    context.header('Access-Control-Allow-Origin', '*');
    context.header('Access-Control-Expose-Headers', exposedHeaders);
  });
  const tooLarge = () => {
    throw new ApiError(413, 'payload_too_large', 'This request is too large.');
  };
  // Hono runs handlers in the order they were added, so the limits must come before the routes. A
  // body of 20,000 bytes to `/auth/v1` is over 16,384 and ends in a 413.
  for (const [service, maxSize] of Object.entries(LARGEST_BODY)) {
    app.use(`/${service}/v1/*`, bodyLimit({ maxSize, onError: tooLarge }));
  }
  app.onError((error, context) => {
    if (error instanceof ApiError) {
      const { status, code, message } = error;
      // The client reads "code" of an account error only with this header.
      context.header('X-Supabase-Api-Version', '2024-01-01');
      return context.json({ code, message }, status as 400);
    }
    // Such as a character that no text may hold.
    if (/^22\w{3}$/.test(String((error as { code?: string }).code))) {
      // `22P02`, which the embedded database raises for a value of the wrong type, lands here; an
      // error without a code is tested as the text `undefined` and goes on to the 500.
      return context.json({ code: 'validation_failed', message: error.message }, 400);
    }
    // Without its details: they hold what people sent, passwords and codes included.
    console.error(error.stack);
    return context.json({ code: 'unexpected_failure', message: 'Something went wrong on the server.' }, 500);
  });
  // Set once the port is known. The closures below read it when they are called; passing its value
  // now would miss the address.
  let url = '';
  const accounts = accountRoutes({
    database,
    keys,
    outbox,
    appSchemes,
    siteOf: (request) => siteOf(request, url),
  });
  app.route('/auth/v1', accounts);
  app.all('/rest/v1/*', (context) => rest(context.req.raw));
  const files = openFiles(options.filesFolder);
  app.route('/storage/v1', storageRoutes(database, keys, files));
  let relay: Relay | undefined;
  const functions = createFunctions(
    keys,
    () => url,
    () => relay,
  );
  app.all('/functions/v1/:name', (context) => functions(context.req.param('name'), context.req.raw));

  const httpServer = createAdaptorServer({ fetch: app.fetch }) as Server;
  // Node closes idle connections after 5 seconds, which cuts off requests that are just on their way.
  httpServer.keepAliveTimeout = IDLE_MS;
  const realtime = await attachRealtime({
    httpServer,
    database,
    verifyToken: (token) => claimsOf(token, keys),
  });
  app.all('/realtime/v1/api/*', (context) => realtime.fetch(context.req.raw));
  const { web } = options;
  // Comes last, so it gets only what no service route took. Routes can't be added once Hono has
  // handled its first request, so all are in place before listening.
  if (web) app.all('*', (context) => web(context.req.raw));
  await new Promise<void>((resolve, reject) => {
    httpServer.once('error', reject);
    httpServer.listen(port, host, resolve);
  });
  const { port: taken } = httpServer.address() as AddressInfo;
  const name = isEverywhere(host) ? '127.0.0.1' : host.includes(':') ? `[${host}]` : host;

  url = `http://${name}:${taken}`;
  // Needs the port, so it can't start earlier; with `TURN_URL` set, `relay` stays undefined.
  if (!process.env.TURN_URL) relay = await startRelay(host, taken);
  const stopTicker = startTicker(database, files);
  const stopQueues = await startQueues(database, keys, functions);

  return {
    url,
    keys,
    database,
    httpServer,
    outbox,
    async stop() {
      await stopTicker();
      await stopQueues();
      await realtime.stop();
      await relay?.stop();
      // `close` waits for open connections, and an idle one may last two minutes, so they are cut
      // first.
      httpServer.closeAllConnections();
      await new Promise((resolve) => httpServer.close(resolve));
      await database.close();
      files.close();
    },
  };
}
