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
 * The address under which somebody reached this server, for links in mails. A request may claim any name for it,
 * so only this machine's own names count; for all others it is `PUBLIC_URL`, or the address it listens on.
 */
export function siteOf(request: Request, listensAt: string): string {
  const { protocol, host, hostname: name } = new URL(request.url);
  const own = [
    'localhost',
    hostname().toLowerCase(),
    `${hostname().toLowerCase()}.local`,
    ...addresses().map(({ address, family }) => (family === 'IPv6' ? `[${address}]` : address)),
  ];
  if (own.includes(name)) return `${protocol}//${host}`;
  return (process.env.PUBLIC_URL || listensAt).replace(/\/+$/, '');
}
