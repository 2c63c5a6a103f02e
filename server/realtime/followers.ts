import type { Channel } from './channel.ts';
import type { Condition } from './filter.ts';
import type { Table } from './tables.ts';

export interface Subscription {
  id: number;
  channel: Channel;
  event: string;
  conditions: Condition[];
}

/** Those who name no id stand here, and are tried with every row. */
const anyRow = '';
const placeOf = (column: string, id: unknown) => `${column}=${String(id).toLowerCase()}`;

function placesOf(table: Table, { conditions }: Subscription): string[] {
  const named = conditions.find(
    ({ column, operator }) =>
      (operator === 'eq' || operator === 'in') &&
      table.columns.some(({ name, type }) => name === column && type === 'uuid'),
  );
  return named ? named.values.map((id) => placeOf(named.column, id)) : [anyRow];
}

/** Who follows which table, filed under the ids that their filters name: a row costs nothing for the others. */
export function openFollowers() {
  const byTable = new Map<number, Map<string, Set<Subscription>>>();
  const byChannel = new Map<Channel, Set<{ table: Table; subscription: Subscription }>>();

  return {
    add(table: Table, subscription: Subscription) {
      const places = byTable.get(table.id) ?? new Map();
      byTable.set(table.id, places);
      for (const place of placesOf(table, subscription)) add(places, place, subscription);
      add(byChannel, subscription.channel, { table, subscription });
    },

    /** Ends what a channel follows, and gives the tables that nobody follows any more. */
    remove(channel: Channel): Table[] {
      const deserted: Table[] = [];
      for (const { table, subscription } of byChannel.get(channel) ?? []) {
        const places = byTable.get(table.id);
        if (!places) continue;
        for (const place of placesOf(table, subscription)) {
          places.get(place)?.delete(subscription);
          if (!places.get(place)?.size) places.delete(place);
        }
        if (!places.size && byTable.delete(table.id)) deserted.push(table);
      }
      byChannel.delete(channel);
      return deserted;
    },

    /** The subscriptions whose filter may fit a row. */
    candidates(table: Table, row: Record<string, unknown>): Subscription[] {
      const places = byTable.get(table.id);
      const ids = table.columns.filter(({ type }) => type === 'uuid');
      return [anyRow, ...ids.map(({ name }) => placeOf(name, row[name]))].flatMap((place) => [
        ...(places?.get(place) ?? []),
      ]);
    },
  };
}

export function add<Key, Value>(sets: Map<Key, Set<Value>>, key: Key, value: Value) {
  const set = sets.get(key);
  if (set) set.add(value);
  else sets.set(key, new Set([value]));
}
