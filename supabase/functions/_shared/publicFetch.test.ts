import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { isPublicAddress, publicFetch } from './publicFetch.ts';

it.each([
  ['93.184.216.34', true],
  ['172.15.0.1', true],
  ['2606:2800:220:1::1', true],
  ['127.0.0.1', false],
  ['10.1.2.3', false],
  ['172.31.255.255', false],
  ['192.168.1.1', false],
  ['169.254.169.254', false],
  ['100.100.0.1', false],
  ['0.0.0.0', false],
  ['255.255.255.255', false],
  ['::1', false],
  ['::ffff:127.0.0.1', false],
  ['::ffff:7f00:1', false],
  ['fd00::1', false],
  ['fe80::1', false],
  ['2002:7f00:1::', false],
  ['64:ff9b::7f00:1', false],
  ['not an address', false],
])('%s is public: %s', (address, expected) => expect(isPublicAddress(address)).toBe(expected));

describe('publicFetch', () => {
  let origin = '';
  const server = createServer((request, reply) => {
    if (request.url === '/inside') reply.writeHead(302, { location: 'http://127.0.0.2/secret' }).end();
    else if (request.url === '/circle') reply.writeHead(302, { location: '/circle' }).end();
    else reply.writeHead(200, { 'content-type': 'Text/Plain; charset=utf-8' }).end('x'.repeat(5000));
  });
  beforeAll(async () => {
    await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
    origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  });
  afterAll(() => server.close());

  // Stands for the open internet; everything else is private.
  const options = { accept: '*/*', mostBytes: 1000, isAllowed: (address: string) => address === '127.0.0.1' };

  it('reads no more than asked for', async () => {
    const reply = await publicFetch(`${origin}/`, options);
    expect(reply).toMatchObject({ status: 200, type: 'text/plain', cut: true });
    expect(reply.body).toHaveLength(1000);
  });

  it.each([
    ['a redirect into the private network', '/inside', 'not public'],
    ['endless redirects', '/circle', 'circles'],
  ])('refuses %s', async (_, path, message) => {
    await expect(publicFetch(origin + path, options)).rejects.toThrow(message);
  });

  it.each([
    'file:///etc/passwd',
    'http://localhost/',
    'http://2130706433/',
    'http://user:pass@example.com/',
    'ftp://example.com/',
    'nonsense',
  ])('refuses %s', async (address) => {
    await expect(publicFetch(address, { accept: '*/*', mostBytes: 10 })).rejects.toThrow(
      /public|web addresses/,
    );
  });
});
