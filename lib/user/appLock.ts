import { useEffect } from 'react';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { isActive, watchAppState } from '@/platform/appState';
import * as kv from '@/platform/kv';
import { askOwner, hasBiometrics } from '@/platform/localAuth';

// The app lock belongs to the phone: it stands whoever is signed in.

const ENABLED_KEY = 'tolvek:appLockEnabled';
const TIMEOUT_KEY = 'tolvek:appLockTimeout';
const SWITCHER_KEY = 'tolvek:appLockHideSwitcher';
const AWAY_KEY = 'tolvek:appLockAwayAt';

/** The system's prompt sends the app to the background and back; so long after it, that is no leaving. */
const PROMPT_ECHO_MS = 1500;

export type AppLockConfig = { enabled: boolean; timeoutMs: number; hideInSwitcher: boolean };

export const LOCK_TIMEOUTS = [
  { value: 0, label: 'Immediately' },
  { value: 60_000, label: 'After 1 minute' },
  { value: 300_000, label: 'After 5 minutes' },
  { value: 3_600_000, label: 'After 1 hour' },
];

const config = createStore<AppLockConfig>(() => ({
  enabled: false,
  timeoutMs: 60_000,
  hideInSwitcher: true,
}));

let loaded: Promise<AppLockConfig> | undefined;
let awayAt: number | null = null;
/** Going away from the lock is no leaving: the app would open to whoever starts it anew right after. */
let locked = false;
let prompts = 0;

/** Reads the stored settings once. When they cannot be read, nobody asked for a lock that we know of. */
export function loadAppLock(): Promise<AppLockConfig> {
  loaded ??= readConfig().catch(() => config.getState());
  return loaded;
}

async function readConfig(): Promise<AppLockConfig> {
  const stored = new Map(await kv.multiGet([ENABLED_KEY, TIMEOUT_KEY, SWITCHER_KEY]));
  const timeout = stored.get(TIMEOUT_KEY);
  const timeoutMs = Number(timeout ?? Number.NaN);
  config.setState({
    enabled: stored.get(ENABLED_KEY) === '1',
    timeoutMs: Number.isFinite(timeoutMs) ? timeoutMs : 60_000,
    hideInSwitcher: stored.get(SWITCHER_KEY) !== '0',
  });
  return config.getState();
}

export const getAppLockConfig = (): AppLockConfig => config.getState();

export function useAppLockConfig(): AppLockConfig {
  useEffect(() => void loadAppLock(), []);
  return useStore(config);
}

export async function setAppLockEnabled(enabled: boolean): Promise<void> {
  await loadAppLock();
  config.setState({ enabled });
  if (enabled) await kv.setItem(ENABLED_KEY, '1');
  else {
    awayAt = null; // a later switch-on starts without an old leaving
    await kv.multiRemove([ENABLED_KEY, AWAY_KEY]);
  }
}

export async function setAppLockTimeout(timeoutMs: number): Promise<void> {
  await loadAppLock();
  config.setState({ timeoutMs });
  await kv.setItem(TIMEOUT_KEY, String(timeoutMs));
}

export async function setHideInAppSwitcher(hideInSwitcher: boolean): Promise<void> {
  await loadAppLock();
  config.setState({ hideInSwitcher });
  await kv.setItem(SWITCHER_KEY, hideInSwitcher ? '1' : '0');
}

/** The app goes to the background. The memory serves the return, the phone the next launch. */
export function noteAppLeft() {
  if (!config.getState().enabled || prompts > 0 || locked) return;
  awayAt = Date.now();
  // A launch that finds no time, or an older one, errs towards locking.
  kv.setItem(AWAY_KEY, String(awayAt)).catch(() => {});
}

export function shouldLockOnReturn(): boolean {
  const { enabled, timeoutMs } = config.getState();
  if (!enabled || prompts > 0 || awayAt === null) return false;
  locked ||= Date.now() - awayAt >= timeoutMs;
  return locked;
}

export async function shouldLockOnLaunch(): Promise<boolean> {
  locked = await wasAwayTooLong();
  return locked;
}

/** Anything that speaks against knowing how long the app was away locks it. */
async function wasAwayTooLong(): Promise<boolean> {
  const { enabled, timeoutMs } = await loadAppLock();
  if (!enabled) return false;
  const left = Number(await kv.getItem(AWAY_KEY).catch(() => null));
  if (!left) return true;
  const away = Date.now() - left;
  return away < 0 || away >= timeoutMs;
}

/** While the system asks for the owner, and until the app is back from that: nobody has left. */
export const isAuthenticating = (): boolean => prompts > 0;

function endPrompt() {
  const end = () => void prompts--;
  if (isActive()) {
    end();
    return;
  }
  // A passcode screen is an app of its own; its answer comes before this one is in front again.
  const settle = () => {
    clearTimeout(patience);
    stop();
    setTimeout(end, 0); // after everybody has heard of the return
  };
  const stop = watchAppState((phase) => phase === 'active' && settle());
  const patience = setTimeout(settle, PROMPT_ECHO_MS);
}

export const isBiometricAvailable = (): Promise<boolean> => hasBiometrics().catch(() => false);

/** Asks for the phone's owner: fingerprint, face or passcode. Every failure is a no. */
export async function authenticate(prompt = 'Unlock Vantiro'): Promise<boolean> {
  prompts++;
  const isOwner = await askOwner(prompt).catch(() => false);
  if (isOwner) {
    awayAt = null;
    locked = false;
  }
  endPrompt();
  return isOwner;
}
