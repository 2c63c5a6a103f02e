import { isInstalledWebApp } from '@/platform/device';
import * as kv from '@/platform/kv';

// The intro belongs to the phone, not to an account: signing out does not bring it back.
const ONBOARDED_KEY = 'tolvek:onboarded';

/** Whether this device has finished or skipped the intro. Unreadable storage counts as a new device. */
export async function hasSeenIntro(): Promise<boolean> {
  if (isInstalledWebApp()) return true;
  const stored = await kv.getItem(ONBOARDED_KEY).catch(() => null);
  return stored === '1';
}

/** Notes that the intro was finished or skipped; `false` when the phone could not keep it. */
export async function finishIntro(): Promise<boolean> {
  return kv.setItem(ONBOARDED_KEY, '1').then(
    () => true,
    () => false,
  );
}
