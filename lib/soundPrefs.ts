import { useSyncExternalStore } from 'react';
import * as kv from '@/platform/kv';

// Sounds belong to the phone, not to the person: a tablet on the desk stays silent whoever uses it.

export interface SoundPrefs {
  callRingtone: 'classic' | 'pulse' | 'chime' | 'silent';
  messageSound: 'blip' | 'silent';
  callVibrate: boolean;
}

export const DEFAULT_SOUND_PREFS: SoundPrefs = {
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

const KEY = 'zelko:sound:v1';

let current = { ...DEFAULT_SOUND_PREFS };
/** A choice made while the phone is still being read is newer than what the read brings. */
let chosen = false;
const listeners = new Set<() => void>();

function show(next: SoundPrefs) {
  current = next;
  for (const listener of [...listeners]) listener();
}

export const getSoundPrefs = (): SoundPrefs => current;

export function setSoundPrefs(patch: Partial<SoundPrefs>) {
  chosen = true;
  show({ ...current, ...patch });
  kv.setItem(KEY, JSON.stringify(current)).catch(() => {});
}

export async function loadSoundPrefs(): Promise<void> {
  try {
    const text = await kv.getItem(KEY);
    if (text && !chosen) show({ ...DEFAULT_SOUND_PREFS, ...JSON.parse(text) });
  } catch {}
}

const subscribe = (listener: () => void) => {
  listeners.add(listener);
  return () => listeners.delete(listener);
};

export const useSoundPrefs = (): SoundPrefs => useSyncExternalStore(subscribe, getSoundPrefs, getSoundPrefs);
