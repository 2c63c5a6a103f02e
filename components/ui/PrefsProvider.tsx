import { type ReactNode, useEffect } from 'react';
import { startPrefs } from '@/lib/prefs';
import { loadSoundPrefs } from '@/lib/soundPrefs';

/** Brings in the person's settings and this phone's sounds. Mounted once, around everything. */
export function PrefsProvider({ children }: { children: ReactNode }) {
  useEffect(() => {
    startPrefs();
    loadSoundPrefs();
  }, []);
  return children;
}
