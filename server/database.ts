import { AsyncLocalStorage } from 'node:async_hooks';
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { PGlite } from '@electric-sql/pglite';
import { pg_trgm } from '@electric-sql/pglite/contrib/pg_trgm';
import { getStorageSchemaSql, splitSqlStatements } from '@supabase/lite';
import { PgliteConnection } from '@supabase/lite/pglite';
import { PostgresConnection } from '@supabase/lite/postgres';
import {
  CompiledQuery,
  type DatabaseConnection,
  type Driver,
  Kysely,
  PostgresAdapter,
  PostgresIntrospector,
  PostgresQueryCompiler,
} from 'kysely';
import postgres from 'postgres';
import { type Watch, watch } from './watchdog.ts';

/** What a token says about its bearer, as `auth.jwt()` shows it in SQL. */
export interface Claims {
  role?: string;
  sub?: string;
  email?: string;
  phone?: string;
  session_id?: string;
  aal?: 'aal1' | 'aal2';
  exp?: number;
  [claim: string]: unknown;
}

export interface Queries {
  /** Runs one statement. Values go in as `$1`, `$2`, …; timestamps come back as the hosted service writes them. */
  // biome-ignore lint/suspicious/noExplicitAny: whoever needs a row's type names it; fixtures don't
  query<Row = Record<string, any>>(text: string, values?: unknown[]): Promise<Row[]>;
}

/**
 * The one way to the database for everything in `server/`. `query` runs as its owner, past all policies.
 *
 * Inside `transaction` and `asUser` use only the queries handed in: they belong to the transaction.
 */
export interface Database extends Queries {
  /** Runs several statements at once, without values. */
  exec(script: string): Promise<void>;
  transaction<T>(run: (queries: Queries) => Promise<T>): Promise<T>;
  /**
   * Runs `run` in a transaction with the rights of that person: their role is set, and `auth.uid()` and
   * `auth.jwt()` answer from `claims`. No claims (null) is a visitor who isn't signed in (`anon`).
   */
  asUser<T>(claims: Claims | null, run: (queries: Queries) => Promise<T>): Promise<T>;
  /**
   * Hears `notify channel, 'payload'`, after the notifying transaction committed. Returns how to stop.
   * `missed` is told when the connection to a server was lost for a while, and with it what was said then.
   */
  listen(channel: string, hear: (payload: string) => void, missed?: () => void): Promise<() => Promise<void>>;
  /** For the REST, account and storage host. */
  connection: PgliteConnection | PostgresConnection;
  close(): Promise<void>;
}

const root = join(import.meta.dirname, '..');
const migrationsFolder = join(root, 'supabase/migrations');

/** `2024-05-01 10:00:00.1+00` as the hosted service writes it: the app compares times as text. */
const isoTime = (text: string) => text.replace(' ', 'T').replace(/([+-]\d\d)$/, '$1:00');

const parsers = {
  17: (text: string) => text,
  1114: isoTime,
  1184: isoTime,
  1700: Number,
};

/**
 * PGlite is one session: whatever runs while a transaction is open runs inside it, with its role.
 * So everything takes turns, and only what belongs to the running turn passes.
 */
function takeTurns() {
  const turns = new AsyncLocalStorage<{ running: boolean } | undefined>();
  let last: Promise<unknown> = Promise.resolve();

  /** Waits for the turn; call the result to end it. */
  async function begin(): Promise<() => void> {
    const before = last;
    let end = () => {};
    last = new Promise<void>((resolve) => {
      end = resolve;
    });
    await before;
    return end;
  }

  return {
    begin: async () => (turns.getStore()?.running ? () => {} : begin()),
    async run<T>(work: () => Promise<T>): Promise<T> {
      if (turns.getStore()?.running) return work();
      const end = await begin();
      const turn = { running: true };
      try {
        return await turns.run(turn, work);
      } finally {
        turn.running = false;
        end();
      }
    },
    outside: (work: () => void) => turns.run(undefined, work),
  };
}

type Turns = ReturnType<typeof takeTurns>;

function pgliteDriver(pglite: PGlite, turns: Turns): Driver {
  const ends = new WeakMap<DatabaseConnection, () => void>();
  const run = (text: string) => (connection: DatabaseConnection) =>
    connection.executeQuery(CompiledQuery.raw(text)).then(() => {});
  return {
    init: async () => {},
    destroy: async () => {},
    async acquireConnection() {
      const end = await turns.begin();
      const connection: DatabaseConnection = {
        async executeQuery<Row>({ sql, parameters }: CompiledQuery) {
          const { rows, affectedRows } = await pglite.query<Row>(sql, [...parameters]);
          return { rows, numAffectedRows: BigInt(affectedRows ?? 0) };
        },
        // biome-ignore lint/correctness/useYield: the interface asks for a generator
        async *streamQuery() {
          throw new Error('The embedded database does not stream rows.');
        },
      };
      ends.set(connection, end);
      return connection;
    },
    async releaseConnection(connection) {
      ends.get(connection)?.();
    },
    beginTransaction: run('begin'),
    commitTransaction: run('commit'),
    rollbackTransaction: run('rollback'),
  };
}

/** Statement that takes on a person's role and claims until the transaction ends. */
export function becomeUser(claims: Claims | null): { text: string; values: string[] } {
  const role = claims?.role ?? 'anon';
  return {
    text: `select set_config('role', $1, true), set_config('request.jwt.claim.role', $1, true),
      set_config('request.jwt.claim.sub', $2, true), set_config('request.jwt.claims', $3, true)`,
    values: [role, claims?.sub ?? '', JSON.stringify({ role, ...claims })],
  };
}

/**
 * PGlite passes on as it is a number or an object that stands where a list belongs, and fails halfway through writing
 * its message. The remains spoil the messages that follow, and the one session never leaves its transaction.
 */
function refuseMisfits({ serializers }: PGlite): void {
  for (const [type, serialize] of Object.entries(serializers)) {
    serializers[type] = (value) => {
      const text = serialize(value);
      if (typeof text === 'string') return text;
      throw Object.assign(new Error('A value is not of the type that is asked for.'), { code: '22P02' });
    };
  }
}

/** PGlite reads the number of a statement's values as a signed 16-bit number, and doesn't survive one more. */
const MOST_VALUES = 32_767;

function refuseTooManyValues(pglite: PGlite): void {
  const query = pglite.query.bind(pglite);
  pglite.query = async (text, values, options) => {
    if (values && values.length > MOST_VALUES) {
      throw Object.assign(new Error('This request asks for too much at once.'), { code: 'PT400' });
    }
    return query(text, values, options);
  };
}

interface Snapshot {
  /** A dump of a data folder to start from, instead of running all migrations. */
  from?: Blob;
}

/** Opens PGlite in `folder`, or in memory when there is none. Nothing is created or migrated yet. */
async function openPglite(folder: string | undefined, { from }: Snapshot = {}): Promise<Database> {
  if (folder) mkdirSync(folder, { recursive: true });
  const connection = new PgliteConnection({
    url: folder,
    pgliteOptions: { extensions: { pg_trgm }, parsers, loadDataDir: from },
  });
  const pglite = connection.driver;
  const turns = takeTurns();
  connection.kysely = new Kysely({
    dialect: {
      createAdapter: () => new PostgresAdapter(),
      createDriver: () => pgliteDriver(pglite, turns),
      createIntrospector: (db) => new PostgresIntrospector(db),
      createQueryCompiler: () => new PostgresQueryCompiler(),
    },
  });
  const runInTransaction = connection.runInTransaction.bind(connection);
  connection.runInTransaction = (run) => turns.run(() => runInTransaction(run));

  await pglite.waitReady;
  refuseMisfits(pglite);
  refuseTooManyValues(pglite);
  const query: Queries['query'] = async <Row>(text: string, values?: unknown[]) =>
    (await pglite.query<Row>(text, values)).rows;
  const transaction: Database['transaction'] = (run) =>
    turns.run(async () => {
      await pglite.exec('begin');
      try {
        const result = await run({ query });
        await pglite.exec('commit');
        return result;
      } catch (error) {
        await pglite.exec('rollback');
        throw error;
      }
    });
  return {
    connection,
    query: (text, values) => turns.run(() => query(text, values)),
    exec: (script) => turns.run(() => pglite.exec(script).then(() => {})),
    transaction,
    asUser: (claims, run) =>
      transaction(async (queries) => {
        const { text, values } = becomeUser(claims);
        await queries.query(text, values);
        return run(queries);
      }),
    // The news arrives in the middle of somebody's turn; hearing it must not join that turn.
    listen: (channel, hear) =>
      turns.run(() =>
        pglite.listen(channel, (payload) => turns.outside(() => void setImmediate(hear, payload))),
      ) as Promise<() => Promise<void>>,
    close: () => turns.run(() => connection.close()),
  };
}

const type = (id: number, serialize: (value: unknown) => string, parse: (text: string) => unknown) => ({
  to: id,
  from: [id],
  serialize,
  parse,
});

/** Text counts as JSON already, as the embedded database has it. */
const toJson = (value: unknown) => (typeof value === 'string' ? value : JSON.stringify(value));

/** No statement of the app takes this long; one that does must not hold a connection for ever. */
export const STATEMENT_MS = 30_000;

/** How long requests that are under way get to finish when the server stops. */
const CLOSING_SECONDS = 3;

/** The Postgres server can't be reached, or another process serves this database already. */
export class DatabaseUnavailable extends Error {}

const CLAIM_EVERY_MS = 2000;

/**
 * Live events, presence and files belong to one process: a second would silently take them from the first.
 * Returns how to give the database up.
 */
async function claimDatabase(url: string): Promise<() => Promise<void>> {
  const holder = postgres(url, { max: 1, max_lifetime: null });
  const claim = async () =>
    (await holder`select pg_try_advisory_lock(hashtext('vantiro')) as taken`)[0]?.taken;
  const refusal = await claim().then(
    (taken) => !taken && 'Another server already uses this database. Only one process can serve it.',
    ({ message, code }) => `Can't open the database at DATABASE_URL: ${message || code}`,
  );
  if (refusal) {
    await holder.end();
    throw new DatabaseUnavailable(refusal);
  }
  // A lock ends with its connection, as when Postgres restarts. While that is away, the next try will do.
  const renewal = setInterval(() => claim().catch(() => {}), CLAIM_EVERY_MS);
  return () => {
    clearInterval(renewal);
    return holder.end({ timeout: CLOSING_SECONDS });
  };
}

/** Opens a Postgres server at `url`. */
async function openPostgres(url: string): Promise<Database> {
  const release = await claimDatabase(url);
  const connection = new PostgresConnection({
    url,
    postgresOptions: {
      onnotice: () => {},
      connection: { statement_timeout: STATEMENT_MS },
      transform: { undefined: null },
      types: {
        timestamp: type(1114, String, isoTime),
        timestamptz: type(1184, String, isoTime),
        numeric: type(1700, String, Number),
        json: type(114, toJson, JSON.parse),
        jsonb: type(3802, toJson, JSON.parse),
      },
    },
  });
  const server = connection.driver;
  const close = async () => {
    // Without a limit the driver waits for ever for a connection that a request held at this moment.
    await server.end({ timeout: CLOSING_SECONDS });
    await release();
  };
  const queriesOf = (sql: { unsafe: typeof server.unsafe }): Queries => ({
    query: async <Row>(text: string, values?: unknown[]) =>
      [...(await sql.unsafe(text, values as never[]))] as unknown as Row[],
  });
  const transaction = async <T>(run: (queries: Queries) => Promise<T>): Promise<T> =>
    (await server.begin((sql) => run(queriesOf(sql as unknown as typeof server)))) as T;
  return {
    connection,
    ...queriesOf(server),
    // A script may open a transaction, so it needs a connection to itself.
    async exec(script) {
      const own = await server.reserve();
      try {
        await own.unsafe(script).simple();
      } finally {
        own.release();
      }
    },
    transaction,
    asUser: (claims, run) =>
      transaction(async (queries) => {
        const { text, values } = becomeUser(claims);
        await queries.query(text, values);
        return run(queries);
      }),
    async listen(channel, hear, missed) {
      let again = false;
      const { unlisten } = await server.listen(channel, hear, () => {
        if (again) missed?.();
        again = true;
      });
      return unlisten;
    },
    close,
  };
}

interface Migration {
  file: string;
  version: string;
  script: string;
  hash: string;
}

const hashOf = (text: string) => createHash('sha256').update(text).digest('hex').slice(0, 16);

/** Everything that makes the database, in order: first what a hosted project has from the start. */
function migrations(folder = migrationsFolder): Migration[] {
  const system = `${getStorageSchemaSql()};\n${readFileSync(join(import.meta.dirname, 'system.sql'), 'utf8')}`;
  const files = existsSync(folder) ? readdirSync(folder).filter((file) => file.endsWith('.sql')) : [];
  return [
    { file: 'server/system.sql', version: '0', script: system, hash: hashOf(system) },
    ...files.sort().map((file) => {
      const script = readFileSync(join(folder, file), 'utf8');
      return {
        file: `supabase/migrations/${file}`,
        version: file.split('_')[0]!,
        script,
        hash: hashOf(script),
      };
    }),
  ];
}

/** Changes with every edit of a migration. */
export const schemaHash = (): string =>
  hashOf(
    migrations()
      .map(({ file, hash }) => file + hash)
      .join(),
  );

/** The database was made from migrations that have been edited since, so it lacks what they say now. */
export class EditedMigrations extends Error {}

interface DatabaseError {
  message: string;
  position?: string | number;
  detail?: string;
  hint?: string;
  where?: string;
}

/** A migration may take as long as it needs. */
const BEGIN = 'begin; set local statement_timeout = 0;';

/** Runs a script as a whole or not at all. A failure says where in the file, with the lines around it. */
async function applyScript(database: Database, file: string, script: string, record = ''): Promise<void> {
  try {
    await database.exec(`${BEGIN}${script}\n;${record}; commit`);
  } catch (caught) {
    const error = caught as DatabaseError;
    await database.exec('rollback');
    const position = Number(error.position) - BEGIN.length || (await failingStatement(database, script));
    const at = script.slice(0, position - 1).split('\n').length;
    const first = Math.max(0, at - 3);
    const around = script.split('\n').slice(first, at + 2);
    throw new Error(
      [
        `${file}:${at}: ${error.message}`,
        ...around.map((text, i) => `${first + i + 1 === at ? '>' : ' '} ${text}`),
        ...[error.detail, error.hint, error.where].filter(Boolean),
      ].join('\n'),
    );
  }
}

/** Many errors come without a position: finds the statement by running them one by one. */
async function failingStatement(database: Database, script: string): Promise<number> {
  let position = 0;
  await database.exec('begin');
  try {
    for (const statement of splitSqlStatements(script)) {
      position = script.indexOf(statement.trim().slice(0, 200), position) + 1 || position;
      await database.exec(statement);
    }
  } catch {
    // This is the one.
  }
  await database.exec('rollback');
  return position || 1;
}

const rolesScript = `do $$ begin
  if not exists (select from pg_roles where rolname = 'anon') then create role anon nologin; end if;
  if not exists (select from pg_roles where rolname = 'authenticated') then create role authenticated nologin; end if;
  if not exists (select from pg_roles where rolname = 'service_role') then create role service_role nologin bypassrls; end if;
end $$`;

/** Creates what a hosted project has from the start, then applies the migrations that are still missing. */
async function prepare(database: Database, folder?: string): Promise<void> {
  const { connection } = database;
  // Otherwise the first request would grant every table to everybody.
  (connection as unknown as { rlsState: string }).rlsState = 'active';
  const [state] = await database.query<{ fresh: boolean }>(
    `select to_regclass('supabase_migrations.schema_migrations') is null as fresh`,
  );
  if (state?.fresh) await database.exec(rolesScript);
  const done = state?.fresh
    ? []
    : await database.query<{ version: string; hash: string }>(
        'select version, statements[1] as hash from supabase_migrations.schema_migrations',
      );
  const wanted = migrations(folder);
  const edited = done.find((row) => wanted.find(({ version }) => version === row.version)?.hash !== row.hash);
  if (edited) throw new EditedMigrations(`Migration ${edited.version} has been edited since it was applied.`);
  for (const { file, version, script, hash } of wanted) {
    if (done.some((row) => row.version === version)) continue;
    // Later ones add rules to every table that they find, and would have missed this one's.
    if (done.some((row) => row.version > version)) {
      throw new EditedMigrations(`Migration ${version} has been put before others that are applied.`);
    }
    const record = `insert into supabase_migrations.schema_migrations (version, name, statements)
      values ('${version}', '${file}', array['${hash}'])`;
    await applyScript(database, file, script, record);
  }
  await connection.clearSchemaCache();
}

export interface DatabaseOptions extends Snapshot, Watch {
  /** Folder of the embedded database. Without it everything stays in memory. */
  folder?: string;
  /** Address of a Postgres server to use instead of the embedded database. */
  url?: string;
  /** Folder of migrations, when not the project's own. */
  migrations?: string;
}

/** Opens the database and brings it up to date. */
export async function openDatabase({
  folder,
  url,
  from,
  migrations,
  ...watching
}: DatabaseOptions = {}): Promise<Database> {
  const database = url ? await openPostgres(url) : await openPglite(folder, { from });
  try {
    await prepare(database, migrations);
  } catch (error) {
    await database.close().catch(() => {});
    throw error;
  }
  if (database.connection instanceof PgliteConnection) watch(database.connection.driver, watching);
  return database;
}
