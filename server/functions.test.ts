import { spawnSync } from 'node:child_process';
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { startBackend } from '../tests/support/backend.ts';

const { anna, ben, sql, url, stop } = await startBackend();
afterAll(stop);

test('a function knows who calls, and does what only the backend may', async () => {
  const path = `${anna.id}/picture.png`;
  const files = anna.client.storage.from('chat-media');
  await files.upload(path, new Blob(['x'], { type: 'image/png' }));
  const { data, error } = await anna.client.functions.invoke('delete-account', { method: 'POST' });
  expect([data, error]).toEqual([{ deleted: true }, null]);
  expect(await sql('select id from auth.users where id = $1', [anna.id])).toEqual([]);
  expect((await fetch(files.getPublicUrl(path).data.publicUrl)).ok).toBe(false);
  expect(await sql('select id from auth.users where id = $1', [ben.id])).toHaveLength(1);
});

test('nobody’s call and an unknown function are refused in plain words', async () => {
  const call = (name: string) => fetch(`${url}/functions/v1/${name}`, { method: 'POST' });
  expect((await call('delete-account')).status).toBe(401);
  for (const name of ['no-such-one', '_shared', '..%2fmain']) {
    const reply = await call(name);
    expect([reply.status, await reply.json()]).toMatchObject([404, { code: 'NOT_FOUND' }]);
  }
});

// Test runners are kinder to imports than the runtime is.
test('every function starts outside of tests too', () => {
  const folder = join(import.meta.dirname, '../supabase/functions');
  const files = readdirSync(folder)
    .map((name) => join(folder, name, 'index.ts'))
    .filter((file) => existsSync(file));
  expect(files.length).toBeGreaterThan(3);
  const script = `for (const file of ${JSON.stringify(files)}) await import(file)`;
  const { stderr } = spawnSync(process.execPath, ['--input-type=module', '-e', script], { encoding: 'utf8' });
  expect(stderr).toBe('');
});

test('every function is deployed with its imports', () => {
  const folder = join(import.meta.dirname, '../supabase');
  const sections = readFileSync(join(folder, 'config.toml'), 'utf8').split(/^\[/m);
  const isReady = (name: string) =>
    sections.some(
      (text) =>
        text.startsWith(`functions.${name}]`) && text.includes('import_map = "./functions/deno.json"'),
    );
  const names = readdirSync(join(folder, 'functions')).filter((name) => /^[a-z-]+$/.test(name));
  expect(names.filter((name) => !isReady(name))).toEqual([]);
});
