import { randomBytes } from 'node:crypto';
import { createSocket } from 'node:dgram';
import { lookup } from 'node:dns/promises';
import { createServer } from 'turn-server';
import { isEverywhere, networkAddresses } from './address.ts';

/** Carries calls between people who must not learn each other's address. */
export interface Relay {
  url: string;
  /** Signs the credentials that the function "turn-credentials" hands out. */
  secret: string;
  stop(): Promise<void>;
}

type Peer = { peer: { ip: string; port: number } };
type Verdict = (allowed: boolean) => void;

/** Allocations outlive a closed window by minutes, and a room takes one for each person in it. */
const ALLOCATIONS_A_PERSON = 200;

/** A user name is "<when it runs out>:<the person's id>". */
const personOf = (username?: string | null) => username?.split(':')[1] ?? '';

/** The port that is asked for, or any free one when that is taken. */
function freePort(address: string, port: number): Promise<number> {
  return new Promise((resolve, reject) => {
    const probe = createSocket('udp4');
    probe.once('error', (error) => {
      probe.close();
      if (port) resolve(freePort(address, 0));
      else reject(error);
    });
    probe.bind(port, address, () => {
      const found = probe.address().port;
      probe.close(() => resolve(found));
    });
  });
}

async function addressOf(host: string): Promise<string> {
  if (isEverywhere(host)) return networkAddresses()[0] ?? '127.0.0.1';
  return host.includes(':') ? '127.0.0.1' : (await lookup(host, 4)).address;
}

/** Listens for UDP, under the number of the web server's port where it can. */
export async function startRelay(host: string, wantedPort: number): Promise<Relay> {
  const ip = await addressOf(host);
  const port = await freePort(ip, wantedPort);
  const secret = randomBytes(32).toString('hex');
  const options = {
    // With a plain object here, the user "__proto__" would get in.
    auth: { mechanism: 'long-term' as const, realm: 'vantiro', secret, credentials: Object.create(null) },
    relay: { ip, externalIp: ip },
    allowLoopback: true,
  };
  const server = createServer(options);

  // Only from one of our allocations to another: anything more would be a door into this machine's network.
  const ownPorts = new Map<number | undefined, string>();
  server.on('allocate', (_, { relayAddress, username }) =>
    ownPorts.set(relayAddress?.port, personOf(username)),
  );
  server.on('allocate:expired', (_, { relayAddress }) => ownPorts.delete(relayAddress?.port));
  const staysInside = ({ peer }: Peer, verdict: Verdict) =>
    verdict(peer.ip === ip && ownPorts.has(peer.port));
  server.on('beforePermission', ({ peer }: Peer, verdict: Verdict) => verdict(peer.ip === ip));
  server.on('beforeChannelBind', staysInside);
  server.on('beforeRelay', staysInside);
  server.on('beforeConnect', (_: Peer, verdict: Verdict) => verdict(false));
  // The library's own quota counts by user name, of which a person gets a new one each second.
  server.on('quota', (username: string, verdict: Verdict) => {
    const held = [...ownPorts.values()].filter((person) => person === personOf(username));
    verdict(held.length < ALLOCATIONS_A_PERSON);
  });
  server.on('error', (error) => console.error('[relay]', error.message));

  await new Promise((listening, failed) => {
    server.on('listening', listening);
    server.on('error', failed);
    server.listen([{ port, address: ip, transport: 'udp' }]);
  });
  return {
    url: `turn:${ip}:${port}?transport=udp`,
    secret,
    stop: () => new Promise((stopped) => server.stop(stopped)),
  };
}
