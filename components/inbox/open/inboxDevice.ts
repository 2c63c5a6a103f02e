import { getPrefs, prefsRecord } from '@/lib/settings/prefs';
import { onUserChange } from '@/lib/user/userStore';
import { saveDeviceTimezone } from '@/queries/people/presence';
import { registerPushToken, setBadgeCount } from '@/services/notifications/notifications';
import { countUnread } from './inboxModel';
import type { InboxStore } from './inboxStore';

// What the list of chats does for the phone itself: its address for pushes, and the number on the app's icon.

/** For whom this run of the app has sent the phone's address for pushes and its time zone. */
let registered = '';
onUserChange(() => {
  registered = '';
  setBadgeCount(0);
});

export function registerDevice(me: string, storedZone: string | null) {
  if (registered === me) return;
  registered = me;
  // The next start tries again.
  registerPushToken(me).catch(() => {});
  saveDeviceTimezone(me, storedZone);
}

export function keepBadge(inbox: InboxStore): () => void {
  let badge = -1;
  function show() {
    const { rows, status } = inbox.getState().main;
    if (!rows.length && status !== 'loaded') return;
    const count = getPrefs().show_unread_count_badge === false ? 0 : countUnread(rows);
    if (count === badge) return;
    badge = count;
    setBadgeCount(count);
  }
  const stops = [
    inbox.subscribe(({ main }, before) => main !== before.main && show()),
    prefsRecord.subscribe(show),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}
