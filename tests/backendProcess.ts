// A backend in a process of its own, for tests that kill it: `node tests/backendProcess.ts <options as JSON>`.
// Says "ready" once it answers.
import { type BackendOptions, startBackend } from '../server/backend.ts';

const { seed, ...options }: BackendOptions & { seed: string } = JSON.parse(process.argv[2]!);
const { database } = await startBackend(options);
const [people] = await database.query<{ count: number }>('select count(*)::int as count from auth.users');
if (!people?.count) await database.exec(seed);
console.log('ready');
