import { hostname, networkInterfaces } from 'node:os';

/**
 * The address under which somebody reached this server, for links in mails. A request may claim any name for it,
 * so only this machine's own names count; for all others it is `PUBLIC_URL`, or the address it listens on.
 */
export function siteOf(request: Request, listensAt: string): string {
  const { protocol, host, hostname: name } = new URL(request.url);
  const addresses = Object.values(networkInterfaces()).flatMap((all) => all ?? []);
  const own = [
    'localhost',
    hostname().toLowerCase(),
    `${hostname().toLowerCase()}.local`,
    ...addresses.map(({ address, family }) => (family === 'IPv6' ? `[${address}]` : address)),
  ];
  if (own.includes(name)) return `${protocol}//${host}`;
  return (process.env.PUBLIC_URL || listensAt).replace(/\/+$/, '');
}
