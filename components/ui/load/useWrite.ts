import { useRef, useState } from 'react';
import { isGone, messageOf } from '@/lib/backend/result';
import { showError } from '@/lib/feedback/dialogs';
import { stillSignedIn } from '@/lib/user/userStore';

interface Options {
  /** Writes with different keys run side by side: a row's id, where each row has its own control. */
  key?: string;
  /** For ticks and switches, where a second tap is meant: it waits for the one before instead of being dropped. */
  inTurn?: boolean;
  /** Shows the outcome before the backend has it: `() => trips.change(…)`. It is taken back on a refusal. */
  atOnce?: () => () => void;
  /** Read again after the write, which counts as busy until then, and when what it was about is gone. */
  reload?: { reload(): Promise<unknown> };
}

/** The title of the dialog that tells a failure, or what to do in its place. */
export type Failure = string | ((message: string, error: unknown) => void);

const errorOf = (answer: unknown) =>
  typeof answer === 'object' && answer && 'error' in answer ? answer.error : null;

async function attempt<T>(
  failure: Failure,
  work: () => PromiseLike<T>,
  { atOnce, reload }: Options,
  earlier?: Promise<unknown>,
): Promise<{ value: T } | null> {
  const samePerson = stillSignedIn();
  const takeBack = atOnce?.();
  try {
    if (earlier) await earlier;
    if (!samePerson()) return null;
    const value = await work();
    const error = errorOf(value);
    if (error) throw error;
    await reload?.reload();
    return { value };
  } catch (error) {
    if (!samePerson()) return null;
    takeBack?.();
    // Else its row would stay in view, and refuse every further try.
    if (isGone(error)) reload?.reload();
    if (typeof failure === 'string') showError(failure, error);
    else failure(messageOf(error), error);
    return null;
  }
}

/**
 * Writes from a screen: one at a time, and a failure is told. `work` throws or answers with an `error`.
 * `write` answers `null` when nothing was written.
 *
 *     const { write, busy } = useWrite();
 *     if (await write('Could not delete', () => deleteTrip(id))) router.back();
 */
export function useWrite() {
  // A second tap may come before the button is drawn as busy.
  const running = useRef(new Map<string, Promise<unknown>>());
  const [keys, setKeys] = useState<string[]>([]);

  async function write<T>(failure: Failure, work: () => PromiseLike<T>, options: Options = {}) {
    const { key = '', inTurn } = options;
    const earlier = running.current.get(key);
    if (earlier && !inTurn) return null;
    const done = attempt(failure, work, options, earlier);
    running.current.set(key, done);
    setKeys([...running.current.keys()]);
    try {
      return await done;
    } finally {
      if (running.current.get(key) === done) running.current.delete(key);
      setKeys([...running.current.keys()]);
    }
  }

  return { write, busy: keys.length > 0, isBusy: (key: string) => keys.includes(key) };
}
