import { createClient, type RealtimeChannel } from '@supabase/supabase-js';
import { BACKEND_KEY, BACKEND_URL } from '@/lib/backend/config';
import { isOnline } from '@/lib/backend/connectivity';
import { noteServerDate } from '@/lib/backend/serverClock';
import { signalEndedSession, signalSuspension } from '@/lib/backend/suspension';
import type { Database } from '@/lib/database.types';
import * as kv from '@/platform/kv';

const REQUEST_TIMEOUT_MS = 25_000;
const UPLOAD_TIMEOUT_MS = 180_000;

/** Where the account service keeps its session on this phone. */
export const SESSION_KEY = `sb-${new URL(BACKEND_URL).hostname.split('.')[0]}-auth-token`;

type Target = string | URL | Request;

/** Every request of the client goes through here. A caller's own abort signal replaces the time limit. */
export async function fetchWithTimeout(target: Target, options?: RequestInit): Promise<Response> {
  const address = typeof target === 'string' ? target : 'href' in target ? target.href : target.url;
  const sentAt = Date.now();
  const reply = await (options?.signal
    ? fetch(target as RequestInfo, options)
    : fetchInTime(target, address, options));
  noteServerDate(reply.headers.get('date'), sentAt, Date.now());
  if ([401, 403].includes(reply.status) && address.includes('/rest/v1/')) checkRefusal(reply);
  return reply;
}

async function fetchInTime(target: Target, address: string, options?: RequestInit): Promise<Response> {
  const uploads = address.includes('/storage/v1/object') && (options?.method ?? 'GET') !== 'GET';
  const stop = new AbortController();
  const timer = setTimeout(() => stop.abort(), uploads ? UPLOAD_TIMEOUT_MS : REQUEST_TIMEOUT_MS);
  try {
    return await fetch(target as RequestInfo, { ...options, signal: stop.signal });
  } catch (error) {
    throw stop.signal.aborted || !isOnline() ? lineIsDown() : error;
  } finally {
    clearTimeout(timer);
  }
}

/**
 * Whoever waits is to hear of a line that doesn't answer, not of an aborted request. Without this code the client
 * would try a read three more times first: seven seconds while offline, and over a minute after a time-out.
 */
const lineIsDown = () => Object.assign(new TypeError('Network request failed'), { code: 'ABORT_ERR' });

/** Reads a copy beside the caller, who gets the reply at once. One that is no JSON signals nothing. */
function checkRefusal(reply: Response) {
  reply
    .clone()
    .json()
    .then((body) => {
      if (body?.code === 'PT403') signalSuspension();
      // Turning on two-step sign-in elsewhere ends the sessions that haven't passed it: they owe it and are over.
      if (body?.code === 'PT401' || body?.code === 'MFA01') signalEndedSession();
    })
    .catch(() => {});
}

export const supabase = createClient<Database>(BACKEND_URL, BACKEND_KEY, {
  auth: {
    storage: kv,
    storageKey: SESSION_KEY,
    autoRefreshToken: true,
    persistSession: true,
    // A link that carries a session would sign its reader in to the sender's account.
    detectSessionInUrl: false,
  },
  global: { fetch: fetchWithTimeout as typeof fetch },
});

// The client passes most changes of the token on, but not those after a second factor or a new password.
supabase.auth.onAuthStateChange((_event, session) => {
  // A connection that is down takes the token when it comes back.
  supabase.realtime.setAuth(session?.access_token ?? null).catch(() => {});
});
realtimeReady();

/** Resolves once the realtime connection holds the signed-in person's token. */
export async function realtimeReady(): Promise<void> {
  try {
    const { data } = await supabase.auth.getSession();
    if (data.session) await supabase.realtime.setAuth(data.session.access_token);
  } catch {
    // The client hands the token on by itself at its next renewal.
  }
}

/** Tells a refusal of a private channel from one that came before the token did. */
export function signedInRealtime(): boolean {
  const token = supabase.realtime.accessTokenValue;
  return !!token && token !== BACKEND_KEY;
}

/** Stops listening. When the backend doesn't hear of it, the channel ends with the connection. */
export function closeChannel(channel: RealtimeChannel): void {
  supabase.removeChannel(channel).catch(() => {});
}

/** A new channel of this name, after closing those that are still open under it. */
export function freshChannel(name: string): RealtimeChannel {
  for (const channel of supabase.getChannels()) {
    if (channel.topic === name || channel.topic === `realtime:${name}`) closeChannel(channel);
  }
  return supabase.channel(name);
}
