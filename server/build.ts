/*
 * Exports the web app with Expo into `dist`, but only when its sources or public settings have
 * changed since the last export. A hash over both is compared with the one stored beside the
 * finished app. One process builds at a time, under a lock; others wait and then check again. The
 * export is made in a workshop folder and moved into place once complete, so a failed one leaves
 * the app from before.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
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
import { join } from 'node:path';
import { parseEnv } from 'node:util';
import { gzipSync } from 'node:zlib';
import { StartError } from './data.ts';
import { writeEmojiPictures } from './emoji.ts';
import { lock } from './lock.ts';

const root = join(import.meta.dirname, '..');
/**
 * A file that goes into the app but isn't covered here can change without causing a build.
 */
const sources = [
  'app.config.ts',
  'app.json',
  'babel.config.cjs',
  'entry.js',
  'metro.config.cjs',
  'package-lock.json',
  'assets',
  'components',
  'lib',
  'platform',
  'public',
  'queries',
  'routes',
  'services',
];

export const webFolder = join(root, 'dist');
const stamp = join(webFolder, '.sources');
const workshop = join(root, 'node_modules/.cache/vantiro');

/** The settings that become part of the app. The bundler reads `.env` by itself, whoever starts it. */
function publicSettings(): string {
  const file = join(root, '.env');
  // The environment wins over `.env`; without that file the spread of `false` adds nothing.
  const settings = { ...(existsSync(file) && parseEnv(readFileSync(file, 'utf8'))), ...process.env };
  return Object.entries(settings)
    .filter(([name]) => name.startsWith('EXPO_PUBLIC_'))
    .sort()
    .join('\n');
}

/** Changes with every source file and setting that goes into the web app. */
function sourceHash(): string {
  const hash = createHash('sha256');
  const add = (path: string) => {
    const found = statSync(join(root, path), { throwIfNoEntry: false });
    if (found?.isDirectory()) {
      // Sorted, because the order of a folder's entries isn't guaranteed and would change the
      // hash.
      for (const name of readdirSync(join(root, path)).sort()) add(join(path, name));
    } else if (found && !/\.test\.tsx?$/.test(path)) hash.update(path).update(readFileSync(join(root, path)));
  };
  for (const source of sources) add(source);
  return hash.update(publicSettings()).digest('hex');
}

const PROGRESS_MS = 5000;

const isBuilt = (hash: string) => existsSync(stamp) && readFileSync(stamp, 'utf8') === hash;

/** Builds the web app when that is missing or out of date. Says whether it is up to date now. */
export async function buildWeb(
  log: (line: string) => void,
  onChild?: (child: ChildProcess) => void,
): Promise<boolean> {
  if (isBuilt(sourceHash())) return true;
  mkdirSync(workshop, { recursive: true });
  const mark = join(workshop, 'building');
  let release = lock(mark);
  if (typeof release === 'number') log('Waiting for the web app, which is being built …');
  while (typeof release === 'number') {
    await new Promise((later) => setTimeout(later, 500));
    release = lock(mark);
  }
  try {
    // Hashed again: during the wait the sources may have changed, or the other process may have
    // built just this.
    const hash = sourceHash();
    // The `await` keeps the lock until the build has ended; without it `finally` would release at
    // once.
    return isBuilt(hash) || (await build(hash, log, onChild));
  } finally {
    release();
  }
}

/** A quarter of the size to send. The server picks these for every browser that reads them. */
function zipScripts(folder: string) {
  // The names are listed before the first `.gz` is written, so none is zipped twice.
  for (const name of readdirSync(folder)) {
    writeFileSync(join(folder, `${name}.gz`), gzipSync(readFileSync(join(folder, name)), { level: 9 }));
  }
}

async function build(hash: string, log: (line: string) => void, onChild?: (child: ChildProcess) => void) {
  log('Building the web app …');
  const started = Date.now();
  const progress = setInterval(
    () => log(`  still building, ${Math.round((Date.now() - started) / 1000)} s`),
    PROGRESS_MS,
  );
  const unfinished = join(workshop, 'web');
  rmSync(unfinished, { recursive: true, force: true });
  const child = spawn(
    process.execPath,
    [join(root, 'node_modules/expo/bin/cli'), 'export', '-p', 'web', '--output-dir', unfinished],
    {
      cwd: root,
      env: { ...process.env, CI: '1', EXPO_OFFLINE: '1', EXPO_NO_TYPESCRIPT_SETUP: '1' },
      stdio: ['ignore', 'pipe', 'pipe'],
    },
  );
  onChild?.(child);
  let output = '';
  // Both streams must be read, or a full pipe would stall the child.
  for (const stream of [child.stdout, child.stderr]) stream.on('data', (part) => (output += part));
  // `close` comes after both streams have ended, so `output` is complete; a child killed by a
  // signal gives null here.
  const code = await new Promise((resolve) => child.on('close', resolve));
  clearInterval(progress);
  if (code === 0) {
    writeEmojiPictures(join(unfinished, 'emoji'));
    zipScripts(join(unfinished, '_expo/static/js/web'));
    // The hash is from before the export, so a source edited meanwhile makes the next check fail
    // and the app is built again.
    writeFileSync(join(unfinished, '.sources'), hash);
    // A folder can't be renamed onto one that has files in it, so the old one goes first.
    rmSync(webFolder, { recursive: true, force: true });
    renameSync(unfinished, webFolder);
    log(`The web app is built, after ${Math.round((Date.now() - started) / 1000)} s.`);
    return true;
  }
  rmSync(unfinished, { recursive: true, force: true });
  // Somebody stopped it.
  if (child.signalCode) return false;
  const reason = output.trim().split('\n').slice(-30).join('\n');
  if (!existsSync(join(webFolder, 'index.html'))) {
    throw new StartError(`${reason}\n\nThe web app could not be built.`);
  }
  log(`${reason}\n\nThe web app could not be built; the one from before stays.`);
  return false;
}
