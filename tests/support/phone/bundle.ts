/*
 * Runs Expo's export for Android in a child process and returns the script that it writes. The
 * backend's address goes in through the environment, so a build belongs to one backend.
 */
import { spawn } from 'node:child_process';
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

const root = join(import.meta.dirname, '../../..');

/** The phone app's script as text, with React's own warnings in it. */
export async function buildPhoneApp(backendUrl: string): Promise<string> {
  const folder = mkdtempSync(join(tmpdir(), 'phone-'));
  const options = ['--dev', '--no-bytecode', '--no-minify', '--output-dir', folder];
  const child = spawn(
    process.execPath,
    [join(root, 'node_modules/expo/bin/cli'), 'export', '-p', 'android', ...options],
    {
      cwd: root,
      env: {
        ...process.env,
        CI: '1',
        EXPO_OFFLINE: '1',
        EXPO_NO_TYPESCRIPT_SETUP: '1',
        EXPO_PUBLIC_SUPABASE_URL: backendUrl,
        ROUTES_AS_ON_A_PHONE: '1',
      },
      stdio: ['ignore', 'pipe', 'pipe'],
    },
  );
  let output = '';
  for (const stream of [child.stdout, child.stderr]) stream.on('data', (part) => (output += part));
  try {
    // `close` brings the exit code once both streams have ended, so a non-zero code throws with
    // the complete output.
    if (await new Promise((resolve) => child.on('close', resolve))) throw new Error(output);
    const scripts = join(folder, '_expo/static/js/android');
    return readFileSync(join(scripts, readdirSync(scripts)[0]!), 'utf8');
  } finally {
    // The script is already in memory by now, and a build that throws leaves no folder behind
    // either.
    rmSync(folder, { recursive: true, force: true });
  }
}
