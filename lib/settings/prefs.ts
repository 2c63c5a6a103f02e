import { DEFAULT_PRIVACY, type UserPrefs } from '@/lib/settings/userPrefs';
import { userStore, useUserStore } from '@/lib/user/userStore';

/** This phone's copy of the settings. Changes go through `savePrefs`, which also tells the backend. */
export const prefsRecord = userStore<UserPrefs>({
  key: 'zelko:prefs:v1',
  initial: () => DEFAULT_PRIVACY,
  revive: (stored) => ({ ...DEFAULT_PRIVACY, ...(stored as Partial<UserPrefs>) }),
});

/** The signed-in person's settings. Read them when needed; a change makes a new record. */
export const getPrefs = (): UserPrefs => prefsRecord.get();

/** The same for a component, drawn again after each change. */
export const usePrefs = (): UserPrefs => useUserStore(prefsRecord);

/** The settings as this phone holds them, for whoever can't do with the defaults until they are read. */
export const storedPrefs = (): Promise<UserPrefs> => prefsRecord.load();

/** Takes over values that the caller has written to the backend by itself. */
export function applyPrefs(patch: Partial<UserPrefs>) {
  prefsRecord.update((now) => ({ ...now, ...patch }));
}

/** Quality of picked photos, between 0 and 1. */
export function mediaPickQuality(): number {
  const { keep_originals, low_data_mode, media_quality } = getPrefs();
  if (keep_originals) return 1;
  if (low_data_mode || media_quality === 'data_saver') return 0.5;
  return media_quality === 'high' ? 0.95 : 0.85;
}
