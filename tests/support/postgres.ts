import { randomUUID } from 'node:crypto';
import postgres from 'postgres';
import { openDatabase, schemaHash } from '../../server/database.ts';

/** The address of a new database on that server, with all migrations applied. */
export async function copyOfMigrated(server: string): Promise<string> {
  const addressOf = (name: string) => Object.assign(new URL(server), { pathname: `/${name}` }).href;
  const template = `migrated_${schemaHash()}`;
  const copy = `test_${randomUUID().replaceAll('-', '')}`;
  const sql = postgres(server, { max: 1 });
  try {
    // Tests that start together make one template, not one each.
    await sql`select pg_advisory_lock(1)`;
    if (!(await sql`select from pg_database where datname = ${template}`).count) {
      await sql`create database ${sql(template)}`;
      await (await openDatabase({ url: addressOf(template) })).close();
    }
    await sql`create database ${sql(copy)} template ${sql(template)}`;
  } finally {
    await sql.end();
  }
  return addressOf(copy);
}
