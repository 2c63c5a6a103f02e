/**
 * Work that never runs twice at once. Asked for meanwhile, it runs once more afterwards, however often that was: the
 * run under way may have begun too early to see what the caller knows. It must not throw.
 */
export function oneAtATime(work: () => Promise<unknown>): () => Promise<void> {
  let running: Promise<void> | null = null;
  let isWanted = false;
  async function run() {
    try {
      while (isWanted) {
        isWanted = false;
        await work();
      }
    } finally {
      running = null;
    }
  }
  return () => {
    isWanted = true;
    running ??= run();
    return running;
  };
}
