/*
 * Breaks an embedded database by deep nesting and by an endless loop, and expects refusals, a 503
 * and a single report.
 */
import { expect, test, vi } from 'vitest';
import { startBackend } from '../tests/support/backend.ts';

// A Postgres server looks after itself.
test.skipIf(process.env.TEST_DATABASE_URL).each([
  ['crashed', `select repeat('[', 1000000)::jsonb`],
  ['stuck', 'do $$ begin loop end loop; end $$'],
])('an embedded database that has %s is noticed, and the health check says so', async (_, statement) => {
  const onBroken = vi.fn();
  const { url, sql, httpServer } = await startBackend({ onBroken, stuckAfterMs: 5000 });
  const health = async () => (await fetch(`${url}/auth/v1/health`)).status;
  // An ordinary SQL error has to leave the database in service, or any faulty statement would take
  // the backend down.
  await expect(sql('select 1 / 0')).rejects.toThrow('division by zero');
  expect(await health()).toBe(200);
  await expect(sql(statement)).rejects.toThrow('The database has stopped');
  expect(await health()).toBe(503);
  expect(onBroken).toHaveBeenCalledOnce();
  httpServer.close();
});
