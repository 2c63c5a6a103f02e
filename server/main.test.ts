import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createClient } from '@supabase/supabase-js';
import { afterAll, expect, test } from 'vitest';
import { freePort, makeDatabaseFolder } from '../tests/support/backend.ts';
import { publishableKey } from './access.ts';
import { EditedMigrations, openDatabase } from './database.ts';

const place = mkdtempSync(join(tmpdir(), 'vantiro-start-'));
const running = new Set<ChildProcess>();
afterAll(() => {
  for (const child of running) child.kill('SIGKILL');
  rmSync(place, { recursive: true, force: true });
});

/** Runs the command; resolves when it serves, or when it gave up. */
async function start(folder: string, port: number) {
  const child = spawn(
    process.execPath,
    [join(import.meta.dirname, 'main.ts'), '--no-build', '--data', folder, '--port', String(port)],
    { env: { ...process.env, DATABASE_URL: '' } },
  );
  running.add(child);
  let said = '';
  const serving = new Promise<void>((resolve) => {
    for (const stream of [child.stdout, child.stderr]) {
      stream.on('data', (part) => {
        said += part;
        if (said.includes('runs at')) resolve();
      });
    }
  });
  const exited = once(child, 'close').then(([code]) => {
    running.delete(child);
    return code as number;
  });
  await Promise.race([serving, exited]);
  return { child, exited, said: said.trim() };
}

/** A data folder as an earlier run of that version left it. */
async function prepare(folder: string, version: string, change?: string) {
  mkdirSync(folder);
  await makeDatabaseFolder(join(folder, 'database'), change);
  writeFileSync(join(folder, 'version.json'), JSON.stringify({ version }));
}

test('what was answered survives a crash, and a clean stop frees the folder', {
  timeout: 180_000,
}, async () => {
  const folder = join(place, 'data');
  await prepare(folder, '1.0.0');
  const port = await freePort();
  const url = `http://127.0.0.1:${port}`;
  const first = await start(folder, port);
  expect(first.said).toMatch(new RegExp(`^Vantiro runs at ${url}$`, 'm'));

  expect((await start(folder, await freePort())).said).toMatch(
    /^Another server already uses .*data \(process \d+\)\.$/,
  );
  expect((await start(join(place, 'other'), port)).said).toBe(
    `Port ${port} is taken. Choose another: npm start -- --port ${port + 1}`,
  );

  const { auth } = createClient(url, publishableKey, { auth: { persistSession: false } });
  const answered: string[] = [];
  for (let i = 0; ; i++) {
    // In the middle of a later request.
    if (i === 5) setTimeout(() => first.child.kill('SIGKILL'), 130);
    const email = `person${i}@example.com`;
    const { data } = await auth.signUp({ email, password: 'secret-password' });
    if (!data.user) break;
    answered.push(email);
  }
  expect(answered.length).toBeGreaterThanOrEqual(5);

  const second = await start(folder, port);
  for (const email of answered) {
    const { error } = await auth.signInWithPassword({ email, password: 'secret-password' });
    expect([email, error]).toEqual([email, null]);
  }
  second.child.kill('SIGINT');
  expect(await second.exited).toBe(0);
  expect(readdirSync(folder)).not.toContain('in-use');
});

test('an older folder is kept and begun anew; a newer or impossible one is refused', {
  timeout: 180_000,
}, async () => {
  const old = join(place, 'old');
  await prepare(old, '0.9.0', `update supabase_migrations.schema_migrations set statements = '{edited}'`);
  const started = await start(old, await freePort());
  expect(started.said).toMatch(
    /^An older version made this data\. It is kept in .*backups.*; a new database begins\.$/m,
  );
  expect(started.said).toMatch(/runs at/);
  started.child.kill('SIGTERM');
  expect(await started.exited).toBe(0);

  writeFileSync(join(old, 'version.json'), '{"version":"99.0.0"}');
  const refused = await start(old, await freePort());
  expect(refused.said).toMatch(/belongs to a newer version of the app \(99\.0\.0\)/);
  expect(await refused.exited).toBe(1);
  const impossible = await start('/dev/null/data', await freePort());
  expect(impossible.said).toBe(
    "Can't write to /dev/null/data. Choose another folder: npm start -- --data FOLDER",
  );
});

test('a migration put before applied ones counts as an edit', async () => {
  const folder = join(place, 'gap');
  await makeDatabaseFolder(
    folder,
    `drop table public.notebook_pages cascade;
    delete from supabase_migrations.schema_migrations where version = '0220'`,
  );
  await expect(openDatabase({ folder }).then(({ close }) => close())).rejects.toThrow(EditedMigrations);
});

test.skipIf(process.platform === 'win32')(
  'a database that crashes is started again',
  { timeout: 180_000 },
  async () => {
    const folder = join(place, 'crashing');
    await prepare(
      folder,
      '1.0.0',
      `create function public.crash() returns jsonb language sql as $$ select repeat('[', 1000000)::jsonb $$;
    grant execute on function public.crash() to anon`,
    );
    const port = await freePort();
    await start(folder, port);
    const { auth } = createClient(`http://127.0.0.1:${port}`, publishableKey, {
      auth: { persistSession: false },
    });
    const account = { email: 'survivor@example.com', password: 'secret-password' };
    await auth.signUp(account);
    const crash = { method: 'POST', headers: { apikey: publishableKey } };
    const reply = await fetch(`http://127.0.0.1:${port}/rest/v1/rpc/crash`, crash).catch(() => null);
    expect(reply?.ok).toBeFalsy();
    await expect
      .poll(async () => (await auth.signInWithPassword(account)).error, { timeout: 90_000, interval: 1000 })
      .toBeNull();
  },
);
