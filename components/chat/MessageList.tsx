/*
 * Joins the open chat's messages, uploads and outbox texts into one list with date lines and an
 * unread divider, and keeps the reader's place in it. The store's slices go through buildChatList
 * into items. Older pages are written back to the store, which rebuilds items and so the list.
 * Jumps and the unread start load long pages first when their target lies further back, then
 * scroll by item id. Scroll events and visible rows flow the other way, into atBottom, newCount,
 * the read marks and the date pill.
 */
import { Ionicons } from '@expo/vector-icons';
import { FlashList, type FlashListRef } from '@shopify/flash-list';
import { type Ref, useCallback, useEffect, useImperativeHandle, useMemo, useRef, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { toast } from '@/components/ui/Toast';
import { ZelkoLoader } from '@/components/ui/ZelkoLoader';
import { buildChatList, type ChatListItem, prependOlder, UNREAD_DIVIDER_ID } from '@/lib/chatList';
import type { OutboxItem } from '@/lib/outbox';
import { usePrefs } from '@/lib/prefs';
import { useTheme } from '@/lib/theme';
import { formatDateDivider } from '@/lib/time';
import { markAsRead } from '@/queries/conversations';
import { getMessages, getMessagesForForward } from '@/queries/messages';
import { PendingUploadBubble } from './attachments/PendingUploadBubble';
import { type PendingUpload, useUploads } from './attachments/uploads';
import { ChatMessageRow } from './ChatMessageRow';
import { type ChatMessage, isGroupLike, isProtected, useChat, useChatStore } from './chatStore';
import { FloatingDatePill, type FloatingDatePillHandle } from './FloatingDatePill';
import type { BubbleCallbacks } from './MessageBubble';
import { OutboxBubble } from './OutboxBubble';
import type { ChatSession } from './openChat';
import { useReadMarks } from './useReadMarks';

/**
 * One union for all rows of the list; kind tells them apart in renderItem, onViewable and typeOf.
 */
type Item = ChatListItem<ChatMessage, PendingUpload, OutboxItem>;

/**
 * Also the test for the end of history: loadOlder takes an answer with fewer rows than this as the
 * last page.
 */
const PAGE = 50;
const LONG_PAGE = 200;
/**
 * With 200 messages a page, one jump loads 3000 older messages at most before it gives up.
 */
const MOST_LONG_PAGES = 15;
/**
 * Distance from the end, in layout points, within which the reader still counts as being at the
 * bottom.
 */
const BOTTOM = 80;
const HIGHLIGHT_MS = 1800;
const GONE = "This message isn't available anymore";

export interface MessageListHandle {
  /** Scrolls to a message, loading older pages until it is there. */
  jumpTo(messageId: string): void;
  /**
   * Also clears newCount and, if markAll's conditions hold, marks the chat as read.
   */
  scrollToBottom(): void;
}

/** The messages of the open chat, newest at the bottom. */
export function MessageList(props: {
  ref: Ref<MessageListHandle>;
  session: ChatSession | null;
  callbacks: BubbleCallbacks;
  onSelect: (messageId: string) => void;
}) {
  const { ref, session, callbacks, onSelect } = props;
  const chat = useChatStore();
  const theme = useTheme();
  const prefs = usePrefs();
  const list = useRef<FlashListRef<Item>>(null);
  const datePill = useRef<FloatingDatePillHandle>(null);
  const [loadingOlder, setLoadingOlder] = useState(false);
  // A ref beside the state, because the list can ask for older messages again before a render has
  // carried loadingOlder through.
  const isLoading = useRef(false);
  // The id of a jump whose row isn't in the list yet. Either the effect on items or the timer in
  // jumpTo clears it, whichever comes first, and a newer jump overwrites it.
  const awaited = useRef<string | null>(null);
  const highlightTimer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const onVisible = useReadMarks(session);

  // What is drawn is subscribed to here. The callbacks below read chat.getState() instead, so that
  // they see the present state after an await and needn't be rebuilt on each change.
  const messages = useChat((state) => state.messages);
  const uploads = useUploads(useChat((state) => state.conversationId));
  const outbox = useChat((state) => state.outbox);
  const hiddenIds = useChat((state) => state.hiddenIds);
  const mutedSenders = useChat((state) => state.mutedSenders);
  const unread = useChat((state) => state.unread);
  const me = useChat((state) => state.me);
  const isGroup = useChat(isGroupLike);
  const isDirect = useChat((state) => !!state.otherUserId);
  const loaded = useChat((state) => state.loaded);
  const firstPageIn = useChat((state) => state.firstPageIn);
  const showLoader = useChat((state) => state.showLoader);
  const selecting = useChat((state) => state.selecting);
  const selectedIds = useChat((state) => state.selectedIds);
  const starredIds = useChat((state) => state.starredIds);
  const partnerLastRead = useChat((state) => state.partnerLastRead);
  const highlightedId = useChat((state) => state.highlightedId);
  const hideOwnForwardCount = useChat((state) => state.hideForwardCount);
  const protects = useChat(isProtected);
  const visuals = useChat((state) => state.visuals);

  const items = useMemo(
    () =>
      buildChatList<ChatMessage, PendingUpload, OutboxItem>({
        messages,
        uploads,
        outbox,
        me,
        hiddenIds,
        mutedSenders: isGroup ? mutedSenders : null,
        unreadSince: unread?.since,
      }),
    [messages, uploads, outbox, me, hiddenIds, mutedSenders, isGroup, unread],
  );
  // scrollToItem is created once and would otherwise search the items of the first render for
  // good.
  const itemsNow = useRef(items);
  itemsNow.current = items;

  // ------------------------------------------------------------------------------------ older pages

  const loadOlder = useCallback(async () => {
    // Messages are held oldest first, so the first one's time is the cursor for the page before
    // it. Without any message there is no cursor, and nothing is loaded.
    const { conversationId, hasOlder, messages: held, firstPageIn: ready } = chat.getState();
    const before = held[0]?.created_at;
    if (isLoading.current || !hasOlder || !ready || !before) return;
    isLoading.current = true;
    setLoadingOlder(true);
    const { data } = await getMessages(conversationId, { limit: PAGE, before });
    isLoading.current = false;
    setLoadingOlder(false);
    // The reader may have gone to another chat during the request, and this page must not land
    // there. After a failed load hasOlder stays true, so reaching the top again retries.
    if (!data || chat.getState().conversationId !== conversationId) return;
    // Read afresh, since messages may have arrived while the request ran; writing back the earlier
    // array would drop them.
    const now = chat.getState().messages;
    const next = prependOlder(now, data);
    // 50 rows that add something mean there may be more; 37 rows end the paging. So does a full
    // page for which prependOlder returns the same array, as the cursor would then never move.
    chat.setState({ messages: next, hasOlder: data.length === PAGE && next !== now });
  }, [chat]);

  const loadOlderUntil = useCallback(
    async (time: string) => {
      // Set for the whole run, so that loadOlder returns early when the list reaches its start
      // while the long pages come in.
      isLoading.current = true;
      setLoadingOlder(true);
      for (let page = 0; page < MOST_LONG_PAGES; page++) {
        const { conversationId, messages: held } = chat.getState();
        const before = held[0]?.created_at;
        // Timestamps are compared as strings, which follows time only while both have the same
        // format. For a target of 09:00, a first message at 10:00 loads another page, and one at
        // 08:40 ends the loop.
        if (!before || before <= time) break;
        const { data } = await getMessages(conversationId, { limit: LONG_PAGE, before });
        if (!data) break;
        const now = chat.getState().messages;
        const next = prependOlder(now, data);
        chat.setState({ messages: next });
        // A full page that brought something new goes on to the next. Anything else means history
        // is used up, so loadOlder is told to stop as well.
        if (data.length === LONG_PAGE && next !== now) continue;
        chat.setState({ hasOlder: false });
        break;
      }
      isLoading.current = false;
      setLoadingOlder(false);
    },
    [chat],
  );

  // ------------------------------------------------------------------------------------ jumps

  const scrollToItem = useCallback((id: string, viewPosition = 0.5, animated = true): boolean => {
    // The result says only whether the row is in the list. The scroll itself runs on afterwards,
    // and its failure is swallowed.
    const index = itemsNow.current.findIndex((item) => item.id === id);
    if (index < 0) return false;
    list.current?.scrollToIndex({ index, viewPosition, animated }).catch(() => {});
    return true;
  }, []);

  const showMessage = useCallback(
    (id: string): boolean => {
      if (!scrollToItem(id)) return false;
      chat.setState({ highlightedId: id });
      // Without this, the timer of an earlier jump would end the new highlight too soon: with
      // jumps at 0 and 1000 ms, the second would be lit for 800 ms instead of 1800.
      clearTimeout(highlightTimer.current);
      highlightTimer.current = setTimeout(() => chat.setState({ highlightedId: null }), HIGHLIGHT_MS);
      return true;
    },
    [chat, scrollToItem],
  );

  const jumpTo = useCallback(
    async (id: string) => {
      if (chat.getState().hiddenIds.has(id)) return toast('You deleted this message');
      if (showMessage(id)) return;
      // The row isn't in the list, so it is fetched by itself: it tells whether the message
      // belongs to this chat and how far back to load.
      const [row] = await getMessagesForForward([id]);
      if (!row || row.conversation_id !== chat.getState().conversationId) return toast(GONE);
      // Set before loading, so that the effect below can show the message as soon as a page brings
      // it.
      awaited.current = id;
      await loadOlderUntil(row.created_at);
      // The fallback for when the effect hasn't found the row. An id that no longer matches means
      // the message was shown already or another jump has taken over, and then no toast may
      // appear.
      setTimeout(() => {
        if (awaited.current !== id) return;
        awaited.current = null;
        if (!showMessage(id)) toast(GONE);
      }, 400);
    },
    [chat, loadOlderUntil, showMessage],
  );

  useEffect(() => {
    const id = awaited.current;
    // Runs on each change of items, but does nothing until the awaited row is among them.
    if (!id || !items.some((item) => item.id === id)) return;
    awaited.current = null;
    // A frame later, so that the list has received the new items before it is told to scroll to
    // one of them.
    requestAnimationFrame(() => showMessage(id));
  }, [items, showMessage]);

  useEffect(() => () => clearTimeout(highlightTimer.current), []);

  const markAll = useCallback(() => {
    // Nothing is marked while readTracking is 'pending' or the session is out of view, so a scroll
    // event alone can't mark unseen messages as read.
    const { me: reader, conversationId, readTracking } = chat.getState();
    if (reader && readTracking !== 'pending' && session?.inView()) markAsRead(reader, conversationId);
  }, [chat, session]);

  const scrollToBottom = useCallback(() => {
    // The store is set at once rather than by onScroll, so the count of new messages goes away
    // before the animation ends.
    list.current?.scrollToEnd({ animated: true });
    chat.setState({ newCount: 0, atBottom: true });
    markAll();
  }, [chat, markAll]);

  useImperativeHandle(ref, () => ({ jumpTo, scrollToBottom }), [jumpTo, scrollToBottom]);

  // Where the unread messages begin is where the reader wants to start.
  const unreadShown = useRef(false);
  useEffect(() => {
    // Waits for the first page and runs once per mount; a later change of unread must not pull the
    // reader back up.
    if (!unread || !firstPageIn || unreadShown.current) return;
    unreadShown.current = true;
    // Puts the divider at the top edge without animation, and starts read tracking 400 ms later,
    // when the list has had time to come to rest there.
    const settle = () => {
      scrollToItem(UNREAD_DIVIDER_ID, 0, false);
      setTimeout(() => chat.setState({ readTracking: 'tracking' }), 400);
    };
    // If even the oldest message held is newer than the first unread one, the divider's place
    // isn't loaded yet and older pages have to come first.
    const oldest = chat.getState().messages[0]?.created_at;
    if (oldest && oldest > unread.firstAt) loadOlderUntil(unread.firstAt).then(() => setTimeout(settle, 50));
    else setTimeout(settle, 50);
  }, [unread, firstPageIn, chat, loadOlderUntil, scrollToItem]);

  // What I send brings me down; what others send doesn't.
  const newest = items.at(-1);
  const newestId = newest?.id;
  // Tied to the id of the last row, so older pages added at the top don't set it off.
  useEffect(() => {
    // Rows that aren't messages, such as outbox texts and uploads, carry no sender to compare and
    // count as mine.
    const isMine = newest && (newest.kind !== 'message' || newest.message.sender_id === me);
    if (isMine && !chat.getState().atBottom) list.current?.scrollToEnd({ animated: true });
  }, [newestId]);

  // ------------------------------------------------------------------------------------ rows

  const renderItem = ({ item }: { item: Item }) => {
    switch (item.kind) {
      case 'unread':
        return (
          <View style={[styles.unread, { backgroundColor: theme.purpleTint }]} accessibilityRole="header">
            <Text style={[styles.unreadText, { color: theme.text }]}>Unread messages</Text>
          </View>
        );
      case 'date':
        return (
          <View style={styles.dateLine}>
            <Text style={[styles.date, { color: theme.textMuted, backgroundColor: theme.surfaceElevated }]}>
              {item.label}
            </Text>
          </View>
        );
      case 'outbox':
        return <OutboxBubble item={item.item} />;
      case 'pending':
        return <PendingUploadBubble upload={item.upload} />;
      case 'message': {
        const { message } = item;
        const isMine = message.sender_id === me;
        // partnerLastRead is one time for the whole chat: each message created at or before it
        // shows as read, and without it none does. Protection applies only to media from others.
        return (
          <ChatMessageRow
            message={message}
            isMine={isMine}
            me={me}
            first={item.first}
            last={item.last}
            showName={isGroup}
            showAvatar={isGroup && prefs.show_member_avatars_inline !== false}
            showTicks={isDirect}
            isRead={!!partnerLastRead && message.created_at <= partnerLastRead}
            isHighlighted={highlightedId === message.id}
            isStarred={starredIds.has(message.id)}
            hideOwnForwardCount={hideOwnForwardCount}
            protectedMedia={protects && !isMine}
            formatMarkdown={prefs.format_markdown}
            textSize={prefs.text_size}
            bubbleStyle={prefs.bubble_style}
            density={prefs.chat_density}
            doubleTapEmoji={prefs.double_tap_emoji}
            accentColor={visuals.theme_color}
            bubbleRadius={visuals.bubble_radius}
            callbacks={callbacks}
            selecting={selecting}
            isSelected={selectedIds.has(message.id)}
            onSelect={onSelect}
          />
        );
      }
    }
  };

  const onScroll = (event: {
    nativeEvent: {
      contentOffset: { y: number };
      contentSize: { height: number };
      layoutMeasurement: { height: number };
    };
  }) => {
    const { contentOffset, contentSize, layoutMeasurement } = event.nativeEvent;
    // With a content height of 2000, an offset of 1150 and a viewport of 800, 50 points remain
    // below, which is under 80 and counts as the bottom.
    const atBottom = contentSize.height - contentOffset.y - layoutMeasurement.height < BOTTOM;
    if (!atBottom) datePill.current?.show();
    // Scroll events come in a stream; the store is written, and the chat marked as read, only when
    // the answer changes.
    if (atBottom === chat.getState().atBottom) return;
    chat.setState(atBottom ? { atBottom, newCount: 0 } : { atBottom });
    if (atBottom) markAll();
  };

  const onViewable = ({ viewableItems }: { viewableItems: { item: Item }[] }) => {
    const shown = viewableItems.map(({ item }) => item);
    onVisible(shown.flatMap((item) => (item.kind === 'message' ? [item.message] : [])));
    // The topmost visible row gives the pill its date. The unread divider has none and is passed
    // over; an upload or outbox text takes today's.
    const top = shown.find((item) => item.kind !== 'unread');
    if (!top) return;
    const at = top.kind === 'message' ? top.message.created_at : new Date().toISOString();
    datePill.current?.setLabel(top.kind === 'date' ? top.label : formatDateDivider(at));
  };
  // The list keeps one handler for its whole life, and the ref leads that handler to the newest
  // onViewable. Passing onViewable directly would hand the list a new function on each render.
  const viewable = useRef(onViewable);
  viewable.current = onViewable;
  const [onViewableItemsChanged] = useState(
    () => (info: Parameters<typeof onViewable>[0]) => viewable.current(info),
  );

  // Without items no list is mounted, which is why the scroll calls above use list.current with a
  // question mark. Until loaded is true, an empty chat isn't claimed to have no messages.
  if (!items.length) {
    return (
      <View style={styles.empty}>
        {loaded ? (
          <>
            <Ionicons name="chatbubble-outline" size={44} color={theme.textMuted} />
            <Text style={[styles.emptyTitle, { color: theme.text }]}>No messages yet</Text>
            <Text style={{ color: theme.textMuted }}>Say hello 👋</Text>
          </>
        ) : (
          showLoader && <ZelkoLoader label="Loading messages…" />
        )}
      </View>
    );
  }
  return (
    <View style={styles.fill}>
      <FlashList
        ref={list}
        data={items}
        renderItem={renderItem}
        keyExtractor={keyOf}
        getItemType={typeOf}
        maintainVisibleContentPosition={{ startRenderingFromBottom: true, autoscrollToBottomThreshold: 0.2 }}
        onStartReached={loadOlder}
        onStartReachedThreshold={0.6}
        onScroll={onScroll}
        scrollEventThrottle={100}
        onViewableItemsChanged={onViewableItemsChanged}
        viewabilityConfig={VIEWABILITY}
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={styles.content}
      />
      {loadingOlder && <ActivityIndicator style={styles.spinner} color={theme.purple} />}
      <FloatingDatePill ref={datePill} onPress={() => {}} />
    </View>
  );
}

/**
 * Kept outside the component so that the list gets the same object on each render.
 */
const VIEWABILITY = { itemVisiblePercentThreshold: 10 };
const keyOf = (item: Item) => item.id;
/**
 * FlashList reuses row views within a type, so a photo row isn't recycled into a text row. A
 * message without media_type becomes 'message-text'.
 */
const typeOf = (item: Item) =>
  item.kind === 'message' ? `message-${item.message.media_type ?? 'text'}` : item.kind;

const styles = StyleSheet.create({
  fill: { flex: 1 },
  content: { paddingVertical: 8 },
  empty: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 6 },
  emptyTitle: { fontSize: 17, fontWeight: '700', marginTop: 4 },
  spinner: { position: 'absolute', top: 44, alignSelf: 'center' },
  unread: { alignItems: 'center', paddingVertical: 5, marginVertical: 8 },
  unreadText: { fontSize: 13, fontWeight: '600' },
  dateLine: { alignItems: 'center', marginVertical: 8 },
  date: {
    fontSize: 12.5,
    fontWeight: '600',
    borderRadius: 12,
    overflow: 'hidden',
    paddingHorizontal: 12,
    paddingVertical: 4,
  },
});
