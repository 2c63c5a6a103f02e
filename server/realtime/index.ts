/*
 * Attaches live events to an HTTP server it is given: WebSocket upgrades at one path become
 * connections, and the returned `fetch` takes broadcasts by plain POST. Connections reach the
 * rooms, the row changes, token reading and rights through `host`; the HTTP route and the
 * database's `realtime_send` notification broadcast into those same rooms. A timer walks the set
 * of open connections to drop silent ones and check rights again. `stop` gives up the timer, the
 * upgrade listener and the subscriptions.
 */
import type { IncomingMessage, Server } from 'node:http';
import type { Duplex } from 'node:stream';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { WebSocketServer } from 'ws';
import type { Claims, Database } from '../database.ts';
import { openChanges } from './changes.ts';
import { everything, type Rights, viewerOf } from './channel.ts';
import { type Connection, type Host, serveConnection } from './connection.ts';
import type { Broadcast } from './protocol.ts';
import { openRooms } from './rooms.ts';

interface RealtimeOptions {
  httpServer: Server;
  database: Database;
  /** The claims of a token or secret key; throws when it isn't valid. */
  verifyToken: (token: string) => Claims | Promise<Claims>;
}

export interface Realtime {
  /** Answers `/realtime/v1/api/…`: broadcasts sent without a socket. */
  fetch(request: Request): Promise<Response>;
  stop(): Promise<void>;
}

/**
 * 3,145,728 bytes, for one WebSocket message and for the body of an HTTP broadcast alike.
 */
const maxFrameBytes = 3 * 1024 * 1024;
const MOST_BROADCASTS = 100;
/** Clients send a heartbeat every 25 seconds. */
const silenceAllowed = 60_000;
const sweepEvery = 15_000;
/** In a crowd each waits longer for their turn, and the database keeps its time for messages. */
const checkedEachSweep = 100;

/** Live events at `/realtime/v1`: row changes, broadcasts and presence, as supabase-js speaks them. */
export async function attachRealtime({
  httpServer,
  database,
  verifyToken,
}: RealtimeOptions): Promise<Realtime> {
  const connections = new Set<Connection>();
  // Clients join again by themselves, and then read what they may have missed.
  const restart = () => {
    for (const connection of connections) connection.end(1012, 'Please connect again.');
  };
  const changes = await openChanges(database, restart);
  const rooms = openRooms();

  const host: Host = {
    changes,
    rooms,
    async readToken(token) {
      // Signing out leaves the client with its public key.
      if (token.startsWith('sb_publishable_')) return { role: 'anon' };
      try {
        return await verifyToken(token);
      } catch (error) {
        // The token has failed already; its `exp` is read only to word the error, never to let it
        // in.
        const late = secondsSinceExpiry(token);
        if (late !== null) throw new Error(`InvalidJWTExpiration: Token has expired ${late} seconds ago`);
        throw new Error(`JwtSignatureError: ${error instanceof Error ? error.message : error}`);
      }
    },
    async rightsIn(name, claims) {
      const [row] = await database.query<{ rights: Rights }>(
        'select realtime_host.channel_rights($1, $2::text::jsonb) as rights',
        [name, JSON.stringify(claims)],
      );
      return row!.rights;
    },
  };

  const sockets = new WebSocketServer({ noServer: true, maxPayload: maxFrameBytes });
  const upgrade = (request: IncomingMessage, socket: Duplex, head: Buffer) => {
    // Nobody else hears this socket's errors any more, and an unheard one ends the whole server.
    socket.on('error', () => socket.destroy());
    const target = request.url ?? '';
    // `new URL` throws on a target like `//`, and a throw in this listener would be an uncaught
    // exception.
    if (!URL.canParse(target, 'http://localhost')) return void socket.destroy();
    const { pathname, searchParams } = new URL(target, 'http://localhost');
    if (pathname !== '/realtime/v1/websocket') {
      // Another listener may own this path, so the socket is left to it. Without one nobody would
      // close it, since Node leaves upgraded sockets to the listeners.
      if (httpServer.listenerCount('upgrade') === 1) socket.destroy();
      return;
    }
    const apiKey = searchParams.get('apikey');
    if (!apiKey) return void socket.end('HTTP/1.1 401 Unauthorized\r\nConnection: close\r\n\r\n');
    sockets.handleUpgrade(request, socket, head, (client) => {
      const version = searchParams.get('vsn') === '2.0.0' ? '2.0.0' : '1.0.0';
      const connection = serveConnection(client, version, apiKey, host);
      connections.add(connection);
      client.on('close', () => connections.delete(connection));
    });
  };
  httpServer.on('upgrade', upgrade);

  let sweeping = false;
  const sweep = setInterval(async () => {
    // This stands before the `sweeping` test so that silent clients are dropped even while a slow
    // round of rights checks is still running.
    for (const connection of connections)
      if (connection.isSilent(Date.now() - silenceAllowed)) connection.terminate();
    if (sweeping) return;
    // With 250 connections the rounds take 1 to 100, 101 to 200, then 201 to 250 and 1 to 50
    // again. The loop runs over a copy because it reorders the set; a connection that closed
    // meanwhile fails the `delete` and isn't put back.
    sweeping = true;
    // One after the other, so that live messages get their turn in between.
    for (const connection of [...connections].slice(0, checkedEachSweep)) {
      // To the end of the line.
      if (connections.delete(connection)) connections.add(connection);
      // A rejection must not leave the loop, or `sweeping` would stay true and rights would not be
      // checked again.
      await connection
        .checkRights()
        .catch((error) => console.error('The rights in a channel could not be checked.', error.stack));
      // The embedded database answers without letting sockets be heard in between.
      await nextTurn();
    }
    sweeping = false;
  }, sweepEvery);

  // `realtime.send` leaves the broadcast in realtime.messages; what was sent before this start is past.
  await database.query(`delete from realtime.messages where event is not null`);
  const stopHearing = await database.listen('realtime_send', async (id) => {
    // The notification brings only an id. Deleting and reading in one statement means a row is
    // broadcast once at most.
    const [sent] = await database.query<{ topic: string; event: string; content: string; private: boolean }>(
      `delete from realtime.messages where id = $1::text::uuid
       returning topic, event, coalesce(payload, '{}')::text as content, private`,
      [id],
    );
    if (!sent) return;
    const { topic: name, event, content, private: isPrivate } = sent;
    rooms.broadcast({ name, isPrivate }, { event, content: Buffer.from(content), json: true });
  });

  // Tells whether the sender may broadcast, not whether anybody heard it. Only a private channel
  // costs a query.
  async function send(claims: Claims, name: string, isPrivate: boolean, broadcast: Broadcast) {
    const rights = isPrivate ? await host.rightsIn(name, viewerOf(claims).claims) : everything;
    if (rights.sends.includes('broadcast')) rooms.broadcast({ name, isPrivate }, broadcast);
    return rights.sends.includes('broadcast');
  }

  return {
    async fetch(request) {
      const { pathname, searchParams } = new URL(request.url);
      const problem = (status: number, error: string) => Response.json({ error }, { status });
      // `/api/broadcast/hall/events/wave` gives `hall` and `wave`. Decoding comes after the split,
      // so an encoded slash stays inside its part; without a match both are undefined.
      const [, single, event] = (pathname.match(/\/api\/broadcast\/([^/]+)\/events\/([^/]+)$/) ?? []).map(
        decodePart,
      );
      if (request.method !== 'POST' || (!single && !pathname.endsWith('/api/broadcast')))
        return problem(404, 'Not found');
      const token =
        request.headers.get('authorization')?.replace(/^Bearer\s+/i, '') ||
        request.headers.get('apikey') ||
        searchParams.get('apikey');
      const claims = await host.readToken(token ?? '').catch(() => null);
      // A signed-in user or the service role may go on; a publishable key reads as `anon` without
      // a `sub` and ends here.
      if (!claims?.sub && claims?.role !== 'service_role') return problem(401, 'Unauthorized');
      const content = Buffer.from(await request.arrayBuffer());
      if (content.length > maxFrameBytes) return problem(413, 'Payload too large');

      if (single) {
        if ([...searchParams.keys()].some((key) => key.startsWith('persist')))
          return problem(400, 'Broadcasts are not stored here.');
        const json = !request.headers.get('content-type')?.includes('octet-stream');
        // `writeBroadcast` splices this content unparsed into text frames, so invalid JSON would
        // break the receiver's whole frame.
        if (json && !isJson(content.toString())) return problem(422, 'The payload is not valid JSON.');
        const isPrivate = searchParams.get('private') === 'true';
        const sent = await send(claims, single, isPrivate, { event: event!, content, json });
        return sent ? new Response(null, { status: 202 }) : problem(403, 'Unauthorized');
      }

      const messages = isJson(content.toString()) ? JSON.parse(content.toString())?.messages : null;
      // The whole batch is looked at before the first message is sent, so a malformed one stops
      // them all.
      if (!Array.isArray(messages) || messages.some((message) => !message?.topic || !message?.event))
        return problem(422, 'Every message needs topic and event.');
      if (messages.length > MOST_BROADCASTS) return problem(413, 'Too many messages.');
      for (const { topic, event, payload, private: isPrivate } of messages) {
        const message = {
          event: String(event),
          content: Buffer.from(JSON.stringify(payload ?? {})),
          json: true,
        };
        // The result is not looked at: a message its sender may not broadcast is dropped, and the
        // answer is still 202.
        await send(claims, String(topic), isPrivate === true, message);
      }
      return new Response(null, { status: 202 });
    },

    // New sockets and sweeps end first, then clients are asked to leave; whoever is still
    // connected once both subscriptions have closed is cut off. The HTTP server stays open for its
    // owner.
    async stop() {
      clearInterval(sweep);
      httpServer.off('upgrade', upgrade);
      restart();
      await changes.close();
      await stopHearing();
      for (const connection of connections) connection.terminate();
    },
  };
}

function decodePart(text: string): string {
  try {
    // A stray percent sign, as in `100%`, makes this throw; the part is then used as written.
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}

function isJson(text: string): boolean {
  try {
    JSON.parse(text);
    return true;
  } catch {
    return false;
  }
}

/** How long a token has been out of date; null when that isn't what is wrong with it. */
function secondsSinceExpiry(token: string): number | null {
  try {
    const { exp } = JSON.parse(Buffer.from(token.split('.')[1] ?? '', 'base64url').toString());
    const late = Math.floor(Date.now() / 1000 - exp);
    // An `exp` of 1000 read at 1042.7 gives 42. Without `exp` the sum is NaN, which fails the
    // comparison and yields null.
    return late >= 0 ? late : null;
  } catch {
    return null;
  }
}
