import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';

// What the server says about the site, following from its settings.

const { expo: app } = JSON.parse(readFileSync(join(import.meta.dirname, '../app.json'), 'utf8'));

const list = (text = '', between = ',') =>
  text
    .split(between)
    .map((part) => part.trim())
    .filter(Boolean);

/** A server, for requests and for sockets. */
function bothWays(address: string | undefined): string[] {
  if (!address || !URL.canParse(address)) return [];
  const { protocol, host } = new URL(address);
  const secure = protocol.endsWith('s:') ? 's' : '';
  return [`http${secure}://${host}`, `ws${secure}://${host}`];
}

/** What a page of the app may load: nothing from a host that a stranger names, and no script but its own. */
export function contentPolicy(page: string): string {
  const { EXPO_PUBLIC_SUPABASE_URL, EXPO_PUBLIC_EMOJI_URL, LIVEKIT_URL, MORE_CONNECT_SOURCES } = process.env;
  const backend = bothWays(EXPO_PUBLIC_SUPABASE_URL);
  const own = [
    "'self'",
    'blob:',
    'data:',
    ...backend.slice(0, 1),
    ...bothWays(EXPO_PUBLIC_EMOJI_URL).slice(0, 1),
  ];
  const scriptsInPage = [...page.matchAll(/<script[^>]*>(.*?)<\/script>/gs)]
    .filter(([, script]) => script)
    .map(([, script]) => `'sha256-${createHash('sha256').update(script!).digest('base64')}'`);
  return Object.entries({
    'default-src': own,
    'script-src': ["'self'", "'wasm-unsafe-eval'", ...scriptsInPage],
    'worker-src': ["'self'", 'blob:'],
    // The screens write their styles into the page.
    'style-src': ["'self'", "'unsafe-inline'"],
    'connect-src': [...own, ...backend.slice(1), ...bothWays(LIVEKIT_URL), ...list(MORE_CONNECT_SOURCES)],
    'frame-src': ["'none'"],
    'object-src': ["'none'"],
    'base-uri': ["'none'"],
    'form-action': ["'self'"],
    'frame-ancestors': ["'self'"],
  })
    .map(([rule, sources]) => `${rule} ${sources.join(' ')}`)
    .join('; ');
}

/** The newest build for phones, once there is one to download. */
function updateFeed() {
  const { ANDROID_APK_URL, ANDROID_BUILD, ANDROID_VERSION, ANDROID_MIN_BUILD, ANDROID_NOTES } = process.env;
  if (!ANDROID_APK_URL) return {};
  return {
    android: {
      version: ANDROID_VERSION || app.version,
      build: Number(ANDROID_BUILD) || app.android.versionCode,
      minBuild: Number(ANDROID_MIN_BUILD) || 0,
      url: ANDROID_APK_URL,
      notes: list(ANDROID_NOTES, '|'),
    },
  };
}

/** Tells Android which app may open this site's links. */
function appLinks() {
  const sha256_cert_fingerprints = list(process.env.ANDROID_CERT_SHA256?.toUpperCase());
  if (!sha256_cert_fingerprints.length) return [];
  const target = { namespace: 'android_app', package_name: app.android.package, sha256_cert_fingerprints };
  return [{ relation: ['delegate_permission/common.handle_all_urls'], target }];
}

/** What phones ask the site, by address. */
export const FOR_PHONES = new Map<string, () => unknown>([
  ['/version.json', updateFeed],
  ['/.well-known/assetlinks.json', appLinks],
]);
