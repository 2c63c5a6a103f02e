/**
 * The frames of supabase-js. Version 1.0.0 writes an object, 2.0.0 an array and, for broadcasts, bytes.
 */
export type Version = '1.0.0' | '2.0.0';

/** Something a client sent. */
export interface Push {
  topic: string;
  event: string;
  /** The client's number for this push; the reply repeats it. */
  ref: string | null;
  /** The number of the join that this push belongs to. */
  joinRef: string | null;
  payload: Record<string, unknown>;
  /** What a `broadcast` carries, in place of a payload. */
  broadcast?: Broadcast;
}

/** A broadcast keeps its content as it came: it is passed on, never read. */
export interface Broadcast {
  event: string;
  content: Buffer;
  /** Whether the content is JSON; otherwise it is the sender's own bytes. */
  json: boolean;
  /** The sender asks for it to be stored, which this host doesn't do. */
  persist?: boolean;
}

const broadcastPush = 3;
const broadcastOut = 4;

/** Reads a frame; throws when it is broken. */
export function readFrame(data: Buffer, isBinary: boolean): Push {
  if (isBinary) return readBroadcast(data);
  const frame = JSON.parse(data.toString());
  const [joinRef, ref, topic, event, payload] = Array.isArray(frame)
    ? frame
    : [frame?.join_ref, frame?.ref, frame?.topic, frame?.event, frame?.payload];
  if (typeof topic !== 'string' || typeof event !== 'string')
    throw new Error('A frame needs topic and event.');
  return {
    topic,
    event,
    ref: ref ?? null,
    joinRef: joinRef ?? null,
    payload: payload && typeof payload === 'object' ? payload : {},
    ...(event === 'broadcast' && { broadcast: toBroadcast(payload) }),
  };
}

function readBroadcast(data: Buffer): Push {
  if (data[0] !== broadcastPush || data.length < 7) throw new Error('Unknown binary frame.');
  let at = 7;
  const [joinRef, ref, topic, event, meta] = [1, 2, 3, 4, 5].map((size) => {
    const end = at + data[size]!;
    if (end > data.length) throw new Error('Binary frame ends early.');
    const text = data.toString('utf8', at, end);
    at = end;
    return text;
  }) as [string, string, string, string, string];
  const broadcast: Broadcast = {
    event,
    content: data.subarray(at),
    json: data[6] === 1,
    persist: !!(meta && JSON.parse(meta).persist),
  };
  return { topic, event: 'broadcast', ref: ref || null, joinRef: joinRef || null, payload: {}, broadcast };
}

/** The broadcast of a text frame: `{ type, event, payload }`. */
function toBroadcast(message?: { event?: string; payload?: unknown; persist?: unknown }): Broadcast {
  return {
    event: String(message?.event ?? ''),
    content: Buffer.from(JSON.stringify(message?.payload ?? {})),
    json: true,
    persist: !!message?.persist,
  };
}

/** Writes a text frame around a payload that is JSON already, so that many receivers share one text. */
export function writeFrame(
  version: Version,
  topic: string,
  event: string,
  payload: string,
  ref: string | null = null,
  joinRef: string | null = null,
): string {
  return version === '2.0.0'
    ? `[${JSON.stringify(joinRef)},${JSON.stringify(ref)},${JSON.stringify(topic)},"${event}",${payload}]`
    : `{"topic":${JSON.stringify(topic)},"event":"${event}","payload":${payload},"ref":${JSON.stringify(ref)},"join_ref":${JSON.stringify(joinRef)}}`;
}

/** Writes a broadcast. Null when this version can't carry it: 1.0.0 knows no bytes. */
export function writeBroadcast(
  version: Version,
  topic: string,
  { event, content, json }: Broadcast,
): string | Buffer | null {
  const topicBytes = Buffer.from(topic);
  const eventBytes = Buffer.from(event);
  if (version === '2.0.0' && topicBytes.length < 256 && eventBytes.length < 256) {
    const head = Buffer.from([broadcastOut, topicBytes.length, eventBytes.length, 0, json ? 1 : 0]);
    return Buffer.concat([head, topicBytes, eventBytes, content]);
  }
  if (!json) return null;
  const payload = `{"type":"broadcast","event":${JSON.stringify(event)},"payload":${content}}`;
  return writeFrame(version, topic, 'broadcast', payload);
}
