import * as kv from '@/platform/kv';
import { clearAllDeviceMedia } from '@/services/settings/deviceCache';

/** Sign-in, settings, the app lock, this install and what still has to be sent. */
const KEPT =
  /^(tolvek:(onboarded|deviceId|owner|appLockEnabled|appLockTimeout|appLockHideSwitcher|appLockAwayAt)$|sb-|zelko:prefs:|outbox:)/;

/** Frees what this phone keeps only to be quicker. Everything of it comes again from the backend. */
export async function clearLocalCache(): Promise<void> {
  await kv.multiRemove((await kv.getAllKeys()).filter((key) => !KEPT.test(key)));
  // What could not be deleted shows in the new figures.
  await clearAllDeviceMedia().catch(() => {});
}
