import { QueryClient, type QueryKey } from '@tanstack/react-query';
import { onUserChange } from '@/lib/user/userStore';

/** What screens have loaded. When to ask again is decided by the hooks, which know whether their screen is in view. */
export const loads = new QueryClient({
  defaultOptions: {
    queries: { retry: false, networkMode: 'always', refetchOnWindowFocus: false, refetchOnReconnect: false },
  },
});

onUserChange(() => loads.clear());

/** Reads again all that is shown under a key with this beginning. An answer that is still on its way no longer counts. */
export async function reloadAll(key: QueryKey, exact = false): Promise<void> {
  await loads.cancelQueries({ queryKey: key, exact });
  await loads.invalidateQueries({ queryKey: key, exact });
}

interface Changes {
  /** What the backend answered last. */
  base: unknown;
  steps: ((data: never) => unknown)[];
  shown: unknown;
}

const changesOf = new WeakMap<object, Changes>();

/** Shows a change at once. The answer takes back this change alone, whatever was changed since. */
export function showChange<T>(key: QueryKey, change: (data: T) => T): () => void {
  const query = loads.getQueryCache().find({ queryKey: key });
  if (query?.state.data === undefined) return () => {};
  // A read that began before the change would undo it.
  loads.cancelQueries({ queryKey: key, exact: true });
  const now = query.state.data;
  const earlier = changesOf.get(query);
  const changes = earlier && earlier.shown === now ? earlier : { base: now, steps: [], shown: now };
  changesOf.set(query, changes);
  const step = (data: T) => change(data);
  changes.steps.push(step);
  changes.shown = loads.setQueryData(key, step(now as T));

  return () => {
    // After a newer answer of the backend there is nothing left to take back.
    if (loads.getQueryData(key) !== changes.shown) return;
    changes.steps = changes.steps.filter((other) => other !== step);
    const rest = changes.steps.reduce((data, next) => next(data as never), changes.base);
    changes.shown = loads.setQueryData(key, rest);
  };
}
