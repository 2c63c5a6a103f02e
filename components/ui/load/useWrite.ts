import { useRef, useState } from 'react';
import { messageOf } from '@/lib/backend/result';
import { showError } from '@/lib/feedback/dialogs';
import { stillSignedIn } from '@/lib/user/userStore';

interface Options {
  /** Writes with different keys run side by side: a row's id, where each row has its own control. */
  key?: string;
  /** Shows the outcome before the backend has it: `() => trips.change(…)`. It is taken back on a refusal. */
  atOnce?: () => () => void;
  /** Read again after the write; it counts as busy until then. */
  reload?: { reload(): Promise<unknown> };
}

/** The title of the dialog that tells a failure, or what to do in its place. */
type Failure = string | ((message: string, error: unknown) => void);

const errorOf = (answer: unknown) =>
  typeof answer === 'object' && answer && 'error' in answer ? answer.error : null;

/**
 * Writes from a screen: one at a time, and a failure is told. `work` throws or answers with an `error`.
 * `write` answers `null` when nothing was written.
 *
 *     const { write, busy } = useWrite();
 *     if (await write('Could not delete', () => deleteTrip(id))) router.back();
 */
export function useWrite() {
  // A second tap may come before the button is drawn as busy.
  const running = useRef(new Set<string>());
  const [keys, setKeys] = useState<string[]>([]);

  async function write<T>(
    failure: Failure,
    work: () => PromiseLike<T>,
    { key = '', atOnce, reload }: Options = {},
  ): Promise<{ value: T } | null> {
    if (running.current.has(key)) return null;
    running.current.add(key);
    setKeys([...running.current]);
    const samePerson = stillSignedIn();
    const takeBack = atOnce?.();
    try {
      const value = await work();
      const error = errorOf(value);
      if (error) throw error;
      await reload?.reload();
      return { value };
    } catch (error) {
      if (!samePerson()) return null;
      takeBack?.();
      if (typeof failure === 'string') showError(failure, error);
      else failure(messageOf(error), error);
      return null;
    } finally {
      running.current.delete(key);
      setKeys([...running.current]);
    }
  }

  return { write, busy: keys.length > 0, isBusy: (key: string) => keys.includes(key) };
}
