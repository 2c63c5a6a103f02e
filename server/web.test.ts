import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { gunzipSync, gzipSync } from 'node:zlib';
import { afterAll, expect, it } from 'vitest';
import { serveWeb } from './web.ts';

const folder = mkdtempSync(join(tmpdir(), 'web-'));
afterAll(() => rmSync(folder, { recursive: true, force: true }));

const script = 'console.log("hello");'.repeat(100);
writeFileSync(join(folder, 'index.html'), '<html>');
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
  expect(Number(reply.headers.get('content-length'))).toBe(body.length);
  expect((encoding ? gunzipSync(body) : body).toString()).toBe(script);
});
