import { APP_VERSION } from '@/lib/device/appVersion';
import { deviceName, platformName, systemVersion } from '@/platform/device';
import { getItem, setItem } from '@/platform/kv';

const KEY = 'tolvek:deviceId';

let known: Promise<string> | undefined;

async function readOrMakeId(): Promise<string> {
  const stored = await getItem(KEY).catch(() => null);
  if (stored) return stored;
  const random = Math.random().toString(36).slice(2, 10);
  const id = `android-${Date.now().toString(36)}-${random}`;
  // An id that cannot be stored serves for this run; the next start counts as another device.
  await setItem(KEY, id).catch(() => {});
  return id;
}

/** One id for each install, made at its first use. It belongs to the phone, not to a person. */
export const getDeviceId = (): Promise<string> => {
  known ??= readOrMakeId();
  return known;
};

export function getDeviceLabel(): string {
  const version = systemVersion();
  return deviceName() ?? (version ? `Android (${version})` : 'Android');
}

export const getPlatform = () => platformName;
export const getAppVersion = () => APP_VERSION;
