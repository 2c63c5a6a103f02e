import * as Notifications from 'expo-notifications';
import { inDevelopmentClient } from './device';

export type NotificationPermission = 'granted' | 'denied' | 'unavailable';

export interface NotificationChannel {
  id: string;
  name: string;
  importance: 'max' | 'high' | 'default';
  sound: boolean;
  /** Milliseconds of wait, buzz, wait, buzz. */
  vibration?: number[];
  showOnLockScreen: boolean;
  /** Rings although the phone shall not disturb. */
  bypassDnd?: boolean;
}

export interface ReplyCategory {
  id: string;
  action: string;
  button: string;
  send: string;
  placeholder: string;
}

export interface PostedNotification {
  /** A later one with the same id takes this one's place. */
  id?: string;
  title: string;
  body: string;
  data: Record<string, unknown>;
  silent: boolean;
  channel: string;
  /** Offers the reply of this category. */
  category?: string;
  /** A picture's address; the phone's notifications have no room for one. */
  icon?: string;
}

/** A tap on a notification, or a button in it. */
export interface NotificationResponse {
  id: string;
  date: string;
  action: string;
  text: string;
  data: Record<string, unknown>;
}

export interface NotificationSetup {
  channels: NotificationChannel[];
  reply: ReplyCategory;
  /** How to present one that comes while the app runs. */
  present: (data: Record<string, unknown>, pushed: boolean) => { show: boolean; sound: boolean };
}

/** The development client has no notification service for this app. */
export const notificationsAvailable = !inDevelopmentClient;

const IMPORTANCE = {
  max: Notifications.AndroidImportance.MAX,
  high: Notifications.AndroidImportance.HIGH,
  default: Notifications.AndroidImportance.DEFAULT,
};

export function setUpNotifications({ channels, reply, present }: NotificationSetup) {
  if (!notificationsAvailable) return;
  Notifications.setNotificationHandler({
    handleNotification: async ({ request }) => {
      const pushed = (request.trigger as { type?: string } | null)?.type === 'push';
      const { show, sound } = present(request.content.data ?? {}, pushed);
      return { shouldShowBanner: show, shouldShowList: show, shouldPlaySound: sound, shouldSetBadge: true };
    },
  });
  // Neither may stop the start: the channels and the reply button are set up anew at each one.
  for (const channel of channels) {
    Notifications.setNotificationChannelAsync(channel.id, {
      name: channel.name,
      importance: IMPORTANCE[channel.importance],
      sound: channel.sound ? 'default' : null,
      enableVibrate: !!channel.vibration,
      vibrationPattern: channel.vibration ?? null,
      lockscreenVisibility: channel.showOnLockScreen
        ? Notifications.AndroidNotificationVisibility.PUBLIC
        : Notifications.AndroidNotificationVisibility.PRIVATE,
      bypassDnd: channel.bypassDnd ?? false,
    }).catch(() => {});
  }
  Notifications.setNotificationCategoryAsync(reply.id, [
    {
      identifier: reply.action,
      buttonTitle: reply.button,
      textInput: { submitButtonTitle: reply.send, placeholder: reply.placeholder },
      options: { opensAppToForeground: true },
    },
  ]).catch(() => {});
}

/** What the person has decided, without asking. */
export async function notificationPermission(): Promise<NotificationPermission> {
  if (!notificationsAvailable) return 'unavailable';
  return (await Notifications.getPermissionsAsync()).granted ? 'granted' : 'denied';
}

export async function askForNotifications(): Promise<NotificationPermission> {
  if (!notificationsAvailable) return 'unavailable';
  return (await Notifications.requestPermissionsAsync()).granted ? 'granted' : 'denied';
}

/** This phone's address at the push service: the project's own, else the system's. */
export async function getPushToken(projectId: string): Promise<string | null> {
  if (!notificationsAvailable) return null;
  if (projectId) {
    try {
      return (await Notifications.getExpoPushTokenAsync({ projectId })).data;
    } catch (error) {
      console.warn('[push]', (error as Error).message);
    }
  }
  try {
    const { data } = await Notifications.getDevicePushTokenAsync();
    return typeof data === 'string' ? data : null;
  } catch (error) {
    console.warn('[push] no device push token:', (error as Error).message);
    return null;
  }
}

/** Makes this phone's address lead nowhere. Throws without a connection. */
export async function dropPushToken(): Promise<void> {
  if (!notificationsAvailable) return;
  // Else the next start would put the system's next token behind the same address.
  await Notifications.setAutoServerRegistrationEnabledAsync(false);
  await Notifications.unregisterForNotificationsAsync();
}

export async function postNotification(notification: PostedNotification): Promise<void> {
  if (!notificationsAvailable) return;
  const { id, title, body, data, silent, channel, category } = notification;
  await Notifications.scheduleNotificationAsync({
    identifier: id,
    content: { title, body, data, sound: silent ? false : 'default', categoryIdentifier: category },
    trigger: { channelId: channel },
  });
}

export async function dismissNotification(id: string): Promise<void> {
  if (notificationsAvailable) await Notifications.dismissNotificationAsync(id);
}

export async function dismissAllNotifications(): Promise<void> {
  if (notificationsAvailable) await Notifications.dismissAllNotificationsAsync();
}

export async function setBadge(count: number): Promise<void> {
  if (notificationsAvailable) await Notifications.setBadgeCountAsync(count);
}

/** Calls back for each tap, also for the one that started the app; that one may come twice. */
export function onNotificationResponse(listener: (response: NotificationResponse) => void): () => void {
  if (!notificationsAvailable) return () => {};
  const tell = ({ notification, actionIdentifier, userText }: Notifications.NotificationResponse) => {
    const { identifier, content } = notification.request;
    listener({
      id: identifier ?? '',
      date: String(notification.date ?? ''),
      action: actionIdentifier ?? '',
      text: userText ?? '',
      data: content.data ?? {},
    });
    // Else a listener that comes later would get it again.
    Notifications.clearLastNotificationResponseAsync().catch(() => {});
  };
  const subscription = Notifications.addNotificationResponseReceivedListener(tell);
  // When the tap that started the app cannot be read, the app opens at home.
  Notifications.getLastNotificationResponseAsync()
    .then((last) => last && tell(last))
    .catch(() => {});
  return () => subscription.remove();
}
