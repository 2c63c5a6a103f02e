import type {
  NotificationPermission,
  NotificationResponse,
  NotificationSetup,
  PostedNotification,
} from './notifications';

export type { NotificationPermission, NotificationResponse, NotificationSetup, PostedNotification };

// The browser's own notifications. A small worker beside the page shows them, since phones' browsers allow no
// other way, and receives pushes while no page is open.

/** The worker's file, served beside the page. */
const WORKER = '/sw.js';

export const notificationsAvailable = typeof Notification !== 'undefined';

export function setUpNotifications(_setup: NotificationSetup) {
  if (notificationsAvailable && Notification.permission === 'granted') worker();
}

let registration: Promise<ServiceWorkerRegistration | null> | undefined;

function worker(): Promise<ServiceWorkerRegistration | null> {
  registration ??= (async () => {
    if (!('serviceWorker' in navigator)) return null;
    try {
      await navigator.serviceWorker.register(WORKER);
      return await navigator.serviceWorker.ready;
    } catch {
      return null;
    }
  })();
  return registration;
}

const answer = (permission: globalThis.NotificationPermission): NotificationPermission =>
  permission === 'granted' ? 'granted' : 'denied';

/** What the person has decided, without asking. */
export async function notificationPermission(): Promise<NotificationPermission> {
  return notificationsAvailable ? answer(Notification.permission) : 'unavailable';
}

export async function askForNotifications(): Promise<NotificationPermission> {
  if (!notificationsAvailable) return 'unavailable';
  return answer(await Notification.requestPermission());
}

/** This browser's subscription as text, made with the product's public key. Without a key there is none. */
export async function getPushToken(publicKey: string): Promise<string | null> {
  if (!publicKey || !notificationsAvailable || Notification.permission !== 'granted') return null;
  try {
    const manager = (await worker())?.pushManager;
    const subscription =
      (await manager?.getSubscription()) ??
      (await manager?.subscribe({ userVisibleOnly: true, applicationServerKey: publicKey }));
    return subscription ? JSON.stringify(subscription) : null;
  } catch (error) {
    console.warn('[push]', (error as Error).message);
    return null;
  }
}

/** Ends this browser's subscription, also without a connection. */
export async function dropPushToken(): Promise<void> {
  await (await (await worker())?.pushManager?.getSubscription())?.unsubscribe();
}

export async function postNotification(notification: PostedNotification): Promise<void> {
  if (!notificationsAvailable || Notification.permission !== 'granted') return;
  const { id, title, body, data, silent, icon } = notification;
  const shown: NotificationOptions = { body, icon, silent, data, tag: id };
  // A replaced notification stays quiet unless told otherwise.
  if (id && !silent) Object.assign(shown, { renotify: true });
  const background = await worker();
  if (background) return background.showNotification(title, shown);
  const plain = new Notification(title, shown);
  plain.onclick = () => {
    window.focus();
    plain.close();
    for (const listener of listeners) listener(response(id, data));
  };
}

export async function dismissNotification(id: string): Promise<void> {
  const shown = (await (await worker())?.getNotifications({ tag: id })) ?? [];
  for (const notification of shown) notification.close();
}

export async function dismissAllNotifications(): Promise<void> {
  if (!notificationsAvailable || Notification.permission !== 'granted') return;
  for (const notification of (await (await worker())?.getNotifications()) ?? []) notification.close();
}

export async function setBadge(count: number): Promise<void> {
  // Only installed web apps have a badge.
  const badge = navigator as { setAppBadge?: (count: number) => Promise<void> };
  await badge.setAppBadge?.(count);
}

const listeners = new Set<(response: NotificationResponse) => void>();

const response = (id: string | undefined, data: Record<string, unknown>): NotificationResponse => ({
  id: id ?? '',
  date: String(Date.now()),
  action: '',
  text: '',
  data,
});

/** Calls back for each tap on a notification of this page or its worker. */
export function onNotificationResponse(listener: (response: NotificationResponse) => void): () => void {
  const tell = ({ data }: MessageEvent) => {
    if (data?.type === 'notification-tap') listener(response(data.id, data.data ?? {}));
  };
  listeners.add(listener);
  const container = typeof navigator === 'undefined' ? undefined : navigator.serviceWorker;
  container?.addEventListener('message', tell);
  // The tap that opened this page waits in the worker.
  container?.ready.then(({ active }) => active?.postMessage('ready')).catch(() => {});
  return () => {
    listeners.delete(listener);
    container?.removeEventListener('message', tell);
  };
}
