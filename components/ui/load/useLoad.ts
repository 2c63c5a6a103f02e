import { keepPreviousData, type QueryKey, useQuery } from '@tanstack/react-query';
import { useId } from 'react';
import { isMalformedId } from '@/lib/backend/result';
import { loads, reloadAll, showChange } from './loads';
import { useAgain } from './useAgain';

export interface Load<T> {
  /** `undefined` until the first answer. It stays when a later read fails. */
  data: T | undefined;
  /** Why the newest read failed. */
  error: Error | null;
  /** What was asked for has an id that nothing can have. */
  isMalformed: boolean;
  /** Whether a read is on its way, the first or a later one. */
  isReading: boolean;
  /** Reads again; answers whether that worked. */
  reload(): Promise<boolean>;
  /** Shows a change at once, and answers with the way to take it back. */
  change(change: (data: T) => T): () => void;
}

interface Options {
  /** Nothing is read until this holds: a sheet is open, an id is known. */
  enabled?: boolean;
  /** For searches: shows the answer to the former key until the new one is there. */
  keepShown?: boolean;
}

/** The part of a `Load` that is the same for all kinds of loading. */
export function stateOf(key: QueryKey, query: { error: Error | null; isFetching: boolean }) {
  return {
    error: query.error,
    isMalformed: isMalformedId(query.error),
    isReading: query.isFetching,
    async reload() {
      await reloadAll(key, true);
      return loads.getQueryState(key)?.status === 'success';
    },
  };
}

function useRead<T>(key: QueryKey, read: () => Promise<T>, options: Options, gcTime?: number): Load<T> {
  const query = useQuery(
    {
      queryKey: key,
      queryFn: () => read(),
      enabled: options.enabled ?? true,
      placeholderData: options.keepShown ? keepPreviousData : undefined,
      ...(gcTime === undefined ? {} : { gcTime }),
    },
    loads,
  );
  return { ...stateOf(key, query), data: query.data, change: (change) => showChange(key, change) };
}

/**
 * What the backend holds, for a screen that shows it: read now, and again when the screen, the app or the line is
 * back. `read` throws when it fails. The key names the reader and all that it is asked with.
 *
 *     const trip = useLoad(['trip', id], () => getTrip(id));
 */
export function useLoad<T>(key: QueryKey, read: () => Promise<T>, options: Options = {}): Load<T> {
  const load = useRead(key, read, options);
  useAgain(load.reload);
  return load;
}

/** For an editor: reads once and keeps no copy, so that nothing old is edited and nothing replaces what was typed. */
export function useLoadOnce<T>(key: QueryKey, read: () => Promise<T>, options: Options = {}): Load<T> {
  const load = useRead(['once', useId(), ...key], read, options, 0);
  useAgain(() => load.data === undefined && load.error && load.reload());
  return load;
}
