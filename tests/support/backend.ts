import { once } from 'node:events';
import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { type AddressInfo, createServer } from 'node:net';
import { join } from 'node:path';
import type { PGlite } from '@electric-sql/pglite';
import { createClient, type SupabaseClient } from '@supabase/supabase-js';
import type { Database } from '@/lib/database.types';
import { startSession } from '../../server/accounts/sessions.ts';
import { createUser } from '../../server/accounts/users.ts';
import { type BackendOptions, startBackend as start } from '../../server/backend.ts';
import { openDatabase, schemaHash } from '../../server/database.ts';
import { lock } from '../../server/lock.ts';
import { createOutbox } from '../../server/outbox.ts';
import { copyOfMigrated } from './postgres.ts';

export type Client = SupabaseClient<Database>;

/** Somebody with an account, signed in. */
export interface Person {
  id: string;
  username: string;
  /** A client with this person's rights. */
  client: Client;
}

/** "test-password", hashed quickly. */
const PASSWORD = '$2b$04$19uD2h9qnBs8wFWtQYMjOe9UAt0TaJwxHlAtbz6ACTFEghlt6KH9q';

/** With this, the stories run on that Postgres server: see .ci/postgres. */
const POSTGRES = process.env.TEST_DATABASE_URL;

const OLD_MS = 3_600_000;
const cache = join(import.meta.dirname, '../../node_modules/.cache/vantiro');

/** A database with all migrations applied, dumped once for each state of the migrations: starts much quicker. */
async function migratedDatabase(): Promise<Blob> {
  const file = join(cache, `${schemaHash()}.tar`);
  mkdirSync(cache, { recursive: true });
  while (!existsSync(file)) {
    // Tests that start together make one, not one each.
    const release = lock(`${file}.lock`);
    if (typeof release === 'number') await new Promise((later) => setTimeout(later, 200));
    else await dumpDatabase(file).finally(release);
  }
  return new Blob([readFileSync(file)]);
}

/** A database folder as an earlier run left it, with `change` made to it: much quicker than a first start. */
export async function makeDatabaseFolder(folder: string, change = '') {
  const database = await openDatabase({ folder, from: await migratedDatabase() });
  await database.exec(change);
  await database.close();
}

/** For a server in a process of its own, which comes back at the same address. */
export async function freePort(): Promise<number> {
  const probe = createServer().listen(0, '127.0.0.1');
  await once(probe, 'listening');
  const { port } = probe.address() as AddressInfo;
  probe.close();
  return port;
}

async function dumpDatabase(file: string) {
  const database = await openDatabase();
  const dump = await (database.connection.driver as PGlite).dumpDataDir('none');
  await database.close();
  const unfinished = `${file}.${process.pid}`;
  writeFileSync(unfinished, Buffer.from(await dump.arrayBuffer()));
  renameSync(unfinished, file);
  // Those of earlier migrations.
  for (const name of readdirSync(cache).filter((name) => name.includes('.tar'))) {
    const old = join(cache, name);
    if (Date.now() - statSync(old).mtimeMs > OLD_MS) rmSync(old, { force: true });
  }
}

/**
 * The whole backend in memory, with a few people in it. Start one for each test file:
 *
 * ```ts
 * const backend = await startBackend();
 * afterAll(backend.stop);
 * const { anna, ben, stranger, admin, sql } = backend;
 * ```
 *
 * `stranger` has an account and knows nobody, `visitor` isn't signed in, `admin` passes all policies
 * (functions and scripts work like that), and `sql` runs SQL as the database's owner, for fixtures.
 */
export async function startBackend(more: BackendOptions = {}) {
  const backend = await start({
    ...more,
    ...(POSTGRES ? { url: await copyOfMigrated(POSTGRES) } : { from: await migratedDatabase() }),
    outbox: createOutbox(undefined, () => {}),
  });
  const { url, keys, database } = backend;
  const options = { auth: { persistSession: false, autoRefreshToken: false } };

  /** Adds a person and signs them in. Their password is "test-password". */
  async function person(username: string, metadata: Record<string, unknown> = {}): Promise<Person> {
    const client: Client = createClient(url, keys.publishable, options);
    const { access_token, refresh_token, user } = await database.transaction(async (queries) => {
      const email = `${username}@example.com`;
      const account = await createUser(queries, {
        email,
        data: { username, display_name: username, ...metadata },
      });
      await queries.query('update auth.users set encrypted_password = $2 where id = $1', [
        account.id,
        PASSWORD,
      ]);
      // Journeys begin in the inbox, not with the first steps of a new account.
      await queries.query(
        `update public.users set onboarded_at = now(), interests = '{Music,Travel,Books}' where id = $1`,
        [account.id],
      );
      return startSession(queries, keys, account, 'password', { ip: null, userAgent: null });
    });
    const { error } = await client.auth.setSession({ access_token, refresh_token });
    if (error) throw error;
    return { id: user.id, username, client };
  }

  return {
    ...backend,
    person,
    anna: await person('anna'),
    ben: await person('ben'),
    stranger: await person('stranger'),
    visitor: createClient(url, keys.publishable, options) as Client,
    admin: createClient(url, keys.secret, options) as Client,
    sql: database.query,
  };
}
