import { FlashList, type FlashListProps } from '@shopify/flash-list';
import { isValidElement, type ReactElement, type ReactNode } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { Button } from '@/components/ui/Button';
import { EmptyState } from '@/components/ui/EmptyState';
import { RowBoundary } from '@/components/ui/RowBoundary';
import { space, useTheme } from '@/lib/look/theme';
import { type EmptyWords, Waiting } from './Loaded';
import type { Load } from './useLoad';
import type { Pages } from './usePages';
import { useRefresh } from './useRefresh';

type ListProps<Row> = Pick<FlashListProps<Row>, 'numColumns' | 'getItemType' | 'contentContainerStyle'>;

interface Common<Row> extends ListProps<Row> {
  /** What failed, in the user's words: "Could not load your trips". */
  failure: string;
  empty: EmptyWords | ReactElement | null;
  row: (row: Row, index: number) => ReactNode;
  /** Rows without an `id` or a `key` name theirs here. */
  keyOf?: (row: Row) => string;
  /** Above the rows, also while they load. */
  header?: ReactElement | null;
  /** Below the rows, once they are there. */
  footer?: ReactElement | null;
  /** For cards: margins around the list and between its rows. */
  spaced?: boolean;
}

type Props<T, Row> = Common<Row> &
  (
    | { load: Load<Row[]> | Pages<Row>; rows?: undefined }
    /** `rows` makes the list from what was loaded: filters it, or adds headings. */
    | { load: Load<T>; rows: (data: T) => Row[] }
  );

function ownKey(row: unknown, index: number) {
  const { key, id } = row as { key?: unknown; id?: unknown };
  return String(key ?? id ?? index);
}

/** A list that is loaded: loader, failure, empty state, pull to refresh and further pages. */
export function LoadedList<T, Row>(props: Props<T, Row>) {
  const { load, rows, failure, empty, row, keyOf = ownKey, header, footer, spaced, ...list } = props;
  const refresh = useRefresh(load.reload);
  const more = 'more' in load ? load.more : undefined;
  const data = load.data === undefined ? undefined : rows ? rows(load.data as T) : (load.data as Row[]);
  const nothing = !empty || isValidElement(empty) ? empty : <EmptyState {...(empty as EmptyWords)} />;

  return (
    <FlashList
      {...list}
      data={data ?? []}
      keyExtractor={keyOf}
      renderItem={({ item, index }) => (
        <View style={[spaced && styles.spacedRow, !!list.numColumns && styles.cell]}>
          <RowBoundary shows={item} draw={() => row(item, index)} />
        </View>
      )}
      contentContainerStyle={[spaced && styles.spaced, list.contentContainerStyle]}
      // A new first row is to be seen, not kept above the edge.
      maintainVisibleContentPosition={{ disabled: true }}
      keyboardShouldPersistTaps="handled"
      refreshControl={refresh}
      onEndReached={more?.hasFailed ? undefined : more?.ask}
      ListHeaderComponent={header}
      ListEmptyComponent={data ? nothing : <Waiting load={load} failure={failure} />}
      ListFooterComponent={
        data && (
          <>
            {more && <More {...more} />}
            {footer}
          </>
        )
      }
    />
  );
}

function More({ ask, isReading, hasFailed }: Pages<unknown>['more']) {
  const theme = useTheme();
  if (isReading) return <ActivityIndicator aria-label="Loading…" color={theme.purple} style={styles.more} />;
  if (!hasFailed) return null;
  return <Button label="Could not load more. Try again" kind="secondary" onPress={ask} style={styles.more} />;
}

const styles = StyleSheet.create({
  spaced: { padding: space.l },
  spacedRow: { paddingBottom: space.m },
  /** As high as the highest beside it. */
  cell: { flexGrow: 1 },
  more: { margin: space.l },
});
