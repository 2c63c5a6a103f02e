import Ionicons from '@expo/vector-icons/Ionicons';
import { type ReactNode, useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { theme } from '@/lib/look/theme';
import type { ChatSwipeKind } from '@/lib/settings/chatSwipe';
import { SwipeRow } from '@/platform/gestures';
import { MovingView, type SharedNumber, useAnimatedStyle } from '@/platform/motion';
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
      : (translation: SharedNumber, close: () => void) => {
          const button = isOpen && actions.swipeButton(kind, item);
          if (!button) return <View style={styles.button} />;
          return <SwipeButton {...button} {...{ height, translation, close }} />;
        };

  return (
    <SwipeRow
      key={shown.round}
      friction={2}
      threshold={50}
      onDrag={() => {
        swipe.dragged = true;
        setOpen(true);
      }}
      onOpen={() => {
        swipe.open = true;
      }}
      onClosed={() => {
        swipe.open = false;
        setOpen(false);
      }}
      left={side(right)}
      right={side(left)}
    >
      {children}
    </SwipeRow>
  );
}

function SwipeButton(
  props: ChatSwipeButton & { height: number; translation: SharedNumber; close: () => void },
) {
  const { label, icon, color, height, translation, close, onPress } = props;
  const growing = useAnimatedStyle(() => ({
    transform: [{ scale: 0.6 + 0.4 * Math.min(1, Math.abs(translation.value) / BUTTON_WIDTH) }],
  }));
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      onPress={() => {
        close();
        // What it does may take the row away, which must have closed by then.
        setTimeout(onPress, CLOSING_MS);
      }}
      style={[styles.button, { height, backgroundColor: color }]}
    >
      <MovingView style={[styles.content, growing]}>
        <Ionicons name={icon} size={22} color={theme.white} />
        <Text allowFontScaling={false} style={styles.label}>
          {label}
        </Text>
      </MovingView>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  button: { width: BUTTON_WIDTH, alignItems: 'center', justifyContent: 'center' },
  content: { alignItems: 'center', gap: 4 },
  label: { color: theme.white, fontSize: 11, fontWeight: '600' },
});
