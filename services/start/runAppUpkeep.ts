import { getPrefs } from '@/lib/settings/prefs';
import { phoneNotes } from '@/lib/user/notes';
import {
  clearMediaOlderThan,
  DEVICE_MEDIA_SUPPORTED,
  enforceCacheLimit,
} from '@/services/settings/deviceCache';
import { startAutoStatus } from '@/services/start/startAutoStatus';

/** Housekeeping waits until the start is over. */
const PAUSE_MS = 15_000;
const DAY_MS = 86_400_000;
const HOUR_MS = 3_600_000;
const MEDIA_CLEARED = 'zelko:upkeep:media-cleared-at';
const CACHE_TRIMMED = 'zelko:upkeep:cache-trimmed-at';

let scheduled = false;

/** Keeps the phone's copies within the person's limits, in the background. `force` doesn't wait for the next time. */
export function runAppUpkeep({ force = false }: { force?: boolean } = {}) {
  startAutoStatus();
  if (scheduled) return;
  scheduled = true;
  setTimeout(
    () =>
      tidy(force)
        // Nobody asked for the tidying: what fails in it waits for a later pass.
        .catch(() => {})
        .finally(() => {
          scheduled = false;
        }),
    force ? 0 : PAUSE_MS,
  );
}

async function tidy(force: boolean) {
  const { auto_clear_media_days: days, cache_limit_mb: limit } = getPrefs();
  const now = Date.now();
  const isDue = async (key: string, pause: number) =>
    force || now - (Number(await phoneNotes.read(key)) || 0) > pause;
  // The start of a pass is noted, also when it found nothing or failed.
  const note = (key: string) => phoneNotes.write(key, String(now));

  if (DEVICE_MEDIA_SUPPORTED && days > 0 && (await isDue(MEDIA_CLEARED, DAY_MS))) {
    await clearMediaOlderThan(days).catch(() => {});
    note(MEDIA_CLEARED);
  }
  if (limit > 0 && (await isDue(CACHE_TRIMMED, HOUR_MS))) {
    await enforceCacheLimit(limit).catch(() => {});
    note(CACHE_TRIMMED);
  }
}
