import type { Claims } from '../database.ts';
import type { Broadcast } from './protocol.ts';

type Kind = 'broadcast' | 'presence';

/** Which kinds of messages somebody hears and sends in a channel. */
export interface Rights {
  hears: Kind[];
  sends: Kind[];
}

/** A public channel is open to everybody with a key. */
export const everything: Rights = { hears: ['broadcast', 'presence'], sends: ['broadcast', 'presence'] };

/** Whose eyes a channel sees with. Equal texts have equal rights. */
interface Viewer {
  claims: Claims;
  text: string;
}

export function viewerOf(claims: Claims): Viewer {
  const { exp: _exp, iat: _iat, ...identity } = claims;
  return { claims: identity, text: JSON.stringify(identity) };
}

/** One client in one topic. */
export interface Channel {
  /** As the client writes it: `realtime:` and the name. */
  topic: string;
  name: string;
  isPrivate: boolean;
  viewer: Viewer;
  rights: Rights;
  echoesBroadcasts: boolean;
  presenceKey: string;
  followsPresence: boolean;
  /** Sends an event whose payload is written as JSON already. */
  send(event: string, payload: string): void;
  sendBroadcast(broadcast: Broadcast): void;
}
