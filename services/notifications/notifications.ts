import { PUSH_PROJECT_ID, WEB_PUSH_KEY } from '@/lib/backend/config';
import { onConnectivityChange } from '@/lib/backend/connectivity';
import { getPrefs } from '@/lib/settings/prefs';
import { myUserId, readStoredSession } from '@/lib/user/session';
import { onUserChange } from '@/lib/user/userStore';
import { isActive, watchAppState } from '@/platform/appState';
import { platformName } from '@/platform/device';
import * as kv from '@/platform/kv';
import {
  askForNotifications,
  dismissAllNotifications,
  dismissNotification,
  dropPushToken,
  getPushToken,
  type NotificationPermission,
  type NotificationResponse,
  notificationPermission,
  notificationsAvailable,
  onNotificationResponse,
  postNotification,
  setBadge,
  setUpNotifications,
} from '@/platform/notifications';
import { markAsRead } from '@/queries/chat/readMarks';
import {
  countNewMessages,
  deletePushToken,
  getMembership,
  savePushToken,
} from '@/queries/inbox/notifications';
import { enqueueText } from '@/services/chat/outbox';

/** What a notification carries for whoever taps it. */
export interface NotificationData {
  /** None for a chat message. */
  kind?: 'call' | 'live' | 'voice_room' | 'follow' | 'profile_like' | 'group_summary' | (string & {});
  conversationId?: string;
  otherUserId?: string;
  callId?: string;
  /** "video", or else a voice call. */
  type?: string;
  callerId?: string;
  callerName?: string;
  /** The live stream or voice room. */
  id?: string;
  /** Who followed me or liked my profile. */
  userId?: string;
  /** An in-app link, for when nothing else tells where to go. */
  url?: string;
  silent?: '1' | boolean;
}

export interface LocalMessageNotification {
  /** Empty for a live stream. */
  conversationId: string;
  title: string;
  body: string;
  /** The chat's own title, for a notice that only counts. */
  chatTitle?: string;
  messageId?: string;
  otherUserId?: string;
  silent?: boolean;
  /** Sent without sound by its sender. */
  sentSilently?: boolean;
  /** Of a chat behind a PIN: it names nobody and can't be answered. */
  locked?: boolean;
  data?: NotificationData;
  icon?: string;
}

const MESSAGE_CATEGORY = 'message';
const REPLY_ACTION = 'reply';
const CHANNELS = { default: 'messages', high: 'messages_high', critical: 'messages_critical' };

/** Replies that went out; the mark is written first, so that none goes out twice. */
const REPLIED_KEY = 'notif:replied:v1';
const REPLIES_REMEMBERED = 30;

/** Set while the account of somebody who has left may still name this phone's token. */
const STRAY_KEY = 'notif:strayToken';

// The next person must not read them, nor answer one under their own name. Where the phone refuses, they stay.
onUserChange(() => void dismissAllNotifications().catch(() => {}));

setUpNotifications({
  channels: [
    {
      id: 'incoming_call',
      name: 'Incoming calls',
      importance: 'max',
      sound: true,
      vibration: [0, 250, 250, 250],
      showOnLockScreen: true,
      bypassDnd: true,
    },
    {
      id: 'messages',
      name: 'Messages',
      importance: 'high',
      sound: true,
      vibration: [0, 200, 120, 200],
      showOnLockScreen: false,
    },
    {
      id: 'messages_high',
      name: 'Messages, high priority',
      importance: 'max',
      sound: true,
      vibration: [0, 200, 120, 200],
      showOnLockScreen: true,
    },
    {
      id: 'messages_critical',
      name: 'Messages, critical',
      importance: 'max',
      sound: true,
      vibration: [0, 200, 120, 200],
      showOnLockScreen: true,
      bypassDnd: true,
    },
    {
      id: 'messages_silent',
      name: 'Silent messages',
      importance: 'default',
      sound: false,
      showOnLockScreen: false,
    },
  ],
  reply: {
    id: MESSAGE_CATEGORY,
    action: REPLY_ACTION,
    button: 'Reply',
    send: 'Send',
    placeholder: 'Reply…',
  },
  present: (data, pushed) => presentation(data as NotificationData, pushed, isActive()),
});

/**
 * How to present what comes while the app runs. In front, the app has its own banner for messages and its own
 * screen for calls, so their pushes stay quiet.
 */
export function presentation(data: NotificationData, pushed: boolean, active: boolean) {
  const ownDisplay = data.kind === 'call' || (!data.kind && !!data.conversationId);
  const show = !(pushed && active && ownDisplay);
  return { show, sound: show && data.silent !== '1' && data.silent !== true };
}

export async function requestNotificationPermissions(): Promise<NotificationPermission> {
  return askForNotifications();
}

const pushToken = () => getPushToken(platformName === 'web' ? WEB_PUSH_KEY : PUSH_PROJECT_ID);

/** This phone's address for pushes, without asking for anything; `null` while notifications aren't allowed. */
export async function devicePushToken(): Promise<string | null> {
  return (await notificationPermission()) === 'granted' ? pushToken() : null;
}

/** Sends the person's notifications to this phone, once they allow it. */
export async function registerPushToken(userId: string): Promise<void> {
  if (!notificationsAvailable) return;
  if ((await notificationPermission()) !== 'granted') {
    // A browser answers only after a tap; the settings have a button for it.
    if (platformName === 'web' || (await askForNotifications()) !== 'granted') return;
  }
  await dropping;
  const token = await pushToken();
  // The backend takes it off whoever had it before.
  if (token && !(await savePushToken(userId, token)).error) await kv.removeItem(STRAY_KEY);
}

/** Stops them, while the session still allows it. */
export async function removePushToken(userId: string): Promise<void> {
  try {
    if ((await notificationPermission()) !== 'granted') return;
    // Written first: a line that hangs never answers.
    await kv.setItem(STRAY_KEY, '1');
    const token = await pushToken();
    if (token && (await deletePushToken(userId, token)).data?.length) await kv.removeItem(STRAY_KEY);
  } catch {
    // The sign-out goes on, and `dropStrayPushToken` does the rest.
  }
}

let dropping: Promise<void> = Promise.resolve();

/** Where the account didn't hear of a sign-out, the phone gives up its token, lest it go on showing their messages. */
export function dropStrayPushToken(): Promise<void> {
  dropping = dropping
    .then(async () => {
      if (!(await kv.getItem(STRAY_KEY)) || (await readStoredSession())) return;
      await dropPushToken();
      await kv.removeItem(STRAY_KEY);
    })
    // The mark stays for the next try.
    .catch(() => {});
  return dropping;
}

/** A phone needs a connection for it: tries now, at each return to the app and when the line changes. */
export function keepDroppingStrayToken(): () => void {
  dropStrayPushToken();
  const stops = [watchAppState(dropStrayPushToken), onConnectivityChange(dropStrayPushToken)];
  return () => {
    for (const stop of stops) stop();
  };
}

/** Posts a notification of the app's own, for what arrives while it is in the background. */
export async function showLocalMessageNotification(message: LocalMessageNotification): Promise<void> {
  const { conversationId, messageId, icon, sentSilently } = message;
  const chatMessage = !!conversationId && !message.data?.kind;
  const details = chatMessage ? await chatDetails(message) : { grouped: null, reply: false };
  if (!notificationsAvailable) return;
  await postNotification({
    id: details.grouped ? `conv:${conversationId}` : messageId && `msg:${messageId}`,
    title: details.grouped?.title ?? message.title,
    body: details.grouped?.body ?? message.body,
    data: { conversationId, otherUserId: message.otherUserId ?? '', ...message.data },
    silent: !!(message.silent || sentSilently),
    channel: sentSilently ? 'messages_silent' : CHANNELS[getPrefs().push_priority],
    category: details.reply ? MESSAGE_CATEGORY : undefined,
    icon,
  });
}

/** Whether I may answer, and the count for people who want no more. What can't be found out is left out. */
async function chatDetails({ conversationId, title, chatTitle, locked }: LocalMessageNotification) {
  const details = { grouped: null as { title: string; body: string } | null, reply: false };
  try {
    const prefs = getPrefs();
    const me = await myUserId();
    const membership = me && (await getMembership(conversationId, me));
    if (!membership) return details;
    details.reply = prefs.notify_inline_reply && !locked && membership.mayPost;
    if (!prefs.notify_bundle_count_only) return details;
    const anonymous = locked || prefs.hide_notification_preview || !prefs.notify_show_sender_name;
    const count = await countNewMessages(conversationId, me, membership.since);
    details.grouped = { title: anonymous ? 'Vantiro' : chatTitle || title, body: countText(count) };
  } catch {
    // The notification goes out with what is known so far.
  }
  return details;
}

function countText(count: number): string {
  if (count === 0) return 'New messages';
  return `${count > 99 ? '99+' : count} new message${count === 1 ? '' : 's'}`;
}

/** Calls back once for each tap on a notification, also for the one that opened the app. */
export function addNotificationResponseListener(callback: (data: NotificationData) => void): {
  remove(): void;
} {
  const handled = new Set<string>();
  const remove = onNotificationResponse((response) => {
    const key = `${response.id}|${response.date}|${response.action}`;
    if (handled.has(key)) return;
    handled.add(key);
    // The outbox has the text before anything needs the line; after a failure the notification stays.
    if (response.action === REPLY_ACTION) sendInlineReply(key, response).catch(() => {});
    callback(response.data as NotificationData);
  });
  return { remove };
}

/** Two replies at the same moment must not overwrite each other's mark. */
let marking: Promise<unknown> = Promise.resolve();

/** Marks a reply as sent; false when it was already, perhaps before the app was started again. */
function markReplied(key: string): Promise<boolean> {
  const mark = marking.then(async () => {
    let replied: string[] = [];
    try {
      const stored = JSON.parse((await kv.getItem(REPLIED_KEY)) ?? '[]');
      if (Array.isArray(stored)) replied = stored;
    } catch {
      // An unreadable list counts as empty.
    }
    if (replied.includes(key)) return false;
    const next = [...replied, key].slice(-REPLIES_REMEMBERED);
    // Better to send the answer unmarked than not at all.
    await kv.setItem(REPLIED_KEY, JSON.stringify(next)).catch(() => {});
    return true;
  });
  marking = mark;
  return mark;
}

async function sendInlineReply(key: string, { id, text, data }: NotificationResponse) {
  const content = text.trim();
  const conversationId = typeof data.conversationId === 'string' ? data.conversationId : '';
  const senderId = await myUserId();
  if (!content || !conversationId || !senderId || !(await markReplied(key))) return;
  await enqueueText({ conversationId, senderId, content });
  if (getPrefs().mark_read_on_reply) await markAsRead(conversationId);
  await dismissNotification(id);
}

/** The number on the app's icon, where the home screen shows one. */
export const setBadgeCount = (count: number): Promise<void> => setBadge(count).catch(() => {});
