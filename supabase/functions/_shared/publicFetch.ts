import { lookup } from 'node:dns/promises';
import { request as requestPlain } from 'node:http';
import { request as requestSecure } from 'node:https';
import { isIP } from 'node:net';
import { Refusal } from './serve.ts';

// Fetches addresses that people type in. Whoever runs the backend has neighbours that no stranger may reach
// through it: routers, databases, a cloud's own services.

export interface PublicReply {
  /** Where the last redirect led. */
  url: string;
  status: number;
  /** In lower case, without parameters. */
  type: string;
  /** The header as it came, for its character set. */
  contentType: string;
  /** At most as many as asked for. */
  body: Uint8Array;
  /** Whether more would have come. */
  cut: boolean;
}

export interface PublicFetchOptions {
  /** The types that the caller can use, as a request names them. */
  accept: string;
  mostBytes: number;
  timeoutMs?: number;
  /** Only tests reach for addresses of this machine. */
  isAllowed?: (address: string) => boolean;
}

const MOST_REDIRECTS = 5;

const PRIVATE_V4: [string, number][] = [
  ['0.0.0.0', 8],
  ['10.0.0.0', 8],
  ['100.64.0.0', 10],
  ['127.0.0.0', 8],
  ['169.254.0.0', 16],
  ['172.16.0.0', 12],
  ['192.0.0.0', 24],
  ['192.0.2.0', 24],
  ['192.168.0.0', 16],
  ['198.18.0.0', 15],
  ['198.51.100.0', 24],
  ['203.0.113.0', 24],
  ['224.0.0.0', 3],
];

const number = (address: string) => address.split('.').reduce((sum, part) => sum * 256 + Number(part), 0);

/** Whether an IP address lies in the open internet. */
export function isPublicAddress(address: string): boolean {
  if (isIP(address) === 4) {
    return !PRIVATE_V4.some(([start, bits]) => {
      const size = 2 ** (32 - bits);
      return Math.floor(number(address) / size) === Math.floor(number(start) / size);
    });
  }
  if (isIP(address) !== 6) return false;
  // Only what is handed out to the world, less the parts that carry or stand for other addresses.
  const [first = 0, second = 0] = address.split(':').map((part) => Number.parseInt(part || '0', 16));
  const isGlobal = first >= 0x2000 && first <= 0x3fff;
  return isGlobal && first !== 0x2002 && !(first === 0x2001 && (second < 0x200 || second === 0xdb8));
}

/** Gets a page or picture from the open internet, following redirects only as far as they stay there. */
export async function publicFetch(address: string, options: PublicFetchOptions): Promise<PublicReply> {
  const { timeoutMs = 10_000, isAllowed = isPublicAddress } = options;
  const signal = AbortSignal.timeout(timeoutMs);
  let url = address;
  for (let hop = 0; hop <= MOST_REDIRECTS; hop++) {
    const target = URL.canParse(url) ? new URL(url) : null;
    if (!target || !/^https?:$/.test(target.protocol) || target.username || target.password) {
      throw new Refusal('Only web addresses work here.');
    }
    const host = target.hostname.replace(/^\[|\]$/g, '');
    const found = await lookup(host, { all: true }).catch(() => []);
    const [first] = found;
    if (!first) throw new Refusal('That address could not be found.');
    if (!found.every((entry) => isAllowed(entry.address))) throw new Refusal('That address is not public.');
    const reply = await get(target, first, options, signal);
    if (typeof reply !== 'string') return reply;
    url = new URL(reply, target).href;
  }
  throw new Refusal('That address leads in circles.');
}

/** One request, to the very address that was checked. A text is where it redirects to. */
function get(
  target: URL,
  { address, family }: { address: string; family: number },
  { accept, mostBytes }: PublicFetchOptions,
  signal: AbortSignal,
): Promise<PublicReply | string> {
  return new Promise((resolve, reject) => {
    const send = target.protocol === 'https:' ? requestSecure : requestPlain;
    const headers = {
      accept,
      'accept-encoding': 'identity',
      'user-agent': 'Mozilla/5.0 (compatible; Vantiro)',
    };
    const request = send(
      target,
      {
        headers,
        signal,
        // A second look-up could give another address than the one that was checked.
        lookup: (_host, options, done) =>
          options.all ? done(null, [{ address, family }]) : done(null, address, family),
      },
      (reply) => {
        const { statusCode: status = 0, headers } = reply;
        if (status >= 300 && status < 400 && headers.location) {
          reply.destroy();
          resolve(headers.location);
          return;
        }
        const contentType = headers['content-type'] ?? '';
        const parts: Buffer[] = [];
        let size = 0;
        const finish = () => {
          const body = new Uint8Array(Buffer.concat(parts).subarray(0, mostBytes));
          const type = contentType.split(';')[0]!.trim().toLowerCase();
          resolve({ url: target.href, status, type, contentType, body, cut: size > mostBytes });
        };
        reply.on('data', (part: Buffer) => {
          parts.push(part);
          size += part.length;
          if (size <= mostBytes) return;
          finish();
          reply.destroy();
        });
        reply.on('end', finish);
        reply.on('error', reject);
      },
    );
    request.on('error', reject);
    request.end();
  });
}
