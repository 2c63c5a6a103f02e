import type { Keys } from './access.ts';
import type { Database } from './database.ts';

type Functions = (name: string, request: Request) => Promise<Response>;

/** The tables in which work waits, each with the function that does it. */
const QUEUES = { pushes: 'push', calendar_syncs: 'calendar-sync', file_removals: 'remove-files' };

/**
 * Has a function empty its queue whenever the database says that there is something in it. Hosted, database
 * webhooks do this. Returns how to stop.
 */
export async function startQueues(database: Database, keys: Keys, functions: Functions) {
  const stops = await Promise.all(
    Object.entries(QUEUES).map(([queue, name]) =>
      serveQueue(database, queue, () => {
        const headers = { Authorization: `Bearer ${keys.secret}` };
        return functions(name, new Request(`http://localhost/${name}`, { method: 'POST', headers }));
      }),
    ),
  );
  return () => Promise.all(stops.map((stop) => stop()));
}

async function serveQueue(database: Database, queue: string, work: () => Promise<unknown>) {
  let running: Promise<void> | undefined;
  let again = false;

  async function send() {
    do {
      again = false;
      await work().catch((error) => console.error(`The queue ${queue} was not emptied:`, error.message));
    } while (again);
    running = undefined;
  }

  const wake = () => {
    again = true;
    running ??= send();
  };
  const stopListening = await database.listen(queue, wake, wake);
  return async () => {
    await stopListening();
    await running;
  };
}
