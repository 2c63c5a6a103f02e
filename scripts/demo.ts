/*
 * Fills a running server with demo data, after checking that it answers and that the given folder
 * holds its keys. A failed check or filling prints its reason and ends the process with code 1.
 */
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import type { Keys } from '../server/access.ts';
import { DEMO_PASSWORD } from '../tests/support/browser.ts';
import { fillDemo } from './demo/fill.ts';

// npm run demo: fills the database of the running server with a small world.

const { values } = parseArgs({
  options: { port: { type: 'string', default: '4000' }, data: { type: 'string', default: 'data' } },
});
const url = `http://127.0.0.1:${values.port}`;
const keysFile = join(values.data, 'keys.json');

function fail(reason: string): never {
  console.error(reason);
  process.exit(1);
}

// fetch rejects when nothing listens at the port; as null, that ends the same way as an answer
// with an error status.
if (!(await fetch(`${url}/auth/v1/health`).catch(() => null))?.ok) {
  fail(`No server answers at ${url}. Start one first: npm start -- --port ${values.port}`);
}
if (!existsSync(keysFile)) fail(`${values.data} is not the server's data folder. Name it: --data FOLDER`);
const keys = JSON.parse(readFileSync(keysFile, 'utf8')) as Keys;

await fillDemo(url, keys, console.log).catch((error: Error) => fail(error.message));
console.log(`Done. Sign in at ${url} as anna@example.com (or ben, clara, …), password ${DEMO_PASSWORD}.`);
// Ends the process even if the filling has left connections open.
process.exit(0);
