import { pageOrigin } from '@/platform/device';

// Values fixed when the app is built. The compiler puts them in, so each must be spelled out in full.

/** In a browser the backend is where the page came from, unless told otherwise. */
export const BACKEND_URL = (process.env.EXPO_PUBLIC_SUPABASE_URL || pageOrigin).replace(/\/+$/, '');

/** The public key. This one opens the backend that comes with the app. */
export const BACKEND_KEY = process.env.EXPO_PUBLIC_SUPABASE_KEY || 'sb_publishable_local';

if (!BACKEND_URL) {
  throw new Error('Set EXPO_PUBLIC_SUPABASE_URL to the address of your backend and build the app again.');
}

/** The public half of the web-push keys; without it browsers get notifications only while the app is open. */
export const WEB_PUSH_KEY = process.env.EXPO_PUBLIC_WEB_PUSH_KEY || '';

/** The project at the push service that hands out this app's push tokens. */
export const PUSH_PROJECT_ID = process.env.EXPO_PUBLIC_PUSH_PROJECT_ID || '';

/**
 * The product's web address: shared links, legal pages and the update feed begin with it. Unless told otherwise it is
 * where the app came from, or its backend: a phone must not be offered packages by a site that its operator doesn't run.
 */
export const SITE = (process.env.EXPO_PUBLIC_SITE || pageOrigin || BACKEND_URL).replace(/\/+$/, '');

/** Where the pictures of emoji are: beside the web app. Phones find it at the embedded backend's address. */
export const EMOJI_URL = (process.env.EXPO_PUBLIC_EMOJI_URL || `${pageOrigin || BACKEND_URL}/emoji`).replace(
  /\/+$/,
  '',
);

const list = (value: string | undefined) =>
  (value ?? '')
    .split(',')
    .map((part) => part.trim().replace(/\/+$/, ''))
    .filter(Boolean);

/** Web addresses whose links open inside the app: the current one first, then former ones. */
export const SITES = [...new Set([SITE, ...list(process.env.EXPO_PUBLIC_FORMER_SITES)])];

/** Earlier addresses of the web app itself, where every path opens inside the app. */
export const FORMER_APP_SITES = list(process.env.EXPO_PUBLIC_FORMER_APP_SITES);

export const SUPPORT_EMAIL = process.env.EXPO_PUBLIC_SUPPORT_EMAIL || 'support@vantiro.app';
