import { Buffer } from 'node:buffer';
import { createHash } from 'node:crypto';
import { adminClient } from '../_shared/clients.ts';
import { Refusal } from '../_shared/serve.ts';

/** Room for the longest post, even with every character escaped. */
const MOST_BYTES = 32_000;
const CHECK_VIOLATION = '23514';

/** A token is random and long, so a plain hash is enough to make the stored one useless. */
export const hashOf = (token: string) => createHash('sha256').update(token).digest('hex');

/** The fields of a request's JSON; none when it has none. Anybody can send one, so no more is read than can be meant. */
export async function readFields(request: Request): Promise<Record<string, unknown>> {
  const reader = request.body?.getReader();
  const parts: Uint8Array[] = [];
  let size = 0;
  for (let part = await reader?.read(); part?.value; part = await reader?.read()) {
    size += part.value.length;
    if (size > MOST_BYTES) throw new Refusal('This request is too large.', 413);
    parts.push(part.value);
  }
  try {
    return Object(JSON.parse(Buffer.concat(parts).toString()));
  } catch {
    // Whoever looks for a field says which one is missing.
    return {};
  }
}

/** A procedure that only the backend may call. What it refuses is passed on in its own words. */
export async function callProcedure(name: string, values: object): Promise<unknown> {
  const { data, error, status } = await adminClient().rpc(name, values);
  if (error?.code?.startsWith('PT')) throw new Refusal(error.message, status);
  if (error?.code === CHECK_VIOLATION)
    throw new Refusal('The name, the photo or the about text doesn’t fit.');
  if (error) throw error;
  return data;
}
