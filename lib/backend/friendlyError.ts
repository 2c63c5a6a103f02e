import { isOnline } from '@/lib/backend/connectivity';

// One wording for a lost connection, whatever the request, the system or the browser calls it.

export const NO_INTERNET = 'No internet connection';
export const NO_INTERNET_HINT = 'Check Wi-Fi or mobile data, then try again.';

const NETWORK_FAILURE = new RegExp(
  [
    'network request failed',
    'failed to fetch',
    'fetch failed',
    // Only as a word of its own: "Upload failed" has other causes.
    '\\bload failed',
    'unknownhost',
    'unable to resolve host',
    'internet connection appears to be offline',
    'err_internet_disconnected',
    'networkerror when attempting',
    'enetunreach',
    'econnrefused',
    'econnreset',
  ].join('|'),
  'i',
);

const CANCELLED =
  /aborterror|signal is aborted|operation was aborted|request has been canceled|request was cancelled|aborted by the user/i;

/** Phones say "fetch failed" of requests that were given up, too. */
const isConnectionLoss = (text: string) =>
  (NETWORK_FAILURE.test(text) && !CANCELLED.test(text)) || (!isOnline() && /abort/i.test(text));

const RAW_REFUSAL = /violates row-level security|^insert or update .* violates foreign key/;

/** Rules and keys have no words of their own. People meet them when a right, or a thing, went while they were at it. */
const plainRefusal = <Text extends string | undefined>(text: Text) =>
  RAW_REFUSAL.test(text ?? '') ? 'It is no longer there, or you may not do this.' : text;

/** The error as a person should read it: a lost connection or a row rule in plain words, anything else unchanged. */
export const friendlyError = (message?: string | null): string =>
  isConnectionLoss(message ?? '') ? `${NO_INTERNET}. ${NO_INTERNET_HINT}` : plainRefusal(message ?? '');

let installed = false;

/** From here on every alert goes through `friendlyAlert`. */
export function installFriendlyAlerts() {
  installed = true;
}

/**
 * What an alert should say; `null` when it should not show at all, because it only tells that a request was
 * given up (its screen was left, say).
 */
export function friendlyAlert(title?: string, message?: string): { title?: string; message?: string } | null {
  const text = `${title ?? ''} ${message ?? ''}`;
  if (!installed) return { title, message };
  if (isConnectionLoss(text)) return { title: NO_INTERNET, message: NO_INTERNET_HINT };
  if (CANCELLED.test(text)) {
    console.warn('[alert dropped]', title, message);
    return null;
  }
  return { title, message: plainRefusal(message) };
}
