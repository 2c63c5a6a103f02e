type Load = ((path: string | readonly string[]) => Promise<void>) & { isReady?: unknown };

const FIRST_PAUSE_MS = 500;
const LONGEST_PAUSE_MS = 5000;
/** Code that is fetched so soon after a press is fetched for it. */
const ASKED_WITHIN_MS = 1000;

const serverAnswers = () =>
  fetch('/', { method: 'HEAD', cache: 'no-store' }).then(
    ({ ok }) => ok,
    () => false,
  );

/**
 * A screen's code comes from the server when the screen is first opened. While the line is broken that waits, where
 * the bundler's own loader would end the whole app. `onWaiting` hears of it when it is a person who waits.
 */
export function waitForCode(onWaiting: () => void): void {
  const scope = globalThis as unknown as Record<string, Load | string | undefined>;
  const name = `${scope.__METRO_GLOBAL_PREFIX__ ?? ''}__loadBundleAsync`;
  const load = scope[name];
  if (typeof load !== 'function') return;
  let pressedAt = 0;
  window.addEventListener('click', () => (pressedAt = Date.now()), true);
  const patient: Load = async (path) => {
    let answered = false;
    const wasAskedFor = Date.now() - pressedAt < ASKED_WITHIN_MS;
    for (let pause = FIRST_PAUSE_MS; ; pause = Math.min(pause * 2, LONGEST_PAUSE_MS)) {
      try {
        return await load(path);
      } catch (error) {
        // The server is there and doesn't have it.
        if (answered) throw error;
        if (wasAskedFor && pause === FIRST_PAUSE_MS) onWaiting();
        await new Promise((resolve) => setTimeout(resolve, pause));
        answered = await serverAnswers();
      }
    }
  };
  scope[name] = Object.assign(patient, { isReady: load.isReady });
}
