/*
 * Checks the web server on a small build in a temporary folder: compressed files, the content
 * policy of a page and the two addresses that phones ask. Requests go straight to the handler,
 * without a network. Settings come from stubbed environment variables, which are put back after
 * each test.
 */
import { createHash } from 'node:crypto';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { gunzipSync, gzipSync } from 'node:zlib';
import { afterAll, afterEach, expect, it, vi } from 'vitest';
import { serveWeb } from './web.ts';

const folder = mkdtempSync(join(tmpdir(), 'web-'));
afterAll(() => rmSync(folder, { recursive: true, force: true }));

const script = 'console.log("hello");'.repeat(100);
// One script stands in the page and one is loaded, because only the text of the first needs a hash
// in the policy.
writeFileSync(join(folder, 'index.html'), '<html><script>hello()</script><script src="app.js"></script>');
writeFileSync(join(folder, 'app.js'), script);
writeFileSync(join(folder, 'app.js.gz'), gzipSync(script));

it.each([
  ['reads gzip', 'gzip, deflate, br', 'gzip'],
  ["doesn't", 'identity', null],
])('sends a script the shortest way to a browser that %s', async (_, accepted, encoding) => {
  const headers = { 'accept-encoding': accepted };
  const reply = await serveWeb(folder)(new Request('http://localhost/app.js', { headers }));
  const body = Buffer.from(await reply.arrayBuffer());
  expect(reply.headers.get('content-encoding')).toBe(encoding);
  expect(reply.headers.get('content-type')).toMatch('text/javascript');
  // The length has to be that of the bytes sent, zipped or not; the size of the plain file would
  // be wrong for a gzip reply.
  expect(Number(reply.headers.get('content-length'))).toBe(body.length);
  expect((encoding ? gunzipSync(body) : body).toString()).toBe(script);
});

afterEach(() => void vi.unstubAllEnvs());
const get = (path: string) => serveWeb(folder)(new Request(`http://localhost${path}`));

it('lets a page run its own scripts and talk to the media server, and no other host', async () => {
  // The slash at the end is there on purpose: the policy below has to name the bare host, under
  // both https and wss.
  vi.stubEnv('LIVEKIT_URL', 'wss://media.example/');
  const rules = (await get('/chat/1')).headers.get('content-security-policy')!.split('; ');
  const hash = createHash('sha256').update('hello()').digest('base64');
  expect(rules).toContain(`script-src 'self' 'wasm-unsafe-eval' 'sha256-${hash}'`);
  // A rule with "//" in it names a host, so this catches a foreign host in any rule, not just in
  // the one for connections.
  expect(rules.filter((rule) => rule.includes('//'))).toEqual([
    "connect-src 'self' blob: data: https://media.example wss://media.example",
  ]);
});

it('tells phones of a new build and of who may open its links, once it is set up', async () => {
  const feed = async () => (await get('/version.json')).json();
  const links = async () => (await get('/.well-known/assetlinks.json')).json();
  // Before anything is set up, both addresses answer with empty JSON, not with an error.
  expect([await feed(), await links()]).toEqual([{}, []]);
  vi.stubEnv('ANDROID_APK_URL', 'https://example.org/app.apk');
  vi.stubEnv('ANDROID_BUILD', '99');
  // The bar parts the notes, and the spaces around it go.
  vi.stubEnv('ANDROID_NOTES', 'Calls, at last | Faster');
  vi.stubEnv('ANDROID_CERT_SHA256', 'aa:bb');
  expect(await feed()).toMatchObject({
    android: { build: 99, url: 'https://example.org/app.apk', notes: ['Calls, at last', 'Faster'] },
  });
  expect(await links()).toMatchObject([
    { target: { package_name: 'app.vantiro', sha256_cert_fingerprints: ['AA:BB'] } },
  ]);
});
