import type { ImperativeRouter } from 'expo-router';
import { Linking } from 'react-native';
import { FORMER_APP_SITES, SITE, SITES } from '@/lib/backend/config';
import { showAlert } from '@/lib/feedback/alerts';
import { pageOrigin } from '@/platform/device';

export { SITE };
export const APP_URL = `${SITE}/app`;

const hostsOf = (addresses: string[]) =>
  addresses.flatMap((address) => {
    const host = address
      .replace(/^https?:\/\//i, '')
      .replace(/^www\./i, '')
      .toLowerCase();
    return [host, `www.${host}`];
  });

/** Only what lies under "/app" on these hosts belongs to the app; the rest is the web site's. */
const siteHosts = hostsOf(SITES);
/** Earlier homes of the web app, where every path is the app's. */
const appHosts = hostsOf(FORMER_APP_SITES);

export const appLink = (path: string) => `${APP_URL}${path.startsWith('/') ? '' : '/'}${path}`;
export const messageLink = (conversationId: string, messageId: string) =>
  `${APP_URL}/chat/${conversationId}?msg=${messageId}`;
/** Where payment services send the person back to. */
export const paymentReturnUrl = () =>
  pageOrigin ? `${pageOrigin}/payment-return` : 'ombrivane://payment-return';

/** One spelling for every in-app path: no route groups, no doubled or closing slashes. */
function cleanPath(text: string) {
  const [before = '', ...rest] = text.split('?');
  const query = rest.join('?');
  let path = before
    .replaceAll('/(app)', '')
    .replaceAll('/(auth)', '')
    .replace(/\/index$/, '')
    .replace(/\/{2,}/g, '/');
  if (!path.startsWith('/')) path = `/${path}`;
  if (path.length > 1) path = path.replace(/\/$/, '');
  return query ? `${path}?${query}` : path;
}

/** The screen of this app that a link stands for; `null` for every other text. */
export function inAppPath(text: string | null | undefined): string | null {
  const link = (text ?? '').trim();
  if (link.startsWith('/')) return cleanPath(link);
  const own = /^(?:ombrivane|tolvek):\/\/([\s\S]*)$/i.exec(link);
  if (own) return cleanPath(`/${own[1]}`);
  const web = /^https?:\/\/([^/?#]*)([^?#]*)(\?[^#]*)?/i.exec(link);
  if (!web) return null;
  const host = web[1]!.toLowerCase();
  const path = web[2] || '/';
  const query = web[3] ?? '';
  if (siteHosts.includes(host)) {
    if (path !== '/app' && !path.startsWith('/app/')) return null;
    return cleanPath((path.slice('/app'.length) || '/') + query);
  }
  return appHosts.includes(host) ? cleanPath(path + query) : null;
}

/** A shared address as a browser brings it: the screen's own path stands behind "/app". */
export const sharedPath = (path: string): string => path.replace(/^\/app(\/|(?=[?#]|$))/, '/');

/** The message that a link points at; `null` when it is no link to a message. */
export function parseMessageLink(url: string): { conversationId: string; messageId: string } | null {
  const match = /^\/chat\/([^/?#]+)\?(?:[^#]*&)?msg=([^&#]+)/.exec(inAppPath(url) ?? '');
  if (!match) return null;
  try {
    return { conversationId: decodeURIComponent(match[1]!), messageId: decodeURIComponent(match[2]!) };
  } catch {
    return null; // a broken percent escape
  }
}

/** The parts of a path as the router will read them: escapes decoded, "." and ".." resolved. */
function segmentsOf(link: string): string[] {
  const path = link.replace(/^[a-z][\w+.-]*:\/\//i, '/').replace(/^[/\\]+/, '/');
  try {
    return decodeURIComponent(new URL(path, 'http://app').pathname)
      .toLowerCase()
      .split(/[/\\]+/);
  } catch {
    return path.toLowerCase().split(/[/\\?]+/); // an address that cannot be read is judged as it stands
  }
}

/**
 * What a link may do when it comes from somebody else: a call would ring and switch on the microphone
 * without being asked, so no link opens one; rooms are joined only after a question.
 */
export function outsideLink(path: string): 'open' | 'ask' | 'refuse' {
  const segments = segmentsOf(path);
  const leadsTo = (name: string) =>
    segments.some((segment, i) => segment === name && Boolean(segments[i + 1]));
  if (leadsTo('call')) return 'refuse';
  return leadsTo('voice-room') || leadsTo('video-room') ? 'ask' : 'open';
}

/** Opens a path that a link named, as far as links may. */
export function openFromOutside(path: string, open: (path: string) => void) {
  const answer = outsideLink(path);
  if (answer === 'open') open(path);
  if (answer === 'ask') {
    showAlert('Join this room?', 'People in the room may hear or see you.', [
      { text: 'Cancel', style: 'cancel' },
      { text: 'Join', onPress: () => open(path) },
    ]);
  }
}

/** Hands an address to the browser or another app. On a phone that has none for it, nothing happens. */
export const openOutside = (address: string): Promise<unknown> => Linking.openURL(address).catch(() => {});

/** Opens a link from a message, a code or a profile: inside the app where it is ours, else outside. */
export function openLink(url: string, router: Pick<ImperativeRouter, 'push'>) {
  const path = inAppPath(url);
  if (path) openFromOutside(path, (target) => router.push(target));
  // Only what a browser, a mail or a phone app takes; other schemes reach into the phone.
  else if (/^(https?|mailto|tel|sms):/i.test(url.trim())) openOutside(url.trim());
}
