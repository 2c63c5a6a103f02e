import type { IncomingMessage } from 'node:http';
import { isIP } from 'node:net';
import { hostname, networkInterfaces } from 'node:os';

const addresses = () => Object.values(networkInterfaces()).flatMap((all) => all ?? []);

/** Whether a host to listen on means all addresses of this machine. */
export const isEverywhere = (host: string): boolean => host === '0.0.0.0' || host === '::';

/** Where others in the network find this machine. */
export const networkAddresses = (): string[] =>
  addresses()
    .filter(({ family, internal }) => family === 'IPv4' && !internal)
    .map(({ address }) => address);

/**
 * The address under which somebody reached this server, for links in mails: `PUBLIC_URL`. Without it, a request
 * may claim any name, so only this machine's own count, and only with the port that it listens on.
 */
export function siteOf(request: Request, listensAt: string): string {
  if (process.env.PUBLIC_URL) return process.env.PUBLIC_URL.replace(/\/+$/, '');
  const { protocol, host, port, hostname: name } = new URL(request.url);
  const own = [
    'localhost',
    hostname().toLowerCase(),
    `${hostname().toLowerCase()}.local`,
    ...addresses().map(({ address, family }) => (family === 'IPv6' ? `[${address}]` : address)),
  ];
  return own.includes(name) && port === new URL(listensAt).port ? `${protocol}//${host}` : listensAt;
}

let hasWarned = false;

/** Once, and only of a web server on this machine: from elsewhere anybody can claim to be one. */
function warnOfUnknownProxy(address: string) {
  if (hasWarned || networkOf(address)) return;
  hasWarned = true;
  console.warn(
    `\nWARNING: a web server on this machine passes requests on, and TRUSTED_PROXIES doesn't name it.\n` +
      `Until it does, NOTHING LIMITS a caller's sign-ups, mails and codes. Set TRUSTED_PROXIES=${address} (docs/server.md).\n`,
  );
}

/**
 * Where a request comes from. Each of the `TRUSTED_PROXIES` appends whom it heard it from; what stands before
 * that is only what the caller claims.
 */
export function callerOf({ socket, headers }: IncomingMessage): string | null {
  const trusted = (process.env.TRUSTED_PROXIES ?? '').split(',').map((proxy) => proxy.trim());
  const way = [...String(headers['x-forwarded-for'] ?? '').split(','), socket.remoteAddress ?? '']
    .map((address) => address.trim().replace(/^::ffff:(?=\d+\.)|%.*/gi, ''))
    .filter((address) => isIP(address));
  const nearest = way.at(-1);
  const isPassedOn = way.length > 1 || headers.forwarded || headers['x-real-ip'];
  if (isPassedOn && nearest && !trusted.includes(nearest)) warnOfUnknownProxy(nearest);
  return way.findLast((address) => !trusted.includes(address)) ?? way[0] ?? null;
}

/** Whom to count a caller as: one household has a whole IPv6 network. `null` for this machine, the operator's own. */
export function networkOf(caller: string | null): string | null {
  if (!caller || caller === '127.0.0.1' || caller === '::1') return null;
  if (isIP(caller) === 4) return caller;
  const [head = [], tail = []] = caller.split('::').map((half) => half.split(':').filter(Boolean));
  const groups = [...head, ...Array(8 - head.length - tail.length).fill('0'), ...tail];
  return groups
    .slice(0, 4)
    .map((group) => Number.parseInt(group, 16))
    .join(':');
}
