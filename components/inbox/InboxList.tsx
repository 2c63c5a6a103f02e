/*
 * Draws the list of chats from the shared inbox store. Rows of the list in view are narrowed by
 * search, muted chats and tab, and each one left is joined with its state, draft, last message and
 * the partner's presence. Scrolling, row actions, paging and refreshing come in as props, so this
 * part only reads the store. When no row is left, a separate view explains why.
 */
import { FlashList } from '@shopify/flash-list';
import { type ReactNode, useCallback, useMemo } from 'react';
import { RefreshControl, StyleSheet, Text, View } from 'react-native';
import { EmptyState } from '@/components/ui/EmptyState';
import { ZelkoLoader } from '@/components/ui/ZelkoLoader';
import { useChatExtras } from '@/lib/chatExtras';
import { useChatSwipe } from '@/lib/chatSwipe';
import { useOnline } from '@/lib/connectivity';
import { NO_INTERNET, NO_INTERNET_HINT } from '@/lib/friendlyError';
import { describeRow, partnerOf, shownRows } from '@/lib/inboxModel';
import { usePrefs } from '@/lib/prefs';
import { useTheme } from '@/lib/theme';
import type { InboxItem } from '@/queries/conversations';
import { ChatRow, type ChatRowActions, listAccent } from './ChatRow';
import { listInView, useInbox } from './inboxStore';
import type { InboxScroll } from './useInboxScroll';
import { useLastMessageMeta } from './useLastMessageMeta';

interface InboxListProps {
  /** The tab in force. */
  tab: string;
  /**
   * Scrolls with the rows, above the first chat, and stays when the list is empty.
   */
  header: ReactNode;
  /**
   * Carries the list's scroll props and the height of the tab bar that lies over it.
   */
  scroll: InboxScroll;
  actions: ChatRowActions;
  onLoadMore: () => void;
  /**
   * Serves both the pull gesture and the "Try again" button after a failed load.
   */
  onRefresh: () => void;
}

/** The chats that the tab, the search and the archive leave. */
export function InboxList({ tab, header, scroll, actions, onLoadMore, onRefresh }: InboxListProps) {
  const theme = useTheme();
  const extras = useChatExtras();
  const swipe = useChatSwipe();
  const { compact_inbox: compact } = usePrefs();
  const me = useInbox((inbox) => inbox.me);
  // Gives the rows before any narrowing. The empty view uses the same selector for its status, so
  // both speak of the same list.
  const { rows } = useInbox(listInView);
  const states = useInbox((inbox) => inbox.states);
  const drafts = useInbox((inbox) => inbox.drafts);
  const marks = useInbox((inbox) => inbox.marks);
  const online = useInbox((inbox) => inbox.online);
  const live = useInbox((inbox) => inbox.live);
  const generation = useInbox((inbox) => inbox.generation);
  const refreshing = useInbox((inbox) => inbox.refreshing);
  const loadingMore = useInbox((inbox) => inbox.loadingMore);
  const query = useInbox((inbox) => inbox.query);
  const hideMuted = useInbox((inbox) => inbox.hideMuted);
  // Gets the unnarrowed rows, so typing a search or changing the tab doesn't change what it is
  // asked for.
  const lastMessages = useLastMessageMeta(rows, me, generation);

  // Kept between renders, so a change in presence or drafts alone doesn't filter the whole list
  // again.
  const shown = useMemo(
    () => shownRows(rows, { query, hideMuted }, tab, { me, states, extras }),
    [rows, query, hideMuted, tab, me, states, extras],
  );

  // The dependencies name everything a row reads from outside its item. A value used in here but
  // missing there would leave rows showing old data.
  const renderItem = useCallback(
    ({ item }: { item: InboxItem }) => {
      const { id } = item.conversation;
      // Presence, emoji and the verified mark belong to a person, not a chat. Without a partner
      // they fall back to null or false.
      const partner = partnerOf(item, me);
      const mark = partner && marks.get(partner.user_id);
      // Everything about the row that takes reasoning is worked out in describeRow, from the
      // pieces looked up here by chat id.
      const description = describeRow(item, {
        me,
        state: states.get(id),
        extras,
        last: lastMessages.get(id),
        draft: drafts.get(id),
      });
      // The description is spread last, so a field in it wins over a prop of the same name set
      // before it.
      return (
        <ChatRow
          item={item}
          currentUserId={me}
          avatarUrl={partner?.users?.avatar_url ?? null}
          online={!!partner && online.has(partner.user_id)}
          statusEmoji={mark?.emoji ?? null}
          presenceStatus={mark?.status ?? null}
          verified={!!mark?.verified}
          live={live[id] ?? null}
          compact={compact}
          swipeLeft={swipe.left}
          swipeRight={swipe.right}
          actions={actions}
          {...description}
        />
      );
    },
    [me, marks, states, extras, lastMessages, drafts, online, live, compact, swipe, actions],
  );

  const { accent } = listAccent(theme);
  return (
    <FlashList
      {...scroll.listProps}
      data={shown}
      renderItem={renderItem}
      keyExtractor={keyOf}
      // A new message moves a chat to the top. Whoever is there wants to see it.
      maintainVisibleContentPosition={{ disabled: true }}
      ListHeaderComponent={<>{header}</>}
      ListEmptyComponent={<NoChats tab={tab} onRetry={onRefresh} />}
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
      refreshControl={
        <RefreshControl
          refreshing={refreshing}
          onRefresh={onRefresh}
          progressViewOffset={scroll.barHeight}
          colors={[accent]}
          tintColor={accent}
        />
      }
      keyboardShouldPersistTaps="handled"
      keyboardDismissMode="on-drag"
    />
  );
}

/**
 * The conversation id stays the same when a chat moves up, so its key moves with it.
 */
const keyOf = (item: InboxItem) => item.conversation.id;

/**
 * The order of the cases matters. Loading and failure come first, because an empty list says
 * nothing about the chats until a load has succeeded. Then a search explains the gap better than
 * the archive does, and the archive better than the tab.
 */
function NoChats({ tab, onRetry }: { tab: string; onRetry: () => void }) {
  const isOnline = useOnline();
  const { status } = useInbox(listInView);
  const archived = useInbox((inbox) => inbox.archived);
  // Trimmed, so a search of spaces alone doesn't count as one.
  const query = useInbox((inbox) => inbox.query).trim();
  if (status === 'waiting')
    return (
      <View style={styles.loading}>
        <ZelkoLoader label="Loading chats…" />
      </View>
    );
  // Being offline changes the icon and words but not the button, which retries in both cases.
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
  // Search comes before the archive, so a search inside the archive names the query and doesn't
  // claim that nothing is archived.
  if (query) return <EmptyState icon="search" title="No chats found" body={`Nothing matches “${query}”`} />;
  if (archived)
    return <EmptyState icon="archive-outline" title="Nothing archived" body="Archived chats appear here" />;
  // Only the "all" tab may say that there are no conversations; in another tab, chats may exist
  // that just don't fit it.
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

/**
 * The end space of 88 is more than the 80 that the compose button takes up, 24 from the bottom and
 * 56 high.
 */
const styles = StyleSheet.create({
  loading: { minHeight: 240, alignItems: 'center', justifyContent: 'center' },
  more: { textAlign: 'center', paddingVertical: 16, fontSize: 14 },
  end: { height: 88 },
});
