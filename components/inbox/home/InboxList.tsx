import { FlashList } from '@shopify/flash-list';
import { useCallback, useEffect, useMemo } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { shownRows } from '@/components/inbox/open/inboxModel';
import { listInView, useInbox } from '@/components/inbox/open/inboxStore';
import { InboxRow } from '@/components/inbox/rows/InboxRow';
import type { ChatRowActions } from '@/components/inbox/rows/rowActions';
import { useLastMessageMeta } from '@/components/inbox/rows/useLastMessageMeta';
import { EmptyState } from '@/components/ui/EmptyState';
import { useRefresh } from '@/components/ui/load/useRefresh';
import { RowBoundary } from '@/components/ui/RowBoundary';
import { ZelkoLoader } from '@/components/ui/ZelkoLoader';
import { useOnline } from '@/lib/backend/connectivity';
import { NO_INTERNET, NO_INTERNET_HINT } from '@/lib/backend/friendlyError';
import { useTheme } from '@/lib/look/theme';
import { platformName } from '@/platform/device';
import type { InboxItem } from '@/queries/chat/conversations';
import { useChatExtras } from '@/services/chat/chatExtras';
import { ListTop } from './ListTop';
import type { InboxScroll } from './useInboxScroll';

/** Chats that fill a screen, and how many are looked through for them. */
const ENOUGH = 12;
const MOST_SOUGHT = 500;

interface InboxListProps {
  /** The tab in force. */
  tab: string;
  hasRail: boolean;
  scroll: InboxScroll;
  actions: ChatRowActions;
  onLoadMore: () => void;
  onRefresh: () => Promise<unknown>;
}

/** The chats that the tab, the search and the archive leave. */
export function InboxList({ tab, hasRail, scroll, actions, onLoadMore, onRefresh }: InboxListProps) {
  const theme = useTheme();
  const extras = useChatExtras();
  const me = useInbox((inbox) => inbox.me);
  const { rows, hasMore } = useInbox(listInView);
  const states = useInbox((inbox) => inbox.states);
  const generation = useInbox((inbox) => inbox.generation);
  const refreshControl = useRefresh(onRefresh, scroll.barHeight);
  const loadingMore = useInbox((inbox) => inbox.loadingMore);
  const query = useInbox((inbox) => inbox.query);
  const hideMuted = useInbox((inbox) => inbox.hideMuted);

  const shown = useMemo(
    () => shownRows(rows, { query, hideMuted }, tab, { me, states, extras }),
    [rows, query, hideMuted, tab, me, states, extras],
  );

  useLastMessageMeta(rows, me, generation);
  const renderItem = useCallback(
    ({ item }: { item: InboxItem }) => (
      <RowBoundary
        shows={item}
        draw={() => <InboxRow item={item} actions={actions} />}
        fallback="This chat can’t be shown."
      />
    ),
    [actions],
  );

  const { barHeight } = scroll;

  // A tab may hold few of the chats that are loaded, and more of those that aren't.
  const isSparse = shown.length < ENOUGH && rows.length < MOST_SOUGHT && !query;
  useEffect(() => {
    if (isSparse && hasMore) onLoadMore();
  }, [isSparse, hasMore, rows.length, onLoadMore]);

  // The same elements as long as they say the same, so that a new message leaves them alone.
  const top = useMemo(
    () => <ListTop tab={tab} hasRail={hasRail} barHeight={barHeight} onOpenChat={actions.open} />,
    [tab, hasRail, barHeight, actions],
  );
  const empty = useMemo(() => <NoChats tab={tab} onRetry={onRefresh} />, [tab, onRefresh]);
  return (
    <FlashList
      {...scroll.listProps}
      data={shown}
      renderItem={renderItem}
      keyExtractor={keyOf}
      // A new message moves a chat to the top. Whoever is there wants to see it.
      maintainVisibleContentPosition={{ disabled: true }}
      ListHeaderComponent={top}
      ListEmptyComponent={empty}
      ListFooterComponent={
        loadingMore ? (
          <Text style={[styles.more, { color: theme.textMuted }]}>Loading…</Text>
        ) : (
          // The last chat can be scrolled clear of the round buttons.
          <View style={styles.end} />
        )
      }
      onEndReached={onLoadMore}
      onEndReachedThreshold={0.5}
      refreshControl={refreshControl}
      keyboardShouldPersistTaps="handled"
      // A browser takes every scroll for a drag, also the list's own when the search opens.
      keyboardDismissMode={platformName === 'web' ? 'none' : 'on-drag'}
    />
  );
}

const keyOf = (item: InboxItem) => item.conversation.id;

function NoChats({ tab, onRetry }: { tab: string; onRetry: () => unknown }) {
  const isOnline = useOnline();
  const { status } = useInbox(listInView);
  const archived = useInbox((inbox) => inbox.archived);
  const query = useInbox((inbox) => inbox.query).trim();
  if (status === 'waiting')
    return (
      <View style={styles.loading}>
        <ZelkoLoader label="Loading chats…" />
      </View>
    );
  if (status === 'failed')
    return (
      <EmptyState
        icon={isOnline ? 'alert-circle-outline' : 'cloud-offline-outline'}
        title={isOnline ? 'Could not load your chats' : NO_INTERNET}
        body={isOnline ? 'Something went wrong on the way. Please try again.' : NO_INTERNET_HINT}
        action="Try again"
        onAction={onRetry}
      />
    );
  if (query) return <EmptyState icon="search" title="No chats found" body={`Nothing matches “${query}”`} />;
  if (archived)
    return <EmptyState icon="archive-outline" title="Nothing archived" body="Archived chats appear here" />;
  return tab === 'all' ? (
    <EmptyState
      icon="chatbubbles-outline"
      title="No conversations yet"
      body="Tap the + button to start a chat"
    />
  ) : (
    <EmptyState
      icon="chatbubbles-outline"
      title="No chats here"
      body="Chats that fit this tab show up here"
    />
  );
}

const styles = StyleSheet.create({
  loading: { minHeight: 240, alignItems: 'center', justifyContent: 'center' },
  more: { textAlign: 'center', paddingVertical: 16, fontSize: 14 },
  end: { height: 88 },
});
