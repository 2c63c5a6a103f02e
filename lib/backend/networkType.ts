import { getPrefs } from '@/lib/settings/prefs';
import { platformName } from '@/platform/device';
import { watchNetwork } from '@/platform/network';

type NetworkType = 'wifi' | 'ethernet' | 'cellular' | 'other' | 'unknown';

let type: NetworkType = 'unknown';
let started = false;

/** Follows the kind of connection from here on. */
export function startNetworkWatch() {
  if (started) return;
  started = true;
  try {
    watchNetwork((state) => {
      if (state.type === 'wifi' || state.type === 'ethernet' || state.type === 'cellular') type = state.type;
      else type = state.type === 'none' ? 'unknown' : 'other';
    });
  } catch {
    // The kind of line stays unknown.
  }
}

/** Whether media may load without being asked for. */
export function shouldAutoLoadMedia(): boolean {
  const { low_data_mode, auto_download_cellular, auto_download_wifi } = getPrefs();
  if (low_data_mode) return false;
  if (type === 'cellular') return auto_download_cellular;
  return type !== 'wifi' || auto_download_wifi;
}

/** A cable counts too, and so does a browser that doesn't tell: few of them do. */
export const isOnWifi = (): boolean =>
  type === 'wifi' || type === 'ethernet' || (platformName === 'web' && type === 'other');
