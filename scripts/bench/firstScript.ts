/*
 * Weighs the scripts that the built page names against those of a hello-world app, and reports the
 * ratio of their bytes. The web app is brought up to date first, then its index.html is searched
 * for script tags. The reference app is made in a temporary folder, exported and deleted again.
 * Sizes are those of the files on disk, before any compression on the way to a browser.
 */
import { spawnSync } from 'node:child_process';
import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { buildWeb, webFolder } from '../../server/build.ts';
import { report } from './measure.ts';

/** The script that the page names, before any screen's own, against that of an empty app. */
export async function firstScript() {
  await buildWeb(console.log);
  const page = readFileSync(join(webFolder, 'index.html'), 'utf8');
  // `join` keeps a path that begins with a slash inside the folder: "/a.js" becomes webFolder +
  // "/a.js".
  const files = [...page.matchAll(/<script[^>]* src="([^"]+)"/g)].map(([, path]) => join(webFolder, path!));
  if (!files.length) throw new Error('The page names no script.');
  const script = files.reduce((sum, file) => sum + statSync(file).size, 0);
  const empty = emptyAppSize();
  const size = (bytes: number) => `${Math.round(bytes / 1024)} KB`;
  const detail = `${size(script)} against ${size(empty)}`;
  report('the first script against an empty app', { ratio: script / empty, detail }, 7);
}

/** Builds an app that only says hello, with the same Expo, and measures its script. */
function emptyAppSize(): number {
  const modules = join(import.meta.dirname, '../../node_modules');
  const folder = join(tmpdir(), `empty-app-${process.pid}`);
  mkdirSync(folder);
  try {
    // Both apps are built from the same installed packages, and nothing has to be installed here.
    symlinkSync(modules, join(folder, 'node_modules'));
    writeFileSync(join(folder, 'package.json'), '{"name":"empty","version":"1.0.0","main":"index.js"}');
    writeFileSync(join(folder, 'app.json'), '{"expo":{"name":"empty","slug":"empty","platforms":["web"]}}');
    writeFileSync(
      join(folder, 'index.js'),
      `import { registerRootComponent } from 'expo';
       import { Text } from 'react-native';
       registerRootComponent(() => <Text>Hello</Text>);`,
    );
    const { status, stderr } = spawnSync(
      process.execPath,
      [join(modules, 'expo/bin/cli'), 'export', '-p', 'web'],
      { cwd: folder, env: { ...process.env, CI: '1', EXPO_OFFLINE: '1' }, encoding: 'utf8' },
    );
    const output = join(folder, 'dist/_expo/static/js/web');
    if (status !== 0 || !existsSync(output)) throw new Error(`The empty app could not be built.\n${stderr}`);
    return readdirSync(output).reduce((sum, file) => sum + statSync(join(output, file)).size, 0);
  } finally {
    // Removing the folder removes the link to node_modules, not the packages behind it.
    rmSync(folder, { recursive: true, force: true });
  }
}
