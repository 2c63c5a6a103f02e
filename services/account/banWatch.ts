import { latest } from '@/lib/async/latest';
import { setSuspendedNow } from '@/lib/backend/suspension';

/** An account-wide suspension; without an end it is permanent. */
export type Ban = { reason: string | null; expires_at: string | null };

type Options = {
  /** The ban in force; `known` is false when it could not be read. */
  findBan: () => Promise<{ ban: Ban | null; known: boolean }>;
  onBan: (ban: Ban | null) => void;
};

const SPACING_MS = 5000;

/** When to look again at a held ban: a little after its end, and now and then in case it is lifted. */
export function recheckDelay(until: string | null, now: number): number {
  const end = until ? Date.parse(until) : Number.NaN;
  const delay = Number.isNaN(end) ? Number.POSITIVE_INFINITY : end - now + 3000;
  return Math.min(Math.max(delay, 5000), 120_000);
}

/** Keeps the app informed whether the signed-in account is suspended. */
export function banWatch({ findBan, onBan }: Options) {
  const checks = latest();
  let running = false;
  let lastStart = Number.NEGATIVE_INFINITY;
  let held: Ban | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const lookAgain = () => {
    clearTimeout(timer);
    if (held) timer = setTimeout(() => check(true), recheckDelay(held.expires_at, Date.now()));
  };
  const apply = (ban: Ban | null) => {
    held = ban;
    setSuspendedNow(ban !== null);
    onBan(ban);
    lookAgain();
  };

  /** Many things ask for a check at once; only forced ones may follow each other closely. */
  async function check(forced = false) {
    if (running || (!forced && Date.now() - lastStart < SPACING_MS)) return;
    running = true;
    lastStart = Date.now();
    const isLatest = checks.start();
    const { ban, known } = await findBan().catch(() => ({ ban: null, known: false }));
    if (!isLatest()) return;
    running = false;
    if (known) apply(ban);
    else lookAgain(); // keeps what is known, and keeps asking
  }

  return {
    check,
    /** The person has signed out: an answer that is still out was about them. */
    clear() {
      checks.cancel();
      running = false;
      apply(null);
    },
    stop() {
      checks.cancel();
      clearTimeout(timer);
    },
  };
}
