import { FlashList, type FlashListRef } from '@shopify/flash-list';
import { useEffect, useRef, useState } from 'react';
import {
  ActivityIndicator,
  type LayoutChangeEvent,
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  Platform,
  StyleSheet,
  View,
} from 'react-native';
import { SmartReplies } from '@/components/chat/composer/SmartReplyTray';
import { UNREAD_DIVIDER_ID } from '@/components/chat/list/chatList';
import { useChat, useChatStore } from '@/components/chat/open/chatStore';
import { olderPages } from '@/components/chat/open/olderPages';
import type { ChatSession } from '@/components/chat/open/openChat';
import { startAtUnread } from '@/components/chat/open/startAtUnread';
import { useTheme } from '@/lib/look/theme';
import { getPrefs } from '@/lib/settings/prefs';
import { formatDateDivider } from '@/lib/time/time';
import { keepReadingOrder, ListCell } from '@/platform/readingOrder';
import { EmptyChat } from './EmptyChat';
import { FloatingDatePill, type FloatingDatePillHandle } from './FloatingDatePill';
import { ListButtons } from './ListButtons';
import { BOTTOM, listCourse } from './listCourse';
import { isPlainText, MessageListRow } from './MessageListRow';
import { messageJumps } from './messageJumps';
import { SwipeArea } from './SwipeArea';
import { shareSight } from './shareSight';
import { type ChatItem, useChatItems } from './useChatItems';

const HIGHLIGHT_MS = 1800;
const UNCOVERED_MS = 50;

/** Fewer rows may not fill the screen, and what can't be scrolled never asks for more. */
const SCREENFUL = 20;

/** The messages of the open chat, the newest at the bottom. `target` is a message to begin with. */
export function MessageList({ session, target }: { session: ChatSession | null; target?: string }) {
  const chat = useChatStore();
  const theme = useTheme();
  const list = useRef<FlashListRef<ChatItem>>(null);
  const datePill = useRef<FloatingDatePillHandle>(null);
  const items = useChatItems();
  const loadingOlder = useChat((state) => state.loadingOlder);
  const firstPageIn = useChat((state) => state.firstPageIn);
  const unread = useChat((state) => state.unread);
  const isEmpty = !items.length;

  const now = useRef({
    items,
    session,
    visible: [] as ChatItem[],
    wasDragged: false,
    offset: 0,
    /** In a browser, a chat that another screen covers has no size, and nothing can be scrolled into view. */
    isCovered: false,
    jumpAfterwards: null as string | null,
  });
  Object.assign(now.current, { items, session });

  const [isOnTheWay, onTheWay] = useState(false);
  const [course] = useState(() =>
    listCourse(chat, { list: () => list.current, items: () => now.current.items, onTheWay }),
  );
  const { scrollTo } = course;

  // ------------------------------------------------------------------------------------ jumps

  const highlightTimer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(highlightTimer.current), []);

  const [{ older, jumps }] = useState(() => {
    const pages = olderPages(chat);
    const show = (id: string) => {
      if (!scrollTo(id, 0.5)) return false;
      chat.setState({ highlightedId: id });
      clearTimeout(highlightTimer.current);
      highlightTimer.current = setTimeout(() => chat.setState({ highlightedId: null }), HIGHLIGHT_MS);
      return true;
    };
    return { older: pages, jumps: messageJumps(chat, pages, show, course.prepare) };
  });

  useEffect(() => {
    const handle = {
      jumpTo(id: string) {
        // Whoever wants to see a message isn't led to the unread ones any more.
        now.current.wasDragged = true;
        if (now.current.isCovered) now.current.jumpAfterwards = id;
        else jumps.jumpTo(id);
      },
      scrollTo,
      scrollToNewest() {
        course.stop();
        list.current?.scrollToEnd({ animated: true });
        chat.setState({ newCount: 0, atBottom: true });
        if (getPrefs().mark_read_on_scroll !== false) now.current.session?.markAll();
      },
    };
    chat.setState({ list: handle });
    return () => chat.setState({ list: null });
  }, [chat, jumps, course, scrollTo]);

  useEffect(() => shareSight(chat), [chat]);
  useEffect(() => {
    if (target) jumps.jumpTo(target);
  }, [jumps, target]);
  useEffect(() => {
    if (firstPageIn) jumps.resume();
  }, [firstPageIn, jumps]);

  // The newest pages may hold nothing but what is muted or was just deleted.
  const oldestId = useChat((state) => state.messages[0]?.id);
  const askedBefore = useRef<string>(undefined);
  const wantsMore = items.length < SCREENFUL && firstPageIn && !loadingOlder;
  useEffect(() => {
    // Once for each page: one that failed is not asked for in a loop.
    if (!wantsMore || askedBefore.current === oldestId) return;
    askedBefore.current = oldestId;
    older.load();
  }, [wantsMore, oldestId, older]);

  const startsAtUnread = !!unread && firstPageIn && !isEmpty;
  useEffect(() => {
    if (!startsAtUnread) return;
    return startAtUnread(chat, older, {
      aim: () => scrollTo(UNREAD_DIVIDER_ID, 0, false),
      isVisible: () => now.current.visible.some((item) => item.id === UNREAD_DIVIDER_ID),
      wasDragged: () => now.current.wasDragged,
    });
  }, [chat, older, scrollTo, startsAtUnread]);

  // What I send brings me down; what others send doesn't.
  const newestId = items.at(-1)?.id;
  const before = useRef({ newestId, firstPageIn });
  useEffect(() => {
    const { items: rows } = now.current;
    const was = before.current;
    before.current = { newestId, firstPageIn };
    const newest = rows.at(-1);
    // Neither the first page nor the deletion of a later message makes one of mine new.
    const isNew = was.firstPageIn && was.newestId !== newestId && rows.some(({ id }) => id === was.newestId);
    const isMine = newest && (newest.kind !== 'message' || newest.message.sender_id === chat.getState().me);
    if (!isNew || !isMine || chat.getState().atBottom) return;
    course.stop();
    list.current?.scrollToEnd({ animated: true });
  }, [chat, course, newestId, firstPageIn]);

  // ------------------------------------------------------------------------------------ scrolling

  const [noteDrag] = useState(() => () => {
    now.current.wasDragged = true;
    course.stop();
  });
  // In a browser the list knows of no drag, and nowhere of a wheel or keys.
  const otherScrolling = {
    onWheel: noteDrag,
    onKeyDown: noteDrag,
    ...(Platform.OS === 'web' && { onTouchMove: noteDrag }),
  };

  const onScroll = ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => {
    const { contentOffset, contentSize, layoutMeasurement } = nativeEvent;
    const isAtBottom = contentSize.height - contentOffset.y - layoutMeasurement.height < BOTTOM;
    const wentUp = contentOffset.y < now.current.offset;
    now.current.offset = contentOffset.y;
    // Messages that come faster than the list follows move the end away; nobody has left it.
    if (!isAtBottom && !wentUp && chat.getState().atBottom) return stayAtEnd();
    if (!isAtBottom) datePill.current?.show();
    if (isAtBottom === chat.getState().atBottom) return;
    chat.setState(isAtBottom ? { atBottom: true, newCount: 0 } : { atBottom: false });
    if (isAtBottom) session?.markAll();
  };

  /** At the newest end it stays there: when a message grows, a banner comes or the keyboard opens. */
  const [stayAtEnd] = useState(() => () => {
    const { atBottom, unread: anchor, readTracking } = chat.getState();
    const seeksUnread = !!anchor && readTracking === 'pending';
    // On the way elsewhere the newest message is still in sight for a moment.
    if (atBottom && !seeksUnread && !course.isOnTheWay()) list.current?.scrollToEnd({ animated: false });
  });

  const [onLayout] = useState(() => ({ nativeEvent }: LayoutChangeEvent) => {
    now.current.isCovered = nativeEvent.layout.height === 0;
    const target = now.current.jumpAfterwards;
    if (now.current.isCovered || !target) return stayAtEnd();
    now.current.jumpAfterwards = null;

    // The list takes its new size first.
    setTimeout(jumps.jumpTo, UNCOVERED_MS, target);
  });

  const [onVisible] = useState(() => ({ viewableItems }: { viewableItems: { item: ChatItem }[] }) => {
    const visible = viewableItems.map(({ item }) => item);
    now.current.visible = visible;
    const messages = visible.flatMap((item) => (item.kind === 'message' ? [item.message] : []));
    chat.setState({ visibleIds: messages.map(({ id }) => id) });
    const top = visible.find((item) => item.kind !== 'unread');
    if (!top) return;
    const at = top.kind === 'message' ? top.message.created_at : new Date().toISOString();
    datePill.current?.setLabel(top.kind === 'date' ? top.label : formatDateDivider(at));
  });

  if (isEmpty) return <EmptyChat onRetry={() => session?.catchUp()} />;
  return (
    <View ref={keepReadingOrder} style={styles.fill} onLayout={onLayout} {...otherScrolling}>
      <SwipeArea>
        <FlashList
          ref={list}
          data={items}
          renderItem={renderItem}
          CellRendererComponent={ListCell}
          keyExtractor={keyOf}
          getItemType={typeOf}
          maintainVisibleContentPosition={isOnTheWay ? KEEPS_PLACE : FOLLOWS_END}
          onStartReached={() => course.onArrival(older.load)}
          onStartReachedThreshold={0.6}
          onLoad={course.noteDrawn}
          onScroll={onScroll}
          onContentSizeChange={stayAtEnd}
          onScrollBeginDrag={noteDrag}
          onViewableItemsChanged={onVisible}
          viewabilityConfig={VIEWABILITY}
          keyboardShouldPersistTaps="handled"
          contentContainerStyle={styles.content}
          ListFooterComponent={SmartReplies}
        />
      </SwipeArea>
      {loadingOlder && <ActivityIndicator style={styles.spinner} color={theme.purple} />}
      <FloatingDatePill ref={datePill} onPress={() => chat.setState({ sheet: { kind: 'dates' } })} />
      <ListButtons />
    </View>
  );
}

/** Begins at the newest message and follows new ones there; anywhere else what is being read stays in place. */
const KEEPS_PLACE = { startRenderingFromBottom: true };
const FOLLOWS_END = { ...KEEPS_PLACE, autoscrollToBottomThreshold: 0.1 };
const VIEWABILITY = { itemVisiblePercentThreshold: 10 };
const keyOf = (item: ChatItem) => item.id;
const typeOf = (item: ChatItem) =>
  item.kind === 'message' ? (isPlainText(item.message) ? 'text' : 'message') : item.kind;
const renderItem = ({ item }: { item: ChatItem }) => <MessageListRow item={item} />;

const styles = StyleSheet.create({
  fill: { flex: 1 },
  content: { paddingVertical: 8 },
  spinner: { position: 'absolute', top: 44, alignSelf: 'center' },
});
