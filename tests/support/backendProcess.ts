// A backend in a process of its own, for tests that kill it: `node tests/support/backendProcess.ts <options as JSON>`.
// Says "ready" once it answers.
import { startBackend } from '../../server/backend.ts';

await startBackend(JSON.parse(process.argv[2]!));
console.log('ready');
