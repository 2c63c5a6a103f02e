import { spawnSync } from 'node:child_process';
import { parseArgs } from 'node:util';
import { crowd } from './bench/crowd.ts';
import { firstScript } from './bench/firstScript.ts';
import { million } from './bench/million.ts';
import { reading } from './bench/reading.ts';
import { answering, busyList, requests } from './bench/screens.ts';
import { sending } from './bench/sending.ts';

// npm run bench [name …] [-- --small]: the app's own code on a lot against a little, and live against bare.
// Only ratios and counts are judged, so that the result holds on any machine. Fails when a goal is not met.

const benches: Record<string, (small: boolean) => Promise<void>> = {
  reading,
  sending,
  requests,
  'first-script': firstScript,
  'busy-list': busyList,
  answering,
  million,
  crowd,
};

const { values, positionals } = parseArgs({
  options: { small: { type: 'boolean' } },
  allowPositionals: true,
});
const names = positionals.length ? positionals : Object.keys(benches);
const unknown = names.find((name) => !Object.hasOwn(benches, name));
if (unknown) {
  console.error(`There is no "${unknown}". Choose from: ${Object.keys(benches).join(', ')}.`);
  process.exit(1);
}

if (names.length === 1) await benches[names[0]!]!(values.small ?? false);
else {
  // Each in a process of its own: none finds the memory or the timers of the one before.
  for (const name of names) {
    const own = [import.meta.filename, name, ...(values.small ? ['--small'] : [])];
    if (spawnSync(process.execPath, own, { stdio: 'inherit' }).status !== 0) process.exitCode = 1;
  }
}
process.exit();
