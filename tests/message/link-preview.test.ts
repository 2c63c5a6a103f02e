import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, expect, it, vi } from 'vitest';
import { startBackend } from '../support/backend.ts';

// 127.0.0.1 stands for the open internet here; the function itself would never look there.
vi.mock('../../supabase/functions/_shared/publicFetch.ts', async (original) => {
  const real = await original<typeof import('../../supabase/functions/_shared/publicFetch.ts')>();
  return {
    ...real,
    publicFetch: (url: string, options: Parameters<typeof real.publicFetch>[1]) =>
      real.publicFetch(url, { ...options, isAllowed: (address) => address === '127.0.0.1' }),
  };
});

const PNG = Buffer.from('\x89PNG\r\n\x1a\n picture', 'latin1');
let visits = 0;
const web = createServer((request, reply) => {
  if (request.url === '/cover') return reply.writeHead(200, { 'content-type': 'image/png' }).end(PNG);
  visits++;
  reply.writeHead(200, { 'content-type': 'text/html' });
  reply.end('<title>A walk</title><meta property="og:image" content="/cover">');
});
await new Promise<void>((resolve) => web.listen(0, '127.0.0.1', resolve));
const url = `http://127.0.0.1:${(web.address() as AddressInfo).port}/`;

const backend = await startBackend();
afterAll(async () => {
  web.close();
  await backend.stop();
});
const { anna, ben, visitor } = backend;
const ask = (client: typeof visitor) => client.functions.invoke('link-preview', { body: { url } });

it('is made once for everybody, with its picture in our own storage', async () => {
  const { data } = await ask(anna.client);
  expect(data).toMatchObject({ url, title: 'A walk', ok: true });
  const picture = await fetch(backend.url + data.image_url);
  expect(Buffer.from(await picture.arrayBuffer()).equals(PNG)).toBe(true);

  expect((await ask(ben.client)).data).toEqual(data);
  expect((await ben.client.rpc('get_link_preview', { p_url: url })).data).toEqual([data]);
  expect(visits).toBe(1);
});

it('is not for strangers to the app', async () => {
  expect((await ask(visitor)).error).not.toBeNull();
  expect((await visitor.rpc('get_link_preview', { p_url: url })).data ?? []).toEqual([]);
});
