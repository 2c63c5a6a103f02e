/*
 * Keeps the sound choices in one phone store, with the option lists for choosing them. Reading and
 * changing both go through that store, and a change replaces the whole record.
 */
import { phoneStore, usePhoneStore } from '@/lib/user/phoneStore';

// Sounds belong to the phone, not to the person: a tablet on the desk stays silent whoever uses it.

export interface SoundPrefs {
  callRingtone: 'classic' | 'pulse' | 'chime' | 'silent';
  messageSound: 'blip' | 'silent';
  callVibrate: boolean;
}

const DEFAULT_SOUND_PREFS: SoundPrefs = {
  callRingtone: 'classic',
  messageSound: 'blip',
  callVibrate: true,
};

export const RINGTONE_OPTIONS: { id: SoundPrefs['callRingtone']; label: string }[] = [
  { id: 'classic', label: 'Classic' },
  { id: 'pulse', label: 'Pulse' },
  { id: 'chime', label: 'Chime' },
  { id: 'silent', label: 'Silent' },
];

export const MESSAGE_SOUND_OPTIONS: { id: SoundPrefs['messageSound']; label: string }[] = [
  { id: 'blip', label: 'Blip' },
  { id: 'silent', label: 'Silent' },
];

const store = phoneStore<SoundPrefs>({
  key: 'zelko:sound:v1',
  initial: DEFAULT_SOUND_PREFS,
  // Stored fields win over the defaults, and absent ones are filled in: '{"callVibrate":false}'
  // still gives "classic" and "blip".
  parse: (text) => ({ ...DEFAULT_SOUND_PREFS, ...JSON.parse(text) }),
});

export const getSoundPrefs = store.get;
export const loadSoundPrefs = store.load;
export const useSoundPrefs = (): SoundPrefs => usePhoneStore(store);
/**
 * Merges into the current record, so a caller passes only the fields that change.
 */
export const setSoundPrefs = (patch: Partial<SoundPrefs>): void => store.set({ ...store.get(), ...patch });
