import type { FlashListRef } from '@shopify/flash-list';
import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { NativeScrollEvent, NativeSyntheticEvent, ScrollViewProps } from 'react-native';
import { barOffset, settleAt, slideBar } from '@/components/inbox/home/inboxChrome';
import { FollowedScrollView, useAnimatedReaction, useAnimatedStyle, useSharedValue } from '@/platform/motion';
import type { InboxItem } from '@/queries/chat/conversations';

const FIRST_BAR_HEIGHT = 45;
const SETTLE_AFTER_MS = 140;
const TOP_BUTTON_AFTER = 200;

type ScrollEvent = NativeSyntheticEvent<NativeScrollEvent>;

/**
 * What moves with the list of chats. `rail` is the height of the stories above the chats, 0 without them; a new
 * `view` starts at the top of its chats.
 */
export function useInboxScroll(rail: number, view: string) {
  const list = useRef<FlashListRef<InboxItem>>(null);
  const offset = useSharedValue(rail);
  const hidden = useSharedValue(0);
  const [barHeight, setBarHeight] = useState(FIRST_BAR_HEIGHT);
  const [isFarDown, setFarDown] = useState(false);
  const [railIsAway, setRailIsAway] = useState(true);
  const [viewport, setViewport] = useState(0);
  const position = useRef(rail);
  const content = useRef(0);
  const wasMoved = useRef(false);
  const isDragging = useRef(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);

  const [renderScrollComponent] = useState(() => (props: ScrollViewProps) => (
    <FollowedScrollView {...props} offset={offset} />
  ));

  useAnimatedReaction(
    () => Math.max(0, offset.value - rail),
    (depth, before) => {
      if (before !== null) hidden.value = slideBar(hidden.value, before, depth, barHeight);
    },
  );
  const barStyle = useAnimatedStyle(() => ({
    transform: [{ translateY: barOffset(offset.value, rail, hidden.value) }],
  }));

  const scrollTo = useCallback((y: number, animated = true) => {
    list.current?.scrollToOffset({ offset: y, animated });
  }, []);

  /** The stories wait above the first chat until somebody pulls them down. */
  const tuckRailAway = useCallback(() => {
    if (!wasMoved.current && viewport && content.current >= viewport + rail - 2) scrollTo(rail, false);
  }, [viewport, rail, scrollTo]);
  useEffect(() => {
    wasMoved.current = false;
    scrollTo(lastRail.current, false);
  }, [view]);
  useEffect(tuckRailAway, [tuckRailAway]);
  // The stories come and go with the people in them. What is being read stays in its place, in the same frame.
  const lastRail = useRef(rail);
  useLayoutEffect(() => {
    const grown = rail - lastRail.current;
    lastRail.current = rail;
    if (grown) scrollTo(Math.max(rail, position.current + grown), false);
  }, [rail, scrollTo]);

  const settle = () => {
    if (isDragging.current) return;
    const goal = settleAt({ y: position.current, rail, barHeight, hidden: hidden.value });
    if (goal !== null) scrollTo(goal);
  };
  const settleSoon = () => {
    clearTimeout(timer.current);
    timer.current = setTimeout(settle, SETTLE_AFTER_MS);
  };
  useEffect(() => () => clearTimeout(timer.current), []);

  return {
    list,
    /** The scroll position, for what fades or slides with it. */
    offset,
    barStyle,
    isFarDown,
    railIsAway,
    measureBar: (height: number) => {
      if (Math.abs(Math.round(height) - barHeight) > 1) setBarHeight(Math.round(height));
    },
    barHeight,
    toTop: () => scrollTo(rail),
    showRail: () => {
      wasMoved.current = true;
      scrollTo(0);
    },
    /** For the list itself. */
    listProps: {
      ref: list,
      renderScrollComponent,
      scrollEventThrottle: 16,
      // Few chats leave room below them: else the stories could never leave the screen.
      contentContainerStyle: rail ? { minHeight: viewport + rail } : undefined,
      snapToOffsets: rail ? [0, rail] : undefined,
      snapToEnd: false,
      onLayout: ({ nativeEvent }: { nativeEvent: { layout: { height: number } } }) =>
        setViewport(nativeEvent.layout.height),
      onContentSizeChange: (_: number, height: number) => {
        content.current = height;
        tuckRailAway();
      },
      onScroll: ({ nativeEvent }: ScrollEvent) => {
        const { y } = nativeEvent.contentOffset;
        position.current = y;
        if (y > rail + 2) wasMoved.current = true;
        setFarDown(y > rail + TOP_BUTTON_AFTER);
        setRailIsAway(y > rail * 0.75 || !rail);
        settleSoon();
      },
      // A wheel drags nothing.
      onWheel: () => {
        wasMoved.current = true;
      },
      onScrollBeginDrag: () => {
        wasMoved.current = true;
        isDragging.current = true;
        clearTimeout(timer.current);
      },
      onScrollEndDrag: () => {
        isDragging.current = false;
        settleSoon();
      },
    },
  };
}

export type InboxScroll = ReturnType<typeof useInboxScroll>;
