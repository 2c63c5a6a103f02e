import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import { startBackend } from '../support/backend.ts';

// The picture's server stands on this machine, where the function itself would never look.
vi.mock('../../supabase/functions/_shared/publicFetch.ts', async (original) => {
  const real = await original<typeof import('../../supabase/functions/_shared/publicFetch.ts')>();
  return {
    ...real,
    publicFetch: (url: string, options: Parameters<typeof real.publicFetch>[1]) =>
      real.publicFetch(url, { ...options, isAllowed: (address) => address === '127.0.0.1' }),
  };
});

const backend = await startBackend();
afterAll(backend.stop);
const { anna, ben, visitor, admin, sql } = backend;

const PNG = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
);

describe('a picture from the web', () => {
  let web = '';
  const server = createServer((request, reply) => {
    const picture = request.url === '/picture';
    reply.writeHead(200, { 'content-type': 'image/png' }).end(picture ? PNG : '<script>alert(1)</script>');
  });
  beforeAll(async () => {
    await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
    web = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  });
  afterAll(() => server.close());

  const ask = async (client: typeof visitor, path: string) => {
    const { data, error } = await client.functions.invoke('image-from-link', { body: { url: web + path } });
    return { url: data?.url as string, error: error && (await error.context.json()).error };
  };

  it('becomes a file of the person who asks', async () => {
    const { url, error } = await ask(anna.client, '/picture');
    expect(error).toBeNull();
    expect(url).toContain(`/storage/v1/object/public/chat-media/${anna.id}/`);
    const copy = await fetch(url);
    expect(copy.headers.get('content-type')).toBe('image/png');
    expect(Buffer.from(await copy.arrayBuffer()).equals(PNG)).toBe(true);
  });

  it('is refused when it is none, whatever its server says, and to strangers to the app', async () => {
    expect((await ask(anna.client, '/page')).error).toBe('That link does not lead to a picture.');
    expect((await ask(visitor, '/picture')).error).toBe('Sign in first.');
  });
});

it('an account is deleted by its owner, with everything of it, and by nobody else', async () => {
  const { error } = await ben.client.functions.invoke('image-from-link', { body: { url: 'nonsense' } });
  expect(error).not.toBeNull();
  const files = admin.storage.from('chat-media');
  await ben.client.storage.from('chat-media').upload(`${ben.id}/a.png`, PNG, { contentType: 'image/png' });
  await anna.client.storage.from('chat-media').upload(`${anna.id}/a.png`, PNG, { contentType: 'image/png' });

  // As the app asks: without the app's key, by the person's token alone.
  const token = await ben.client.realtime.accessToken?.();
  const address = `${backend.url}/functions/v1/delete-account`;
  expect((await fetch(address, { method: 'POST' })).status).toBe(401);
  const reply = await fetch(address, { method: 'POST', headers: { Authorization: `Bearer ${token}` } });
  expect([reply.status, await reply.json()]).toEqual([200, { deleted: true }]);

  expect(await sql('select id from auth.users where id = any ($1)', [[anna.id, ben.id]])).toEqual([
    { id: anna.id },
  ]);
  expect((await files.list(ben.id)).data).toEqual([]);
  expect((await files.list(anna.id)).data?.length).toBeGreaterThan(0);
});
