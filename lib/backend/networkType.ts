import { getPrefs } from '@/lib/settings/prefs';
import { watchNetwork } from '@/platform/network';

type NetworkType = 'wifi' | 'cellular' | 'other' | 'unknown';

let type: NetworkType = 'unknown';
let started = false;

/** Follows the kind of connection from here on. */
export function startNetworkWatch() {
  if (started) return;
  started = true;
  try {
    watchNetwork((state) => {
      if (state.type === 'wifi' || state.type === 'cellular') type = state.type;
      else type = state.type === 'none' ? 'unknown' : 'other';
    });
  } catch {}
}

/** Whether media may load without being asked for. */
export function shouldAutoLoadMedia(): boolean {
  const { low_data_mode, auto_download_cellular, auto_download_wifi } = getPrefs();
  if (low_data_mode) return false;
  if (type === 'cellular') return auto_download_cellular;
  return type !== 'wifi' || auto_download_wifi;
}
