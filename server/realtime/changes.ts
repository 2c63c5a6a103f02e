/*
 * Carries row changes from the database to the channels that follow them. Changes queue in
 * `waiting`, and a single worker takes them in batches, finds the fitting subscriptions, asks the
 * database who may see which row of a secured table, and sends. `follow` has tables captured
 * before it files subscriptions, while `unfollow` releases a deserted table only after a delay
 * that a new follower cancels. Viewers and subscriptions may change during every wait for the
 * database, so delivery matches them again after each round of answers.
 */
import type { Claims, Database } from '../database.ts';
import type { Channel } from './channel.ts';
import { holds, parseFilter } from './filter.ts';
import { add, openFollowers, type Subscription } from './followers.ts';
import { type Change, openTables, type Table } from './tables.ts';

/** What a client asks to follow, as it says it when joining. */
export interface ChangesRequest {
  /**
   * Put into upper case before it is compared with a change's type, so `insert` works too; `*`
   * takes every type.
   */
  event: string;
  schema?: string;
  table?: string;
  filter?: string | null;
}

/** So many people are asked about in one statement; in between, others get their turn. */
const peopleAtOnce = 25;
/**
 * With 25 people, one statement therefore settles at most 25 × 50 = 1250 pairs of person and row.
 */
const changesAtOnce = 50;
/** A table stays captured so long after its last follower left: most come back at once. */
const releaseAfter = 60_000;
/** Larger rows are told without their large values, as the hosted service does. */
const maxRowBytes = 1024 * 1024;
/**
 * Measured on the JSON text, so a string's quotes count: 62 plain letters still pass, 63 don't.
 */
const maxValueBytes = 64;

/** Row changes: who follows what, and who may see which row. `missed` is told when some were lost. */
export async function openChanges(database: Database, missed: () => void) {
  const tables = await openTables(database);
  const followers = openFollowers();
  // Timers by table id, for tables that nobody follows but that are still captured.
  const releases = new Map<number, ReturnType<typeof setTimeout>>();
  const waiting: Change[] = [];
  // Counts across all channels, so no two subscriptions made here share a number.
  let lastId = 0;
  let working = false;

  // Only a change that finds the worker idle starts it; later ones are picked up by its loop, in
  // the order they came.
  const stopListening = await tables.listen((change) => {
    waiting.push(change);
    if (!working) void work();
  }, missed);

  // Nothing is awaited between the last look at `waiting` and the reset of `working`, so no change
  // can slip in between and be left lying.
  async function work() {
    working = true;
    while (waiting.length) {
      // 120 waiting changes go as 50, 50 and 20. A batch that fails is logged and not tried again,
      // and the next one follows.
      const batch = waiting.splice(0, changesAtOnce);
      await deliver(batch).catch((error) =>
        console.error('A row change could not be delivered.', error.stack),
      );
    }
    working = false;
  }

  function find({ schema = 'public', table = '*' }: ChangesRequest): Table[] {
    return tables
      .all()
      .filter((t) => (schema === '*' || t.schema === schema) && (table === '*' || t.name === table));
  }

  /** Subscriptions whose event and filter fit, and whose role may read the columns involved. */
  function matching(change: Change, table: Table): Subscription[] {
    // An update is judged by its new values, a deletion by what is known of the old row.
    const row = change.record ?? change.old ?? {};
    return followers
      .candidates(table, row)
      .filter(
        ({ event, conditions, channel }) =>
          (event === '*' || event === change.type) &&
          table.key.every((column) => mayRead(table, column, channel)) &&
          conditions.every(
            (condition) =>
              mayRead(table, condition.column, channel) &&
              holds(condition, table.columns.find((c) => c.name === condition.column)!.type, row),
          ),
      );
  }

  // Loops until no question is open. Say viewers A and B follow a secured table: the first round
  // asks about both, the second finds both answered and sends. If A got other claims meanwhile,
  // the second round asks about those, and the third sends.
  async function deliver(batch: Change[]) {
    const visible = new Map<Change, Set<string>>();
    // Notes refusals as well as permissions. With `visible` alone, a viewer who may not see a row
    // would be asked about for ever.
    const asked = new Map<Change, Set<string>>();
    for (;;) {
      // Tokens change and people leave while the database answers, so this looks anew each time.
      const questions = new Map<Table, { changes: Change[]; people: Map<string, Claims> }>();
      const deliveries = batch.flatMap((change) => {
        const table = tables.all().find((t) => t.id === change.table);
        if (!table) return [];
        const subscriptions = matching(change, table);
        // A deleted row can't be looked up any more, so nobody is asked; `payloadFor` tells only
        // the key of the old row when the table is secured.
        if (change.type !== 'DELETE' && table.secured) {
          for (const { channel } of subscriptions) {
            if (asked.get(change)?.has(channel.viewer.text)) continue;
            const question = questions.get(table) ?? {
              changes: [] as Change[],
              people: new Map<string, Claims>(),
            };
            questions.set(table, question);
            // Changes are walked in order, so a look at the last entry is enough to list each one
            // once, however many subscriptions fit it.
            if (question.changes.at(-1) !== change) question.changes.push(change);
            question.people.set(channel.viewer.text, channel.viewer.claims);
          }
        }
        return { change, table, subscriptions };
      });
      // From the matching above to the sending here nothing is awaited, so the viewers that were
      // checked are the ones that are served.
      if (!questions.size) {
        for (const { change, table, subscriptions } of deliveries) {
          const open = change.type === 'DELETE' || !table.secured;
          send(
            change,
            table,
            subscriptions.filter(({ channel }) => open || visible.get(change)?.has(channel.viewer.text)),
          );
        }
        return;
      }
      for (const [table, { changes, people }] of questions) {
        const keys = changes.map(({ record }) =>
          Object.fromEntries(table.key.map((column) => [column, record![column]])),
        );
        const all = [...people];
        for (let start = 0; start < all.length; start += peopleAtOnce) {
          const some = all.slice(start, start + peopleAtOnce);
          // The answer numbers the pairs person by person: with 3 changes, person 1 and row 2 give
          // 1 × 3 + 2 = 5. `person` counts within this slice, not within `all`.
          const seen = await tables.visible(
            table,
            keys,
            some.map(([, claims]) => claims),
          );
          some.forEach(([text], person) => {
            changes.forEach((change, row) => {
              add(asked, change, text);
              if (seen.has(person * changes.length + row)) add(visible, change, text);
            });
          });
        }
      }
    }
  }

  // A channel gets one message per change, carrying the ids of all its subscriptions that fit. The
  // payload depends on the viewer only through the role, so it is written once per role and
  // spliced in as finished JSON.
  function send(change: Change, table: Table, subscriptions: Subscription[]) {
    const at = new Date().toISOString();
    const payloads = new Map<string, string>();
    const ids = new Map<Channel, number[]>();
    for (const { id, channel } of subscriptions) ids.set(channel, [...(ids.get(channel) ?? []), id]);
    for (const [channel, own] of ids) {
      const role = channel.viewer.claims.role ?? 'anon';
      let data = payloads.get(role);
      if (!data) {
        data = JSON.stringify(payloadFor(change, table, role, at));
        payloads.set(role, data);
      }
      channel.send('postgres_changes', `{"ids":${JSON.stringify(own)},"data":${data}}`);
    }
  }

  return {
    /**
     * Starts following. Returns the numbers that the events will carry, and what is wrong when a
     * request can't be served: the hosted service then keeps the channel open without row changes.
     */
    async follow(channel: Channel, requests: ChangesRequest[]): Promise<{ ids: number[]; problem?: string }> {
      // Numbered before anything can fail, so the caller has an id for each request even when
      // there is a problem.
      const ids = requests.map(() => ++lastId);
      try {
        const subscriptions = requests.map((request, i) => ({
          tables: find(request),
          subscription: {
            id: ids[i]!,
            channel,
            event: String(request.event).toUpperCase(),
            conditions: parseFilter(request.filter),
          },
          request,
        }));
        // A table may be newer than the list in memory, so the list is read again, but only when
        // some request finds nothing.
        if (subscriptions.some((wanted) => !wanted.tables.length)) {
          await tables.refresh();
          for (const wanted of subscriptions) wanted.tables = find(wanted.request);
        }
        for (const { tables: found, subscription, request } of subscriptions) {
          const { schema = 'public', table = '*', filter } = request;
          if (!found.length)
            throw new Error(
              `Unable to subscribe to changes with given parameters. Please check Realtime is enabled for the given connect parameters: [schema: ${schema}, table: ${table}, filters: [${filter ?? ''}]]`,
            );
          // One readable table is enough here, since `*` may find several; `matching` passes over
          // those where the role can't read the column.
          for (const { column } of subscription.conditions)
            if (!found.some((t) => mayRead(t, column, channel)))
              throw new Error(`invalid column for filter ${column}`);
        }
        // Capturing comes first: if it fails for one table, the error is returned as the problem
        // and no subscription is filed.
        await Promise.all(subscriptions.flatMap((wanted) => wanted.tables.map((t) => hold(t))));
        for (const { tables: found, subscription } of subscriptions)
          for (const table of found) followers.add(table, subscription);
        return { ids };
      } catch (error) {
        return { ids, problem: error instanceof Error ? error.message : String(error) };
      }
    },

    /** Ends everything that a channel follows. */
    unfollow(channel: Channel) {
      // Does nothing for a channel that follows nothing, so it may be called twice.
      for (const table of followers.remove(channel)) letGo(table);
    },

    async close() {
      for (const timer of releases.values()) clearTimeout(timer);
      await stopListening();
    },
  };

  // Cancels a pending release, which would otherwise end the capture under the new follower.
  function hold(table: Table) {
    clearTimeout(releases.get(table.id));
    releases.delete(table.id);
    return tables.capture(table);
  }

  function letGo(table: Table) {
    clearTimeout(releases.get(table.id));
    const timer = setTimeout(() => {
      releases.delete(table.id);
      tables.release(table).catch((error) => console.error(`Could not stop capturing ${table.name}.`, error));
    }, releaseAfter);
    releases.set(table.id, timer);
  }
}

export type Changes = Awaited<ReturnType<typeof openChanges>>;

/**
 * A viewer without a role counts as `anon`. An unknown column, or one without a list of readers,
 * is not readable.
 */
function mayRead(table: Table, column: string, { viewer }: Pick<Channel, 'viewer'>): boolean {
  const role = viewer.claims.role ?? 'anon';
  return !!table.columns.find(({ name }) => name === column)?.readers?.includes(role);
}

/** The change as the hosted service tells it, with the columns that this role may select. */
function payloadFor(change: Change, table: Table, role: string, at: string) {
  const columns = table.columns.filter(({ readers }) => readers?.includes(role));
  const large = JSON.stringify(change.record ?? {}).length > maxRowBytes;
  // Values that are too large are left out together with their names, not set to null; a missing
  // row stays null.
  const pick = (row: Record<string, unknown> | null, names: string[]) =>
    row &&
    Object.fromEntries(
      names
        .filter((name) => name in row && (!large || JSON.stringify(row[name]).length <= maxValueBytes))
        .map((name) => [name, row[name]]),
    );
  const readable = columns.map(({ name }) => name);
  const payload: Record<string, unknown> = {
    schema: table.schema,
    table: table.name,
    commit_timestamp: at,
    type: change.type,
    columns: columns.map(({ name, type }) => ({ name, type })),
    errors: large ? ['Error 413: Payload Too Large'] : null,
  };
  if (change.type !== 'DELETE') payload.record = pick(change.record, readable);
  // The database was asked about the row as it is now, not as it was, so a secured table tells
  // only the old key. `matching` has made sure that the role may read it.
  if (change.type !== 'INSERT') payload.old_record = pick(change.old, table.secured ? table.key : readable);
  return payload;
}
