/*
 * Opens one Postgres database twice and checks that the second opening is refused while the first
 * is still open, and that closing makes room for the next. Both tests take their address from
 * copyOfMigrated and are skipped when TEST_DATABASE_URL isn't set.
 */
import { setImmediate } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { DatabaseUnavailable, openDatabase } from '../../server/database.ts';
import { copyOfMigrated } from '../support/postgres.ts';

const server = process.env.TEST_DATABASE_URL;

test.runIf(server)('a Postgres server has one process, and every statement a time limit', async () => {
  const url = await copyOfMigrated(server!);
  const first = await openDatabase({ url });
  expect(await first.query('show statement_timeout')).toEqual([{ statement_timeout: '30s' }]);
  await expect(openDatabase({ url })).rejects.toThrow(DatabaseUnavailable);

  // As a restart of Postgres does.
  const locks = `from pg_locks where locktype = 'advisory'
    and database = (select oid from pg_database where datname = current_database())`;
  // Ends the sessions that hold the advisory lock and waits up to ten seconds for them to go. The
  // poll then needs one holder again, so the refusal after it rests on a lock that was taken anew.
  await first.query(`select pg_terminate_backend(pid, 10000) ${locks}`);
  await expect.poll(() => first.query(`select pid ${locks}`), { timeout: 20_000 }).toHaveLength(1);
  await expect(openDatabase({ url })).rejects.toThrow('Another server already uses this database');
  await first.close();
  await (await openDatabase({ url })).close();
});

test.runIf(server)('it closes also while a request holds a connection', { timeout: 20_000 }, async () => {
  const url = await copyOfMigrated(server!);
  const database = await openDatabase({ url });
  let closed: Promise<void> | undefined;
  await database.connection.kysely.connection().execute(async () => {
    // Not awaited in here: the callback still holds the connection, so a close that waits for it
    // could never end.
    closed = database.close();
    await setImmediate();
  });
  await closed;
  await (await openDatabase({ url })).close();
});
