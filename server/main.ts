import { existsSync, readFileSync } from 'node:fs';
import { createServer } from 'node:net';
import { join, resolve } from 'node:path';
import { parseArgs } from 'node:util';
import { isEverywhere, networkAddresses } from './address.ts';
import { startBackend } from './backend.ts';
import { buildWeb, webFolder } from './build.ts';
import { openData, StartError } from './data.ts';
import { DatabaseUnavailable, EditedMigrations, STATEMENT_MS } from './database.ts';
import { startBundler } from './dev.ts';
import { createOutbox } from './outbox.ts';
import { serveWeb } from './web.ts';

const HELP = `npm start -- [options]
  --port N        port to listen on (4000)
  --data FOLDER   where everything is kept (data)
  --host ADDRESS  who may reach it: 127.0.0.1 is this machine only, 0.0.0.0 the whole network
  --no-build      serve the web app as it was built last
  --reload        rebuild with each change and reload the page (npm run dev)

DATABASE_URL puts the database on a Postgres server, SMTP_URL sends the mails. A file .env is read.`;

const root = join(import.meta.dirname, '..');
const log = (line: string) => console.log(line);

function readOptions() {
  try {
    const { values } = parseArgs({
      options: {
        port: { type: 'string', default: '4000' },
        data: { type: 'string', default: 'data' },
        host: { type: 'string', default: '127.0.0.1' },
        'no-build': { type: 'boolean', default: false },
        reload: { type: 'boolean', default: false },
        help: { type: 'boolean', default: false },
      },
    });
    const port = Number(values.port);
    if (!Number.isInteger(port) || port < 0 || port > 65_535) {
      throw new Error(`"${values.port}" is no port.`);
    }
    return { ...values, port };
  } catch (error) {
    throw new StartError(`${(error as Error).message}\n\n${HELP}`);
  }
}

/** Browsers open no page at these, which other services once used. */
const BLOCKED_PORTS = [
  1719, 1720, 1723, 2049, 3659, 4045, 4190, 5060, 5061, 6000, 6566, 6665, 6666, 6667, 6668, 6669, 6679, 6697,
  10080,
];

/** Before anything is opened, so that a second start disturbs nothing. */
async function checkPort(port: number, host: string) {
  if (BLOCKED_PORTS.includes(port)) throw new StartError(`Browsers refuse port ${port}. Choose another.`);
  const probe = createServer();
  await new Promise<void>((free, taken) => {
    probe.once('error', taken);
    probe.listen(port, host, free);
  }).catch(({ code, message }) => {
    if (code === 'EADDRINUSE') {
      throw new StartError(`Port ${port} is taken. Choose another: npm start -- --port ${port + 1}`);
    }
    throw new StartError(`Can't listen on ${host}:${port}: ${message}`);
  });
  await new Promise((closed) => probe.close(closed));
}

/** Becomes a new server under the same process id, which finds all that was answered. Where it can't, it ends. */
function startAgain(reason: string, release: () => void): never {
  console.error(`The database has stopped (${reason}). Starting again.`);
  release();
  if (process.platform !== 'win32') {
    process.execve?.(
      process.execPath,
      [process.execPath, ...process.execArgv, ...process.argv.slice(1)],
      process.env,
    );
  }
  process.exit(1);
}

/** npm hands a signal to the shell in which it runs us, and some shells end without passing it on. */
function whenNpmEnds(stop: () => void) {
  if (!['start', 'dev'].includes(process.env.npm_lifecycle_event ?? '')) return;
  const shell = process.ppid;
  const watch = setInterval(() => {
    if (process.ppid === shell) return;
    clearInterval(watch);
    stop();
  }, 250);
}

async function main() {
  const options = readOptions();
  if (options.help) return log(HELP);
  const { port, host } = options;
  const settings = join(root, '.env');
  if (existsSync(settings)) process.loadEnvFile(settings);
  await checkPort(port, host);
  const { version } = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'));
  const data = openData(resolve(options.data), version);

  const open: (() => unknown)[] = [data.release];
  const closeAll = async () => {
    for (const close of open.splice(0).reverse()) {
      await Promise.resolve(close()).catch((error) => console.error(error));
    }
  };
  let stopping = false;
  const stop = async () => {
    if (stopping) return;
    stopping = true;
    process.once('SIGINT', () => process.exit(130));
    await closeAll();
    process.exit(0);
  };
  process.once('SIGINT', stop);
  process.once('SIGTERM', stop);
  whenNpmEnds(stop);

  try {
    const bundler = options.reload ? await startBundler() : null;
    if (bundler) open.push(bundler.stop);
    // In a process of its own, while the database is made here.
    const build =
      bundler || options['no-build'] ? null : buildWeb(log, (child) => open.push(() => child.kill()));
    build?.catch(() => {});
    const url = process.env.DATABASE_URL || undefined;
    if (!url && !existsSync(data.database)) log('Making the database …');
    const start = () =>
      startBackend({
        port,
        host,
        folder: data.database,
        filesFolder: data.files,
        url,
        stuckAfterMs: STATEMENT_MS,
        onBroken: (reason) =>
          startAgain(reason, () => {
            bundler?.stop();
            data.release();
          }),
        keys: data.keys,
        outbox: createOutbox(data.outbox),
        web: bundler?.fetch ?? serveWeb(webFolder),
      });
    const backend = await start().catch((error) => {
      if (error instanceof DatabaseUnavailable) throw new StartError(error.message);
      if (!(error instanceof EditedMigrations)) throw error;
      if (url)
        throw new StartError('The database at DATABASE_URL was made by an older version. Use an empty one.');
      log(`An older version made this data. It is kept in ${data.keepBackup()}; a new database begins.`);
      return start();
    });
    open.push(backend.stop);
    bundler?.attach(backend.httpServer);
    data.finish();
    await build;
    if (stopping) return;
    const others = isEverywhere(host) ? networkAddresses().map((address) => `http://${address}:${port}`) : [];
    log(`Vantiro runs at ${[backend.url, ...others].join(' and ')}`);
  } catch (error) {
    await closeAll();
    throw error;
  }
}

main().catch((error) => {
  console.error(error instanceof StartError ? error.message : error);
  process.exit(1);
});
