import { getPrefs } from '@/lib/settings/prefs';

// What the app does by itself around the signed-in person. Nobody waits for these jobs and none of them reports a
// failure: the next start or return runs them again. Each loads its module when it first runs.

const SETTLED_AFTER_MS = 8000;

const quietly = (job: () => Promise<unknown>) => void job().catch(() => {});

const sendDueMessages = async (userId: string) =>
  (await import('@/queries/interactive/scheduled')).dispatchDueScheduled(userId);
const pruneOldDrafts = async () =>
  (await import('@/services/chat/drafts')).pruneDrafts(getPrefs().drafts_retention_days);

const recordStart = async (userId: string) => {
  const [{ recordLogin }, device] = await Promise.all([
    import('@/queries/account/loginLog'),
    import('@/lib/device/device'),
  ]);
  return recordLogin(userId, device.getPlatform(), device.getDeviceLabel(), device.getAppVersion());
};

const backUp = async (userId: string) =>
  (await import('@/services/settings/backups')).maybeAutoBackup(userId);

const checkDevice = async () => (await import('@/services/account/deviceCheck')).checkThisSession();
const keepUp = async () => (await import('@/services/start/runAppUpkeep')).runAppUpkeep();

/** Once for each run of the app, when it starts with somebody signed in. */
export function runStartJobs(userId: string) {
  quietly(checkDevice);
  quietly(() => recordStart(userId));
  // Away from the first screen's work.
  setTimeout(() => {
    quietly(pruneOldDrafts);
    quietly(() => backUp(userId));
  }, SETTLED_AFTER_MS);
}

/** Each time the person comes back to the app. */
export function runReturnJobs(userId: string) {
  quietly(() => sendDueMessages(userId));
  quietly(checkDevice);
  quietly(keepUp);
}

/** After a sign-in while the app runs. */
export const runSignInJobs = () => quietly(checkDevice);

/** Whenever the account service tells of a session. */
export const runSessionJobs = () => quietly(keepUp);
