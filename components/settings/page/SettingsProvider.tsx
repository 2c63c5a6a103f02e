import { createContext, type ReactNode, useContext, useEffect, useMemo, useState } from 'react';
import { toast } from '@/components/ui/Toast';
import { isOnline } from '@/lib/backend/connectivity';
import {
  applyThemePrefs,
  DEFAULT_THEME_PREFS,
  invalidateThemeCache,
  type ThemePrefs,
} from '@/lib/look/theme';
import { usePrefs } from '@/lib/settings/prefs';
import { DEFAULT_PRIVACY, type PrefKey, type UserPrefs } from '@/lib/settings/userPrefs';
import { loadPrefs, savePrefs } from '@/services/settings/prefsSync';

interface SettingsContextValue {
  /** The settings with what was changed here and not saved yet. */
  settings: UserPrefs;
  patch: (changes: Partial<UserPrefs>) => void;
  /** For a control that has stored its setting by itself: the next save must not put another value back. */
  settle: (key: PrefKey) => void;
  /** Chooses every default, except for the person's own words; nothing is stored before the save. */
  resetToDefaults: () => void;
  save: () => Promise<void>;
  saving: boolean;
  /** Whether there is something to save. */
  changed: boolean;
}

const SettingsContext = createContext<SettingsContextValue | null>(null);

/** The settings pages share what is changed on them until one of them saves it. */
export function useSettings(): SettingsContextValue {
  const value = useContext(SettingsContext);
  if (!value) throw new Error('useSettings must be used inside <SettingsProvider>');
  return value;
}

function applyLook(changes: Partial<UserPrefs>) {
  const look = Object.entries(changes).filter(([key]) => key in DEFAULT_THEME_PREFS);
  if (look.length) applyThemePrefs(Object.fromEntries(look) as Partial<ThemePrefs>);
}

/** The person's own words stay, and so does what no page could set again: records, and what the operator opens. */
const {
  status_text,
  snooze_until,
  timezone,
  last_backup_at,
  last_backup_size_bytes,
  location_share_default,
  ...RESET
} = DEFAULT_PRIVACY;

/** What was changed again while a save ran is still to be saved. */
const changedSince = (saved: Record<string, unknown>, now: Partial<UserPrefs>) =>
  Object.fromEntries(Object.entries(now).filter(([key, value]) => value !== saved[key]));

export function SettingsProvider({ children }: { children: ReactNode }) {
  const stored = usePrefs();
  // Only the changes are kept, so that saving them takes nothing back that another device has set meanwhile.
  const [changes, setChanges] = useState<Partial<UserPrefs>>({});
  const [saving, setSaving] = useState(false);

  // Without an answer the pages show this phone's copy.
  useEffect(() => void loadPrefs().catch(() => {}), []);

  const value = useMemo(() => {
    const patch = (more: Partial<UserPrefs>) => {
      setChanges((before) => ({ ...before, ...more }));
      // The look is tried on at once.
      applyLook(more);
    };
    const settle = (key: PrefKey) => setChanges(({ [key]: _, ...others }) => others);
    const resetToDefaults = () => setChanges((before) => ({ ...before, ...RESET }));
    const save = async () => {
      setSaving(true);
      // That of a reset has not been tried on.
      applyLook(changes);
      const { synced, error } = await savePrefs(changes);
      await invalidateThemeCache();
      setSaving(false);
      setChanges((now) => changedSince(changes, now));
      if (synced) toast('Settings saved', 'success');
      else if (error && isOnline()) toast(`Saved on this phone. Couldn't sync yet: ${error}`);
      else toast('Saved on this phone. It will sync when you are back online.');
    };
    const changed = Object.keys(changes).length > 0;
    return { settings: { ...stored, ...changes }, patch, settle, resetToDefaults, save, saving, changed };
  }, [stored, changes, saving]);

  return <SettingsContext.Provider value={value}>{children}</SettingsContext.Provider>;
}
