import { type ReactNode, useEffect } from 'react';
import { loadSoundPrefs } from '@/lib/settings/soundPrefs';
import { startPrefs } from '@/services/settings/prefsSync';

/** Brings in the person's settings and this phone's sounds. Mounted once, around everything. */
export function PrefsProvider({ children }: { children: ReactNode }) {
  useEffect(() => {
    startPrefs();
    loadSoundPrefs();
  }, []);
  return children;
}
