import Ionicons from '@expo/vector-icons/Ionicons';
import { type ReactNode, useContext, useState } from 'react';
import { Animated, StyleSheet, View } from 'react-native';
import { GestureDetector, usePanGesture } from 'react-native-gesture-handler';
import { useChat, useChatStore } from '@/components/chat/open/chatStore';
import { Unmirrored } from '@/components/ui/Unmirrored';
import type { IconName } from '@/lib/look/icons';
import { useTheme } from '@/lib/look/theme';
import { usePrefs } from '@/lib/settings/prefs';
import { usesTouch } from '@/platform/touch';
import { RowHandlersContext } from './rowContext';

const FRICTION = 2;
const RELEASE_PAST = 50;
const FURTHEST = 80;

const ICONS: Record<string, IconName | undefined> = {
  reply: 'arrow-undo-outline',
  star: 'star-outline',
  forward: 'arrow-redo-outline',
  delete: 'trash-outline',
};

/**
 * Lets the rows of the list follow a finger sideways and act when it lets go far enough out. One gesture serves them
 * all: a gesture for each row would cost more than drawing it.
 */
export function SwipeArea({ children }: { children: ReactNode }) {
  const [hasFingers] = useState(usesTouch);
  return hasFingers ? <Swiping>{children}</Swiping> : <View style={styles.fill}>{children}</View>;
}

function Swiping({ children }: { children: ReactNode }) {
  const chat = useChatStore();
  const { swipe, onSwipe } = useContext(RowHandlersContext)!;
  const selecting = useChat((state) => state.selecting);
  const { swipe_left_action: left, swipe_right_action: right } = usePrefs();
  const hasLeft = left !== 'none';
  const hasRight = right !== 'none';
  const pan = usePanGesture({
    runOnJS: true,
    enabled: !selecting && (hasLeft || hasRight),
    activeOffsetX: [hasRight ? -14 : -10_000, hasLeft ? 14 : 10_000],
    failOffsetY: [-10, 10],
    onActivate: () => chat.setState({ swipedId: swipe.touched?.id ?? null }),
    onUpdate: ({ translationX }) => {
      swipe.distance = Math.max(
        hasRight ? -FURTHEST : 0,
        Math.min(hasLeft ? FURTHEST : 0, translationX / FRICTION),
      );
      swipe.offset.setValue(swipe.distance);
    },
    onDeactivate: () => {
      const { distance, touched, offset } = swipe;
      if (touched && Math.abs(distance) > RELEASE_PAST) onSwipe(touched, distance > 0 ? 'left' : 'right');
      Animated.timing(offset, { toValue: 0, duration: 160, useNativeDriver: false }).start(() =>
        chat.setState({ swipedId: null }),
      );
    },
  });
  return (
    <GestureDetector gesture={pan}>
      <View style={styles.fill}>{children}</View>
    </GestureDetector>
  );
}

/** Beside a row that is being swiped: what letting go will do. */
export function SwipeHints() {
  const { textMuted } = useTheme();
  const { swipe_left_action: left, swipe_right_action: right } = usePrefs();
  const hint = (action: string, place: object) =>
    ICONS[action] && (
      <Ionicons name={ICONS[action]} size={20} color={textMuted} style={[styles.hint, place]} aria-hidden />
    );
  return (
    <Unmirrored style={styles.hints}>
      {hint(left, styles.left)}
      {hint(right, styles.right)}
    </Unmirrored>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  hints: { ...StyleSheet.absoluteFill, pointerEvents: 'none' },
  hint: { position: 'absolute', top: '50%', marginTop: -10 },
  left: { left: -34 },
  right: { right: -34 },
});
