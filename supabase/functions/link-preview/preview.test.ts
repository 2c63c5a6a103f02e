/*
 * Runs `makePreview` against a small HTTP server on this machine, and `readPage` and `decodePage`
 * directly on made-up text. The server answers from a table of paths, and its address is the only
 * one that those tests allow. Other cases leave the address rule at its default, or bound the
 * processor time that repeated bait may cost.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { decodePage, readPage } from './page.ts';
import { makePreview } from './preview.ts';

/**
 * The PNG signature and some filler are enough here, as no test decodes the picture. Latin-1 keeps
 * `\x89` a single byte, where UTF-8 would write two.
 */
const PNG = Buffer.from('\x89PNG\r\n\x1a\n picture', 'latin1');

describe('a page from the open internet', () => {
  const pages: Record<string, { status?: number; type?: string; location?: string; body?: string | Buffer }> =
    {
      '/article': {
        body: `<head><title>Plain</title><meta property="og:title" content="Tom &amp; Anna&#39;s  walk">
        <meta content='A long way &#x2014; and back' name=description><meta property="og:image" content="/cover.png"></head>`,
      },
      '/cover.png': { type: 'image/png', body: PNG },
      '/fake-picture': { body: '<title>Fake</title><meta property="og:image" content="/article">' },
      '/spies': {
        body: `<title>Spies</title><meta property="og:image" content="http://127.0.0.2/router.png">`,
      },
      '/moved': { status: 302, location: '/article' },
      '/inside': { status: 302, location: 'http://127.0.0.2/secret' },
      '/missing': { status: 404, body: '<title>Not found</title>' },
      '/data': { type: 'application/json', body: '{"title": "secret"}' },
    };
  const server = createServer((request, reply) => {
    // An entry names only what differs from a plain page with status 200. A path that isn't in the
    // table throws here.
    const { status = 200, type = 'text/html', location, body } = pages[request.url!]!;
    reply.writeHead(status, { 'content-type': type, ...(location && { location }) }).end(body);
  });
  let origin = '';
  beforeAll(async () => {
    // Port 0 lets the system pick a free one, so `origin` is known only now and `preview` has to
    // read it at each call.
    await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
    origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  });
  afterAll(() => server.close());

  // This address stands for the open internet, every other one is private.
  const preview = (path: string) =>
    makePreview(origin + path, {
      isAllowed: (address) => address === '127.0.0.1',
      keepPicture: async ({ body, type }) => `kept ${body.length} ${type}`,
    });

  it('tells its title, words and picture', async () => {
    // `og:title` wins over `<title>`, its entities are decoded and its double space shrinks to
    // one. The page names no site, so the host stands in, without its port.
    expect(await preview('/article')).toEqual({
      url: `${origin}/article`,
      title: "Tom & Anna's walk",
      description: 'A long way — and back',
      site_name: '127.0.0.1',
      image_url: `kept ${PNG.length} png`,
      ok: true,
    });
    // The preview keeps the address that was asked for, not the one the redirect led to, because
    // previews are looked up by it.
    expect(await preview('/moved')).toMatchObject({
      url: `${origin}/moved`,
      title: "Tom & Anna's walk",
      ok: true,
    });
  });

  // A redirect to a forbidden address, an error status and a type other than HTML all give the
  // same blank preview.
  it.each(['/inside', '/missing', '/data'])('%s gives nothing away', async (path) => {
    const nothing = { title: null, description: null, site_name: null, image_url: null, ok: false };
    expect(await preview(path)).toEqual({ url: origin + path, ...nothing });
  });

  // One names a page as its picture, the other a picture at a forbidden address. Either failure
  // costs the picture only, and the page's words stay.
  it.each(['/fake-picture', '/spies'])('%s has no picture', async (path) => {
    expect(await preview(path)).toMatchObject({ ok: true, image_url: null });
  });
});

// Without `isAllowed` the default rule decides: loopback by number, by name and in IPv6, and a
// link-local address.
it('fetches nothing of this machine', async () => {
  const keepPicture = async () => null;
  for (const url of [
    'http://127.0.0.1/',
    'http://localhost:5432/',
    'http://[::1]/',
    'http://169.254.169.254/latest',
  ])
    expect(await makePreview(url, { keepPicture })).toMatchObject({ ok: false, title: null });
});

describe('reading a page', () => {
  it.each([
    ['names its character set', 'text/html; charset=windows-1251', '\xcc\xe8\xf0', 'Мир'],
    ['names it in its head', 'text/html', '<meta charset="windows-1251">\xcc\xe8\xf0', 'Мир'],
    ['names one that nobody knows', 'text/html; charset=nonsense', 'Mir', 'Mir'],
  ])('that %s', (_, type, bytes, text) => {
    expect(decodePage(Buffer.from(bytes, 'latin1'), type)).toContain(text);
  });

  it('takes no longer for a hostile one', () => {
    // Counts this thread's processor time, in microseconds, so a busy machine doesn't fail the
    // test. The limit is five seconds for all six baits together.
    const start = process.threadCpuUsage();
    for (const bait of ['<meta ', '<meta a="', '<title', '&#x', 'og:title=', '<meta content="x" '])
      readPage(bait.repeat(524_288 / bait.length), 'https://example.com/');
    expect(process.threadCpuUsage(start).user / 1000).toBeLessThan(5000);
  });
});
