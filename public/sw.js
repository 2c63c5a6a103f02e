// Stands beside the web app: shows its notifications, takes pushes while no page is open, and leads a tap back.

/** A tap that opened the app; handed over as soon as the new page listens. */
let waiting = null;

self.addEventListener('install', () => self.skipWaiting());
self.addEventListener('activate', (event) => event.waitUntil(self.clients.claim()));

const pages = () => self.clients.matchAll({ type: 'window', includeUncontrolled: true });

/** A page in front has its own banner for messages and its own screen for calls. */
const hasOwnDisplay = ({ kind, conversationId }) => kind === 'call' || (!kind && !!conversationId);

self.addEventListener('push', (event) => {
  const { title, tag, ...options } = event.data?.json() ?? {};
  event.waitUntil(
    pages().then((open) => {
      const isInFront = open.some((page) => page.visibilityState === 'visible');
      if (!title || (isInFront && hasOwnDisplay(options.data ?? {}))) return;
      return self.registration.showNotification(title, {
        ...options,
        tag,
        renotify: !!tag && !options.silent,
      });
    }),
  );
});

self.addEventListener('notificationclick', (event) => {
  const { tag, data } = event.notification;
  event.notification.close();
  event.waitUntil(lead({ type: 'notification-tap', id: tag, data }));
});

async function lead(tap) {
  const [page] = await pages();
  if (page) {
    page.postMessage(tap);
    return page.focus();
  }
  waiting = tap;
  return self.clients.openWindow('/');
}

self.addEventListener('message', (event) => {
  if (event.data !== 'ready' || !waiting) return;
  event.source.postMessage(waiting);
  waiting = null;
});
