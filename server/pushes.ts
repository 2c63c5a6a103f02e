import type { Keys } from './access.ts';
import type { Database } from './database.ts';

type Functions = (name: string, request: Request) => Promise<Response>;

/**
 * Has the function "push" empty the queue whenever the database says that there is something in it. Hosted, a
 * database webhook does this. Returns how to stop.
 */
export async function startPushes(
  database: Database,
  keys: Keys,
  functions: Functions,
): Promise<() => Promise<void>> {
  let running: Promise<void> | undefined;
  let again = false;

  async function send() {
    do {
      again = false;
      const request = new Request('http://localhost/push', {
        method: 'POST',
        headers: { Authorization: `Bearer ${keys.secret}` },
      });
      await functions('push', request).catch((error) =>
        console.error('Pushes could not be sent:', error.message),
      );
    } while (again);
    running = undefined;
  }

  const wake = () => {
    again = true;
    running ??= send();
  };
  const stopListening = await database.listen('pushes', wake, wake);
  return async () => {
    await stopListening();
    await running;
  };
}
