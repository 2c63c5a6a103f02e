/*
 * Speaks the channel protocol with one client over its WebSocket. Each frame is read into a push
 * and handed to `hear`, which joins, leaves or uses a channel, while rooms and row changes write
 * back through the channel's own send functions. The map `channels` is the shared state: a channel
 * counts only while it is the one stored under its topic, and code that has waited checks this
 * before it goes on. A join is stored at once but opened asynchronously, and other messages for it
 * wait until then.
 */
import { randomUUID } from 'node:crypto';
import type { WebSocket } from 'ws';
import type { Claims } from '../database.ts';
import type { Changes, ChangesRequest } from './changes.ts';
import { type Channel, everything, type Rights, viewerOf } from './channel.ts';
import {
  type Broadcast,
  type Push,
  readFrame,
  type Version,
  writeBroadcast,
  writeFrame,
} from './protocol.ts';
import type { Rooms } from './rooms.ts';

export interface Host {
  changes: Changes;
  rooms: Rooms;
  /** The claims of a token. Throws, with a reason for the client, when it isn't valid. */
  readToken(token: string): Promise<Claims>;
  /** What somebody may do in a private channel. */
  rightsIn(name: string, claims: Claims): Promise<Rights>;
}

interface Joined extends Channel {
  /**
   * Sent back when the channel closes, so that the client can tell which of its joins has ended.
   */
  joinRef: string | null;
  acknowledges: boolean;
  /** When it last changed its presence. */
  presenceCalls: number[];
  /** The token in use: an answer about an earlier one comes too late. */
  token: string;
  /** Until the client is let in. What it sends meanwhile waits. */
  opening?: Promise<void>;
  /**
   * Closes the channel when its token runs out; a token without `exp` sets none.
   */
  expiry?: ReturnType<typeof setTimeout>;
}

/** What a client asks of its channel. */
interface JoinConfig {
  private?: boolean;
  broadcast?: { self?: boolean; ack?: boolean };
  presence?: { key?: string; enabled?: boolean };
  postgres_changes?: ChangesRequest[];
  /**
   * With `wait`, a problem with the row changes refuses the whole join instead of being reported
   * in an open channel.
   */
  postgres_changes_options?: { wait?: boolean };
}

const maxChannels = 100;
const maxChangesRequests = 50;
/** Only broadcasts may be large. */
const maxPlainFrame = 64 * 1024;
/** What a client shows of itself goes to everybody in the channel, again with each who comes or changes. */
const maxPresence = 4096;
/** The hosted service's limit: what would end a channel there ends it here. */
const maxPresenceCalls = 5;
/**
 * In milliseconds; a sixth presence call within these 30 seconds closes the channel.
 */
const presenceWindow = 30_000;
/** A client this far behind has stopped reading; it catches up by connecting again. */
const maxUnsent = 16 * 1024 * 1024;
/**
 * Node keeps timer delays in 32 signed bits and fires almost at once when given more. This is
 * about 24.8 days.
 */
const longestTimer = 2 ** 31 - 1;

const reasonOf = (error: unknown) => (error instanceof Error ? error.message : String(error));

/** Serves one client: its channels, until the socket closes. */
export function serveConnection(socket: WebSocket, version: Version, apiKey: string, host: Host) {
  const channels = new Map<string, Joined>();
  let lastHeard = Date.now();

  // Frames for a socket that isn't open are dropped silently, so callers needn't check.
  function write(frame: string | Buffer) {
    if (socket.readyState !== socket.OPEN) return;
    if (socket.bufferedAmount > maxUnsent) socket.terminate();
    else socket.send(frame);
  }

  // Repeats the references of the push, by which the client pairs the answer with its question.
  function reply({ topic, ref, joinRef }: Push, status: 'ok' | 'error', response: unknown = {}) {
    write(writeFrame(version, topic, 'phx_reply', JSON.stringify({ status, response }), ref, joinRef));
  }

  /** Tells the client about its channel itself: that row changes flow, or why it ends. */
  function sendSystem(channel: Joined, extension: string, status: 'ok' | 'error', message: string) {
    channel.send('system', JSON.stringify({ extension, status, message, channel: channel.name }));
  }

  // Tells the client nothing. The comparison makes a second call harmless and keeps a late call
  // for a replaced channel from removing its successor under the same topic.
  function drop(channel: Joined) {
    if (channels.get(channel.topic) !== channel) return;
    channels.delete(channel.topic);
    clearTimeout(channel.expiry);
    host.changes.unfollow(channel);
    host.rooms.leave(channel);
  }

  // The reason goes out first, while the channel still exists for the client; `phx_close` comes
  // last.
  function close(channel: Joined, problem?: string) {
    if (channels.get(channel.topic) !== channel) return;
    if (problem) sendSystem(channel, 'system', 'error', problem);
    drop(channel);
    write(writeFrame(version, channel.topic, 'phx_close', '{}', channel.joinRef, channel.joinRef));
  }

  // Stores a new viewer object each time, even for equal claims; `checkRights` relies on that to
  // notice a change.
  function setViewer(channel: Joined, claims: Claims) {
    channel.viewer = viewerOf(claims);
    clearTimeout(channel.expiry);
    if (!claims.exp) return;
    // `exp` is in seconds: 90 seconds left give 90,000 ms. A time already past becomes 0, and the
    // channel closes in a later turn.
    const left = claims.exp * 1000 - Date.now();
    channel.expiry = setTimeout(
      () => close(channel, 'Token has expired 0 seconds ago'),
      Math.min(Math.max(left, 0), longestTimer),
    );
  }

  function join(push: Push) {
    const { topic, payload, joinRef } = push;
    const config: JoinConfig = payload.config ?? {};
    const before = channels.get(topic);
    // Joining a topic again replaces the earlier channel. This happens before the count below, so
    // a client with 100 channels can still rejoin one of them.
    if (before) close(before);
    const name = topic.replace(/^realtime:/i, '');
    // An unchanged topic lacks the prefix, and `realtime:` alone leaves an empty name.
    if (name === topic || !name) {
      return reply(push, 'error', { reason: 'TopicNameRequired: You must provide a topic name' });
    }
    if (channels.size >= maxChannels) {
      return reply(push, 'error', { reason: 'ChannelRateLimitReached: Too many channels' });
    }

    const token = String(payload.access_token || apiKey);
    // The viewer and the rights are provisional: `open` sets the real ones, and other messages for
    // the channel wait for it.
    const channel: Joined = {
      topic,
      name,
      joinRef,
      token,
      isPrivate: config.private === true,
      viewer: viewerOf({ role: 'anon' }),
      rights: everything,
      acknowledges: config.broadcast?.ack === true,
      presenceCalls: [],
      echoesBroadcasts: config.broadcast?.self === true,
      presenceKey: config.presence?.key ? String(config.presence.key).slice(0, 200) : randomUUID(),
      followsPresence: config.presence?.enabled === true,
      send: (event, text) => write(writeFrame(version, topic, event, text)),
      sendBroadcast: (broadcast) => {
        const frame = writeBroadcast(version, topic, broadcast);
        // `writeBroadcast` may yield no frame for this protocol version; the client then gets
        // nothing.
        if (frame) write(frame);
      },
    };
    // Stored before the first answer arrives, so that messages sent right after the join find the
    // channel and wait for it.
    channels.set(topic, channel);
    channel.opening = open(channel, push).finally(() => {
      channel.opening = undefined;
    });
    return channel.opening;
  }

  /** Lets a client into its channel, or refuses it. */
  async function open(channel: Joined, push: Push) {
    const { name, topic } = channel;
    const config: JoinConfig = push.payload.config ?? {};
    const isCurrent = () => channels.get(topic) === channel;
    // Stays silent when the client has left or joined anew, since the refusal would concern a
    // channel that is gone.
    const refuse = (reason: string) => {
      if (!isCurrent()) return;
      drop(channel);
      reply(push, 'error', { reason });
    };

    try {
      const claims = await host.readToken(channel.token);
      if (!isCurrent()) return;
      setViewer(channel, claims);
      if (channel.isPrivate) {
        // Must follow `setViewer`, because the rights are asked for the viewer's claims.
        channel.rights = await host.rightsIn(name, channel.viewer.claims);
        if (!channel.rights.hears.length) return refuse(`Unauthorized: ${notAllowed(channel)}`);
      }
    } catch (error) {
      return refuse(reasonOf(error));
    }

    const requests = Array.isArray(config.postgres_changes) ? config.postgres_changes : [];
    if (requests.length > maxChangesRequests) {
      return refuse(`TooManyChanges: at most ${maxChangesRequests} in one channel`);
    }
    // If the client leaves during this wait, `drop` has already unfollowed, perhaps before the
    // subscriptions were filed. Hence the second `unfollow` below.
    const { ids, problem } = requests.length ? await host.changes.follow(channel, requests) : { ids: [] };
    // The client may have left while the database answered.
    if (!isCurrent() || socket.readyState !== socket.OPEN) return host.changes.unfollow(channel);
    if (problem && config.postgres_changes_options?.wait) {
      return refuse(`RealtimeDisabledForConfiguration: ${problem}`);
    }
    // Requests and ids are paired by position; row changes later carry these ids.
    reply(push, 'ok', { postgres_changes: requests.map((request, i) => ({ ...request, id: ids[i] })) });
    if (problem) sendSystem(channel, 'postgres_changes', 'error', problem);
    else if (requests.length) sendSystem(channel, 'postgres_changes', 'ok', 'Subscribed to PostgreSQL');
    // Last, so the client has its reply before the room can send it anything.
    host.rooms.join(channel);
  }

  /** Goes on with another token; everything from here on follows its rights. */
  async function renew(channel: Joined, token: string) {
    // Set before waiting: if a second token arrives meanwhile, the answer about the first no
    // longer matches and is ignored, whether good or bad.
    channel.token = token;
    try {
      const claims = await host.readToken(token);
      if (channel.token !== token) return;
      // Another person must not use the rights of the one before while the new ones are being
      // fetched.
      if (claims.sub !== channel.viewer.claims.sub && channel.isPrivate) {
        channel.rights = { hears: [], sends: [] };
      }
      setViewer(channel, claims);
      await checkRights(channel);
    } catch (error) {
      if (channel.token === token) close(channel, reasonOf(error));
    }
  }

  /** Policies may have changed their mind since the channel was joined. */
  async function checkRights(channel: Joined) {
    if (!channel.isPrivate) return;
    const { viewer } = channel;
    const rights = await host.rightsIn(channel.name, viewer.claims);
    // The viewer was replaced during the wait, so these rights belong to the earlier one.
    if (channel.viewer !== viewer) return;
    channel.rights = rights;
    // Who may no longer send presence must not stay visible with what was tracked before.
    if (!rights.sends.includes('presence')) host.rooms.untrack(channel);
    if (!rights.hears.length) close(channel, notAllowed(channel));
  }

  function broadcast(channel: Joined, push: Push, message: Broadcast) {
    const error = message.persist
      ? 'persist_not_supported'
      : channel.rights.sends.includes('broadcast')
        ? null
        : 'unauthorized';
    if (!error) host.rooms.broadcast(channel, message, channel);
    // Without `ack`, the sender hears nothing, not even of a refusal.
    if (channel.acknowledges) reply(push, error ? 'error' : 'ok', error ? { error } : {});
  }

  function presence(channel: Joined, push: Push) {
    const { event, payload } = push.payload;
    if (!channel.rights.sends.includes('presence')) return reply(push, 'error');
    const now = Date.now();
    // Calls at 0, 5, 10, 15 and 20 seconds pass; a sixth at 25 closes the channel, while at 31 the
    // first has dropped out and it passes. Calls that are refused further down count too.
    channel.presenceCalls = [...channel.presenceCalls.filter((at) => at > now - presenceWindow), now];
    if (channel.presenceCalls.length > maxPresenceCalls) {
      reply(push, 'error');
      return close(channel, 'ClientPresenceRateLimitReached: Client presence rate limit exceeded');
    }
    if (event === 'untrack') host.rooms.untrack(channel);
    else if (event !== 'track') return reply(push, 'error');
    else if (!isObject(payload))
      return reply(push, 'error', { reason: 'Presence track payload must be a map' });
    else if (JSON.stringify(payload).length > maxPresence) {
      return reply(push, 'error', { reason: 'Presence track payload too large' });
    } else {
      // Whom an entry names is not the sender's to choose.
      const { sub = null } = channel.viewer.claims;
      // For `sub` `u1`, a sent `user_id` of `u2` becomes `u1`, and null without a `sub`; a payload
      // without the field gets none.
      host.rooms.track(channel, 'user_id' in payload ? { ...payload, user_id: sub } : payload);
    }
    reply(push, 'ok');
  }

  // Heartbeats, joins and leaves don't wait for a channel that is still opening, so a client can
  // leave before it was let in.
  async function hear(push: Push) {
    const { topic, event, payload } = push;
    if (event === 'heartbeat') return reply(push, 'ok');
    if (event === 'phx_join') return join(push);
    const channel = channels.get(topic);
    if (event === 'phx_leave') {
      if (channel) drop(channel);
      reply(push, 'ok');
      if (channel) write(writeFrame(version, topic, 'phx_close', '{}', channel.joinRef, channel.joinRef));
      return;
    }
    if (channel?.opening) await channel.opening;
    // Looked up again, because the opening may have ended in a refusal or another join may have
    // taken the topic.
    if (!channel || channels.get(topic) !== channel) {
      return reply(push, 'error', { reason: 'unmatched topic' });
    }
    if (event === 'access_token') return renew(channel, String(payload.access_token ?? apiKey));
    if (push.broadcast) return broadcast(channel, push, push.broadcast);
    if (event === 'presence') return presence(channel, push);
    reply(push, 'error', { reason: `unknown event ${event}` });
  }

  socket.on('message', async (data, isBinary) => {
    lastHeard = Date.now();
    try {
      const push = readFrame(data as Buffer, isBinary);
      // Checked after reading, since only then is it known whether the frame is a broadcast.
      if (!push.broadcast && (data as Buffer).length > maxPlainFrame) {
        reply(push, 'error', { reason: 'Payload too large' });
      } else await hear(push);
    } catch (error) {
      // One broken frame is no reason to end the other channels.
      console.warn('A live message could not be read.', reasonOf(error));
    }
  });
  socket.on('close', () => {
    // A Map allows entries to be deleted while it is walked, which `drop` does here.
    for (const channel of channels.values()) drop(channel);
  });
  // Node throws an `error` event that nobody listens to, which could end the whole process.
  socket.on('error', () => socket.terminate());

  return {
    isSilent: (since: number) => lastHeard < since,
    // Closes with a handshake that gives the client code and reason; `terminate` cuts the
    // connection without one.
    end: (code: number, reason: string) => socket.close(code, reason),
    terminate: () => socket.terminate(),
    async checkRights() {
      for (const channel of channels.values()) await checkRights(channel);
    },
  };
}

export type Connection = ReturnType<typeof serveConnection>;

/**
 * The first test is for null, whose `typeof` is also `object`.
 */
const isObject = (value: unknown): value is Record<string, unknown> =>
  !!value && typeof value === 'object' && !Array.isArray(value);

const notAllowed = ({ name }: Channel) =>
  `You do not have permissions to read from this Channel topic: ${name}`;
