import { Buffer } from 'node:buffer';
import type { PublicReply } from './publicFetch.ts';
import { Refusal } from './serve.ts';

/** What the first bytes say; a server's own word for the type is often wrong and sometimes a lie. */
const SIGNATURES: [type: string, offset: number, mark: string][] = [
  ['jpeg', 0, '\xff\xd8\xff'],
  ['png', 0, '\x89PNG'],
  ['gif', 0, 'GIF8'],
  ['webp', 8, 'WEBP'],
  ['avif', 4, 'ftypavif'],
];

/** The picture in a reply, with its type as in `image/<type>`. */
export function pictureIn({ status, body, cut }: Pick<PublicReply, 'status' | 'body' | 'cut'>): {
  body: Uint8Array;
  type: string;
} {
  if (status < 200 || status > 299) throw new Refusal('That picture could not be loaded.');
  if (cut) throw new Refusal('That picture is too large.');
  const start = Buffer.from(body.subarray(0, 16)).toString('latin1');
  const type = SIGNATURES.find(([, offset, mark]) => start.startsWith(mark, offset))?.[0];
  if (!type) throw new Refusal('That link does not lead to a picture.');
  return { body, type };
}
