import * as webpush from 'web-push';
import { setting } from './serve.ts';

// The one sender of pushes. Phones get theirs through the push service, browsers directly. What has no key set up
// goes to the log instead, so that a backend on a desk shows what would ring.

export interface PushMessage {
  title: string;
  body: string;
  /** What the app needs to open the right screen. */
  data: Record<string, unknown>;
  /** The Android channel, which decides how it rings. */
  channel?: 'messages' | 'messages_silent' | 'incoming_call';
  /** The person's own choice, where it isn't the usual one. */
  priority?: 'high' | 'critical';
  /** A later one with the same tag takes this one's place, also the app's own notification. */
  tag?: string;
  /** Offers the inline reply. */
  category?: 'message';
  silent?: boolean;
  icon?: string;
  /** Seconds after which it is no longer worth delivering. */
  ttl?: number;
}

interface PushResult {
  /** A push service has accepted it for at least one device; more than that nobody tells. */
  taken: boolean;
  /** The tokens that no longer lead anywhere: delete them. */
  dead: string[];
}

const UNSENT: PushResult = { taken: false, dead: [] };

const SERVICE = 'https://exp.host/--/api/v2/push/send';
/** As many as the service takes at once. */
const BATCH = 100;
const DAY = 86_400;

/** Browsers tell their own address for pushes, so a made-up one must not lead our requests elsewhere. */
const PUSH_HOSTS =
  /^https:\/\/([\w-]+\.)*(googleapis\.com|push\.services\.mozilla\.com|notify\.windows\.com|push\.apple\.com)\//;

function subscription(token: string): webpush.PushSubscription | null {
  try {
    const parsed = JSON.parse(token);
    return PUSH_HOSTS.test(parsed.endpoint) ? parsed : null;
  } catch {
    return null;
  }
}

/** Sends one message to many phones and browsers, by what `push_tokens` holds of them. */
export async function sendPush(tokens: readonly string[], message: PushMessage): Promise<PushResult> {
  const browsers = tokens.filter((token) => token.startsWith('{'));
  const phones = tokens.filter((token) => /^Expo(nent)?PushToken\[/.test(token));
  const unknown = tokens.length - browsers.length - phones.length;
  if (unknown)
    console.warn(`[push] ${unknown} phones without the push service get nothing: ${message.title}`);
  const results = await Promise.all([toPhones(phones, message), toBrowsers(browsers, message)]);
  return { taken: results.some(({ taken }) => taken), dead: results.flatMap(({ dead }) => dead) };
}

const log = (kind: string, count: number, { title, body }: PushMessage) =>
  console.log(`[push] to ${count} ${kind}: ${title}: ${body}`);

const usualChannel = ({ silent, priority }: PushMessage) =>
  silent ? 'messages_silent' : priority ? `messages_${priority}` : 'messages';

async function toPhones(tokens: string[], message: PushMessage): Promise<PushResult> {
  if (!tokens.length) return UNSENT;
  const key = setting('EXPO_ACCESS_TOKEN');
  if (!key) {
    log('phones', tokens.length, message);
    return UNSENT;
  }
  const { title, body, data, tag, icon, ttl = DAY } = message;
  const note = {
    title,
    body,
    data: message.silent ? { ...data, silent: '1' } : data,
    sound: message.silent ? null : 'default',
    channelId: message.channel ?? usualChannel(message),
    categoryId: message.category,
    priority: 'high',
    ttl,
    tag,
    ...(icon && { richContent: { image: icon } }),
  };
  const dead: string[] = [];
  let taken = false;
  for (let from = 0; from < tokens.length; from += BATCH) {
    const to = tokens.slice(from, from + BATCH);
    const reply = await fetch(SERVICE, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${key}` },
      body: JSON.stringify({ ...note, to }),
    }).catch((error: Error) => error);
    if (reply instanceof Error || !reply.ok) {
      console.error(
        '[push] the push service refused:',
        reply instanceof Error ? reply.message : await reply.text(),
      );
      continue;
    }
    // One ticket for each phone, in the same order.
    const { data: tickets } = (await reply.json()) as {
      data: { status: string; details?: { error?: string } }[];
    };
    tickets.forEach((ticket, position) => {
      if (ticket.details?.error === 'DeviceNotRegistered') dead.push(to[position]!);
      else if (ticket.status === 'ok') taken = true;
      else console.error('[push]', JSON.stringify(ticket));
    });
  }
  return { taken, dead };
}

async function toBrowsers(tokens: string[], message: PushMessage): Promise<PushResult> {
  if (!tokens.length) return UNSENT;
  // The web app is built with the same public key.
  const publicKey = setting('EXPO_PUBLIC_WEB_PUSH_KEY');
  const privateKey = setting('WEB_PUSH_PRIVATE_KEY');
  if (!publicKey || !privateKey) {
    log('browsers', tokens.length, message);
    return UNSENT;
  }
  const { title, body, data, tag, icon, silent, ttl = DAY } = message;
  const requireInteraction = message.priority === 'critical' || undefined;
  const payload = JSON.stringify({ title, body, data, tag, icon, silent, requireInteraction });
  const options = {
    vapidDetails: {
      subject: setting('WEB_PUSH_CONTACT') || 'mailto:support@vantiro.app',
      publicKey,
      privateKey,
    },
    TTL: ttl,
    urgency: 'high' as const,
  };
  const results = await Promise.all(
    tokens.map(async (token) => {
      const browser = subscription(token);
      if (!browser) return 'dead';
      try {
        await webpush.sendNotification(browser, payload, options);
        return 'taken';
      } catch (error) {
        const { statusCode, message } = error as { statusCode?: number; message: string };
        // The browser has taken its subscription back.
        if (statusCode === 404 || statusCode === 410) return 'dead';
        console.error('[push]', message);
        return 'failed';
      }
    }),
  );
  return {
    taken: results.includes('taken'),
    dead: tokens.filter((_, position) => results[position] === 'dead'),
  };
}
