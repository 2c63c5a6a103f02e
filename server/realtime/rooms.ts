/*
 * Holds in memory which channels share a topic, passes broadcasts on at once and gathers changes
 * of presence into rounds. Joining, tracking and leaving only note joins, leaves and newcomers on
 * the room and start its one timer. When that fires, `tell` takes the notes and sends newcomers
 * the whole state, other followers the difference. A room lives from its first join until its last
 * channel leaves, so tracking without joining does nothing.
 */
import type { Channel } from './channel.ts';
import type { Broadcast } from './protocol.ts';

type Metas = Record<string, { metas: Record<string, unknown>[] }>;

interface Room {
  channels: Set<Channel>;
  /** What each channel shows of itself. */
  present: Map<Channel, Record<string, unknown>>;
  joins: [key: string, meta: Record<string, unknown>][];
  leaves: [key: string, meta: Record<string, unknown>][];
  /** Came since the last changes went out, and get the whole state with the next. */
  newcomers: Set<Channel>;
  timer?: ReturnType<typeof setTimeout>;
}

/** Changes of presence within this time go out together, or a crowd that reconnects would shout itself down. */
const gather = ({ channels }: Room) => Math.min(15 + 2 * channels.size, 3000);

/** Who is in which topic: passes broadcasts on and keeps presence. */
export function openRooms() {
  const rooms = new Map<string, Room>();
  let lastRef = 0;

  // A public channel by the name of a private one is another room, or anybody could listen in.
  const nameOf = ({ name, isPrivate }: Pick<Channel, 'name' | 'isPrivate'>) =>
    `${isPrivate ? 'private' : 'public'}:${name}`;

  function tell(room: Room) {
    clearTimeout(room.timer);
    // `tellSoon` leaves a timer that is set alone, so without this the room would fall silent
    // after its first round.
    room.timer = undefined;
    const { joins, leaves, newcomers } = room;
    // Fresh lists before anything is sent: what is noted from here on belongs to the next round.
    Object.assign(room, { joins: [], leaves: [], newcomers: new Set() });
    const present = newcomers.size
      ? [...room.present].map(([{ presenceKey }, meta]) => [presenceKey, meta] as const)
      : [];
    const state = JSON.stringify(byKey(present));
    const diff =
      joins.length || leaves.length ? JSON.stringify({ joins: byKey(joins), leaves: byKey(leaves) }) : null;
    for (const channel of room.channels) {
      if (!hearsPresence(channel)) continue;
      // The state already holds this round's joins; a newcomer that got the difference too would
      // hear of them twice.
      if (newcomers.has(channel)) channel.send('presence_state', state);
      else if (diff) channel.send('presence_diff', diff);
    }
  }

  // The first change sets the delay, and later ones don't push it back. Ten channels wait 35 ms;
  // from 1493 channels on it is 3000.
  const tellSoon = (room: Room) => {
    room.timer ??= setTimeout(tell, gather(room), room);
  };

  function untrack(channel: Channel) {
    const room = rooms.get(nameOf(channel));
    const meta = room?.present.get(channel);
    if (!room || !meta) return;
    room.present.delete(channel);
    // Compared by identity, as `track` makes a new object each time. A join that nobody was told
    // of is withdrawn; one that went out needs a leave.
    const unheard = room.joins.findIndex(([, joined]) => joined === meta);
    if (unheard >= 0) room.joins.splice(unheard, 1);
    else room.leaves.push([channel.presenceKey, meta]);
    tellSoon(room);
  }

  return {
    join(channel: Channel) {
      const name = nameOf(channel);
      let room = rooms.get(name);
      if (!room) {
        room = { channels: new Set(), present: new Map(), joins: [], leaves: [], newcomers: new Set() };
        rooms.set(name, room);
      }
      room.channels.add(channel);
      if (!hearsPresence(channel)) return;
      room.newcomers.add(channel);
      tellSoon(room);
    },

    leave(channel: Channel) {
      const room = rooms.get(nameOf(channel));
      if (!room) return;
      untrack(channel);
      room.channels.delete(channel);
      if (room.channels.size) return;
      // `untrack` may just have started the timer, so this has to come after it.
      clearTimeout(room.timer);
      rooms.delete(nameOf(channel));
    },

    track(channel: Channel, payload: Record<string, unknown>) {
      const room = rooms.get(nameOf(channel));
      if (!room) return;
      // Read before `untrack` removes it, so that the new entry can name the one it replaces.
      const before = room.present.get(channel)?.phx_ref;
      untrack(channel);
      const meta = {
        ...payload,
        phx_ref: (++lastRef).toString(36),
        ...(before ? { phx_ref_prev: before } : {}),
      };
      room.present.set(channel, meta);
      room.joins.push([channel.presenceKey, meta]);
      tellSoon(room);
    },

    untrack,

    broadcast(to: Pick<Channel, 'name' | 'isPrivate'>, broadcast: Broadcast, sender?: Channel) {
      for (const channel of rooms.get(nameOf(to))?.channels ?? []) {
        if (!channel.rights.hears.includes('broadcast')) continue;
        if (channel !== sender || channel.echoesBroadcasts) channel.sendBroadcast(broadcast);
      }
    },
  };
}

export type Rooms = ReturnType<typeof openRooms>;

const hearsPresence = ({ followsPresence, rights }: Channel) =>
  followsPresence && rights.hears.includes('presence');

function byKey(entries: (readonly [string, Record<string, unknown>])[]): Metas {
  // In a plain object, a key such as `constructor` would find an inherited member. Entries a, b, a
  // end as two metas under a and one under b.
  const metas = new Map<string, Metas[string]>();
  for (const [key, meta] of entries) {
    const known = metas.get(key);
    if (known) known.metas.push(meta);
    else metas.set(key, { metas: [meta] });
  }
  return Object.fromEntries(metas);
}
