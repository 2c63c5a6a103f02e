/*
 * Loads a long list page by page and hands it out as one flat array with the shape of a `Load`.
 * Each page stores where the next one begins, and the query passes that place to `read` when more
 * is asked for. A reload reads the loaded pages again in order, each from the place that the fresh
 * page before it gave.
 */
import { type InfiniteData, type QueryKey, useInfiniteQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import { loads, showChange } from './loads';
import { useAgain } from './useAgain';
import { type Load, stateOf } from './useLoad';

export interface Pages<Row> extends Load<Row[]> {
  more: { ask(): void; isReading: boolean; hasFailed: boolean; isThere: boolean };
}

/** Where a page begins: after this row, or so many rows down. */
interface Place<Row> {
  last: Row | undefined;
  count: number;
}

interface Page<Row> {
  rows: Row[];
  next: Place<Row> | null;
}

const START = { last: undefined, count: 0 };

/**
 * `useLoad` for a long list. A page with fewer rows than `size` is the last.
 *
 *     const stars = usePages(['stars'], (last?: Star) => getStars(last?.created_at), 50);
 */
export function usePages<Row>(
  key: QueryKey,
  read: (last: Row | undefined, count: number) => Promise<Row[]>,
  size: number,
  { enabled = true } = {},
): Pages<Row> {
  const query = useInfiniteQuery(
    {
      queryKey: key,
      enabled,
      initialPageParam: START as Place<Row>,
      // With a size of 50, a first page of 50 rows leads on to count 50, and 30 more rows end the
      // list. If the total is an exact multiple, one further read comes back empty and ends it.
      async queryFn({ pageParam }): Promise<Page<Row>> {
        const { last, count } = pageParam as Place<Row>;
        const rows = await read(last, count);
        return { rows, next: rows.length < size ? null : { last: rows.at(-1), count: count + rows.length } };
      },
      getNextPageParam: (page: Page<Row>) => page.next,
    },
    loads,
  );
  const state = stateOf(key, query);
  useAgain(state.reload);

  return {
    ...state,
    data: useMemo(() => query.data?.pages.flatMap((page) => page.rows), [query.data]),
    // The changed rows all go into the first page and the others are emptied, since a change may
    // move rows across pages. Each page keeps its `next`, so paging goes on from the same place.
    change: (change) =>
      showChange<InfiniteData<Page<Row>>>(key, (held) => {
        const rows = change(held.pages.flatMap((page) => page.rows));
        return { ...held, pages: held.pages.map((page, i) => ({ ...page, rows: i ? [] : rows })) };
      }),
    more: {
      // A list can reach its end repeatedly, and by default `fetchNextPage` would cancel a read
      // that is under way.
      ask: () => void (query.hasNextPage && !query.isFetching && query.fetchNextPage()),
      isReading: query.isFetchingNextPage,
      hasFailed: query.isFetchNextPageError,
      isThere: query.hasNextPage,
    },
  };
}
