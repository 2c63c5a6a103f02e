import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Claims, Database } from '../database.ts';

/** A table of the publication `supabase_realtime`, whose rows can be followed. */
export interface Table {
  id: number;
  schema: string;
  name: string;
  columns: { name: string; type: string; readers: string[] | null }[];
  /** The columns of the primary key: all that is told of a deleted row. */
  key: string[];
  /** Row-level security decides who sees a row. */
  secured: boolean;
}

interface TableRow extends Table {
  keyTypes: string[];
  fullIdentity: boolean;
  /** The kinds of changes that the publication tells, as a trigger names them. */
  events: string;
}

/** A committed change of a row, as the trigger tells it. */
export interface Change {
  table: number;
  type: 'INSERT' | 'UPDATE' | 'DELETE';
  record: Record<string, unknown> | null;
  old: Record<string, unknown> | null;
}

const tablesQuery = `
  select c.oid::int as id, p.schemaname as schema, p.tablename as name, c.relrowsecurity as secured,
    c.relreplident = 'f' as "fullIdentity", columns, key, "keyTypes",
    concat_ws(' or ', case when pubinsert then 'insert' end, case when pubupdate then 'update' end,
      case when pubdelete then 'delete' end) as events
  from pg_publication_tables p
  join pg_publication using (pubname)
  join pg_namespace n on n.nspname = p.schemaname
  join pg_class c on c.relnamespace = n.oid and c.relname = p.tablename
  cross join lateral (
    select json_agg(json_build_object('name', a.attname, 'type', t.typname, 'readers', (
        select json_agg(reader) from unnest(array['anon', 'authenticated', 'service_role']) reader
        where has_column_privilege(reader, c.oid, a.attnum, 'select')
      )) order by a.attnum) as columns
    from pg_attribute a join pg_type t on t.oid = a.atttypid
    where a.attrelid = c.oid and a.attnum > 0 and not a.attisdropped
  ) shape
  join lateral (
    select json_agg(a.attname order by a.attnum) as key,
      json_agg(format_type(a.atttypid, a.atttypmod) order by a.attnum) as "keyTypes"
    from pg_index i join pg_attribute a on a.attrelid = i.indrelid and a.attnum = any (i.indkey)
    where i.indrelid = c.oid and i.indisprimary
  ) primary_key on key is not null
  where p.pubname = 'supabase_realtime'`;

const quote = (name: string) => `"${name.replaceAll('"', '""')}"`;
const literal = (text: string) => `'${text.replaceAll("'", "''")}'`;

/**
 * The functions of one table: the trigger that tells its changes, and the question which of some rows
 * each of some people may see. Written out for each table, so that the database plans them once.
 */
function captureScript({ id, schema, name, key, keyTypes, fullIdentity, events }: TableRow): string {
  const table = `${quote(schema)}.${quote(name)}`;
  const old = fullIdentity
    ? `coalesce(row_to_json(old)::text, 'null')`
    : `json_build_object(${key.map((column) => `${literal(column)}, old.${quote(column)}`).join(', ')})`;
  const part = key.map((_, i) => `k${i}`);
  return `
    create or replace function realtime_host.capture_${id}() returns trigger language plpgsql
    security definer set search_path = '' set timezone = 'UTC' as $$
    begin
      perform realtime_host.tell(concat('{"table":${id},"type":"', tg_op, '","record":',
        coalesce(row_to_json(new)::text, 'null'), ',"old":', ${old}, '}'));
      return null;
    end $$;

    create or replace function realtime_host.visible_${id}(keys json, people jsonb) returns int[]
    language plpgsql as $$
    declare
      ${key
        .map(
          (column, i) =>
            `${part[i]} ${keyTypes[i]}[] := array(
              select (k ->> ${literal(column)})::${keyTypes[i]}
              from json_array_elements(keys) with ordinality rows (k, n) order by n);`,
        )
        .join('\n')}
      amount int := json_array_length(keys);
      person jsonb;
      before int := 0;
      visible int[] := '{}';
    begin
      for person in select jsonb_array_elements(people) loop
        begin
          perform realtime_host.become(person);
          visible := visible || array(
            select before + rows.n::int - 1
            from unnest(${part.join(', ')}) with ordinality rows (${part.join(', ')}, n)
            join ${table} t on ${key.map((column, i) => `t.${quote(column)} = rows.${part[i]}`).join(' and ')}
          );
        exception when others then
          -- A policy that raises for this person hides the row from them, from nobody else.
          null;
        end;
        perform set_config('role', 'none', true);
        before := before + amount;
      end loop;
      return visible;
    end $$;

    -- The name sorts first: what other triggers change because of a row is told after it.
    create or replace trigger "0_realtime" after ${events} on ${table}
    for each row execute function realtime_host.capture_${id}()`;
}

/** Finds the published tables, and captures the changes of those that somebody follows. */
export async function openTables(database: Database) {
  await database.exec(readFileSync(join(import.meta.dirname, 'capture.sql'), 'utf8'));
  let tables: TableRow[] = await database.query<TableRow>(tablesQuery);
  const captures = new Map<number, Promise<void>>();
  /** Captures start and end one after the other, or an end could overtake the next start. */
  let last: Promise<unknown> = Promise.resolve();
  const next = (script: string): Promise<void> => {
    const done = last.then(() => database.exec(script));
    last = done.catch(() => {});
    return done;
  };

  return {
    all: (): Table[] => tables,

    /** Reads the publication again, for a table that was added since. */
    async refresh() {
      tables = await database.query<TableRow>(tablesQuery);
    },

    /**
     * Captures the changes of a table from now on. Creating the trigger waits for everybody who is
     * writing to the table, so no transaction slips through half seen.
     */
    capture(table: Table): Promise<void> {
      let capture = captures.get(table.id);
      if (!capture) {
        capture = next(captureScript(table as TableRow));
        capture.catch(() => captures.delete(table.id));
        captures.set(table.id, capture);
      }
      return capture;
    },

    /** Stops capturing: a change then costs nothing again. */
    async release(table: Table) {
      if (!captures.delete(table.id)) return;
      await next(`drop function if exists realtime_host.capture_${table.id} cascade`);
    },

    /**
     * Which of these rows each person may see, as `person * keys.length + row`.
     * One statement for all: the rights of each are checked by a select under their own role and claims.
     */
    async visible(table: Table, keys: Record<string, unknown>[], people: Claims[]): Promise<Set<number>> {
      const [row] = await database.query<{ visible: number[] }>(
        `select realtime_host.visible_${table.id}($1::text::json, $2::text::jsonb) as visible`,
        [JSON.stringify(keys), JSON.stringify(people)],
      );
      return new Set(row!.visible);
    },

    listen(hear: (change: Change) => void, missed: () => void) {
      const told = assembleNews((news) => hear(JSON.parse(news)));
      return database.listen('realtime_changes', told, missed);
    },
  };
}

/** Puts the numbered parts of `realtime_host.tell` together again. Parts of one piece arrive in a row. */
function assembleNews(hear: (news: string) => void): (part: string) => void {
  let parts: string[] = [];
  return (part) => {
    const mark = part.search(/\D/);
    const text = part.slice(mark + 1);
    if (part[mark] === '=') return hear(text);
    parts.push(text);
    if (part[mark] === '+') return;
    const whole = Buffer.concat(parts.map((piece) => Buffer.from(piece, 'base64'))).toString();
    parts = [];
    hear(whole);
  };
}
