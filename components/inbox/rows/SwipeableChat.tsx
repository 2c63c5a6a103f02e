import Ionicons from '@expo/vector-icons/Ionicons';
import { type ReactNode, useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import Swipeable, { type SwipeableMethods } from 'react-native-gesture-handler/ReanimatedSwipeable';
import Animated, { interpolate, type SharedValue, useAnimatedStyle } from 'react-native-reanimated';
import { theme } from '@/lib/look/theme';
import type { ChatSwipeKind } from '@/lib/settings/chatSwipe';
import type { InboxItem } from '@/queries/chat/conversations';
import type { ChatRowActions, ChatSwipeButton } from './rowActions';

const BUTTON_WIDTH = 80;
const CLOSING_MS = 250;

interface SwipeableChatProps {
  item: InboxItem;
  /** What a swipe to the left offers; the button stands at the right edge. */
  left: ChatSwipeKind;
  right: ChatSwipeKind;
  actions: ChatRowActions;
  height: number;
  /** Says while the finger's way is a swipe, or the row stands open: then a press isn't meant for the chat. */
  swipe: SwipeState;
  children: ReactNode;
}

/** Shared by the row and its wrapper without drawing either anew. */
export interface SwipeState {
  dragged: boolean;
  open: boolean;
}

/** A row with a button behind each of its ends. */
export function SwipeableChat(props: SwipeableChatProps) {
  const { item, left, right, actions, height, swipe, children } = props;
  const { id } = item.conversation;
  // Behind a closed row there is only room for the button: nothing to draw, or for a screen reader to find.
  const [isOpen, setOpen] = useState(false);
  // The list hands a row that left the screen on to another chat, which must not start out open.
  const [shown, setShown] = useState({ id, round: 0 });
  if (shown.id !== id) {
    setShown({ id, round: shown.round + (isOpen ? 1 : 0) });
    if (isOpen) setOpen(false);
    swipe.open = false;
  }

  const side = (kind: ChatSwipeKind) =>
    kind === 'none'
      ? undefined
      : (_: SharedValue<number>, translation: SharedValue<number>, row: SwipeableMethods) => {
          const button = isOpen && actions.swipeButton(kind, item);
          if (!button) return <View style={styles.button} />;
          return <SwipeButton {...button} {...{ height, translation, row }} />;
        };

  return (
    <Swipeable
      key={shown.round}
      friction={2}
      leftThreshold={50}
      rightThreshold={50}
      overshootLeft={false}
      overshootRight={false}
      onSwipeableOpenStartDrag={() => {
        swipe.dragged = true;
        setOpen(true);
      }}
      onSwipeableCloseStartDrag={() => {
        swipe.dragged = true;
      }}
      onSwipeableWillOpen={() => {
        swipe.open = true;
      }}
      onSwipeableClose={() => {
        swipe.open = false;
        setOpen(false);
      }}
      renderLeftActions={side(right)}
      renderRightActions={side(left)}
    >
      {children}
    </Swipeable>
  );
}

function SwipeButton(
  props: ChatSwipeButton & { height: number; translation: SharedValue<number>; row: SwipeableMethods },
) {
  const { label, icon, color, height, translation, row, onPress } = props;
  const growing = useAnimatedStyle(() => ({
    transform: [{ scale: interpolate(Math.abs(translation.value), [0, BUTTON_WIDTH], [0.6, 1], 'clamp') }],
  }));
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      onPress={() => {
        row.close();
        // What it does may take the row away, which must have closed by then.
        setTimeout(onPress, CLOSING_MS);
      }}
      style={[styles.button, { height, backgroundColor: color }]}
    >
      <Animated.View style={[styles.content, growing]}>
        <Ionicons name={icon} size={22} color={theme.white} />
        <Text allowFontScaling={false} style={styles.label}>
          {label}
        </Text>
      </Animated.View>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  button: { width: BUTTON_WIDTH, alignItems: 'center', justifyContent: 'center' },
  content: { alignItems: 'center', gap: 4 },
  label: { color: theme.white, fontSize: 11, fontWeight: '600' },
});
