import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { latest } from '@/lib/async/latest';
import { SITES } from '@/lib/backend/config';
import { APP_BUILD } from '@/lib/device/appVersion';
import { phoneNotes } from '@/lib/user/notes';
import { isActive, watchAppState } from '@/platform/appState';
import { platformName } from '@/platform/device';
import { getItem } from '@/platform/kv';

export interface AppUpdate {
  kind: 'apk';
  version: string;
  build: number;
  url: string;
  notes: string[];
  /** The build in use is too old to go on with. */
  required: boolean;
}

const SNOOZE_KEY = 'zelko:update:snooze';
const FIRST_CHECK = 5_000;
const CHECK_AGE = 30 * 60_000;
const POLL = 5 * 60_000;
const SNOOZE = 12 * 3_600_000;

/** What the feed offers to a phone with this build; `null` when nothing newer or nothing usable. */
export function readFeed(feed: unknown, build: number): AppUpdate | null {
  const android = (feed as { android?: Record<string, unknown> } | null)?.android;
  const offered = Number(android?.build);
  if (!android || !(offered > build)) return null;
  // The address goes to the system, so it must be one of the web.
  if (typeof android.url !== 'string' || !/^https?:\/\//i.test(android.url)) return null;
  return {
    kind: 'apk',
    version: typeof android.version === 'string' ? android.version : '',
    build: offered,
    url: android.url,
    notes: Array.isArray(android.notes) ? android.notes.slice(0, 6).map(String) : [],
    required: Number(android.minBuild ?? 0) > build,
  };
}

/** Asks the product's sites in turn; the first one that answers decides. */
async function findUpdate(): Promise<AppUpdate | null | undefined> {
  // The feed names packages for phones; a browser loads the newest app by itself.
  if (platformName === 'web') return null;
  for (const site of SITES) {
    try {
      const reply = await fetch(`${site}/version.json?t=${Date.now()}`, { cache: 'no-store' });
      if (reply.ok) return readFeed(await reply.json(), APP_BUILD);
    } catch {
      // Not reachable, or something else than the feed: the next site may have it.
    }
  }
  return undefined;
}

const snoozeId = (update: AppUpdate) => `${update.kind}:${update.build}`;

async function isSnoozed(update: AppUpdate): Promise<boolean> {
  if (update.required) return false;
  try {
    const snooze = JSON.parse((await getItem(SNOOZE_KEY)) ?? '{}');
    return snooze?.id === snoozeId(update) && snooze.until > Date.now();
  } catch {
    return false;
  }
}

const onOffer = createStore<AppUpdate | null>(() => null);
const publish = (update: AppUpdate | null) => onOffer.setState(update, true);

let lastCheck = 0;
let started = false;
const checks = latest();

/** Looks for a newer build: `null` for none, `undefined` when no site answered. `force` is the user asking: a snooze does not count then. */
export async function checkForUpdate({ force = false } = {}): Promise<AppUpdate | null | undefined> {
  lastCheck = Date.now();
  const isLatest = checks.start();
  try {
    const update = await findUpdate();
    if (update === undefined) return undefined;
    const hidden = update && !force && (await isSnoozed(update));
    if (isLatest()) publish(hidden ? null : update);
    return update;
  } catch {
    return undefined;
  }
}

export const appUpdate = {
  /** Checks from now on, now and then while the app is in front. */
  start(): void {
    if (started) return;
    started = true;
    const checkIfDue = () => {
      if (isActive() && Date.now() - lastCheck > CHECK_AGE) checkForUpdate();
    };
    setTimeout(checkForUpdate, FIRST_CHECK);
    setInterval(checkIfDue, POLL);
    watchAppState(checkIfDue);
  },
  /** Puts this build off for twelve hours. */
  later(): void {
    const offer = onOffer.getState();
    if (!offer) return;
    const snooze = { id: snoozeId(offer), until: Date.now() + SNOOZE };
    phoneNotes.write(SNOOZE_KEY, JSON.stringify(snooze));
    publish(null);
  },
};

export const useAvailableUpdate = () => useStore(onOffer);
