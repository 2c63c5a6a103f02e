/*
 * Lets a row be dragged sideways and reports the uncovered side when it is released far enough
 * out. The drag is kept in a shared value that moves the row and its icons together, and it slides
 * back to zero after each release, whether or not the swipe counted.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import { GestureDetector, usePanGesture } from 'react-native-gesture-handler';
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import type { IconName } from '@/lib/icons';
import { useTheme } from '@/lib/theme';

export type SwipeSide = 'left' | 'right';

/**
 * The row moves half as far as the finger. To pass RELEASE_PAST the finger must therefore travel
 * more than 100 points.
 */
const FRICTION = 2;
const RELEASE_PAST = 50;

/** A row that follows the finger sideways and acts when it is let go far enough out. "left" is the uncovered side. */
export function SwipeRow(props: {
  left: IconName | null;
  right: IconName | null;
  disabled?: boolean;
  onSwipe: (side: SwipeSide) => void;
  children: ReactNode;
}) {
  const { left, right, disabled, onSwipe, children } = props;
  const offset = useSharedValue(0);
  const hasLeft = !!left;
  const hasRight = !!right;
  // A side without an icon gets an infinite threshold, so the pan never starts that way. Ten
  // points of vertical movement first make it fail, which leaves the touch to a scrolling list.
  const pan = usePanGesture({
    enabled: !disabled && (hasLeft || hasRight),
    activeOffsetX: [hasRight ? -14 : Number.NEGATIVE_INFINITY, hasLeft ? 14 : Number.POSITIVE_INFINITY],
    failOffsetY: [-10, 10],
    onUpdate: ({ translationX }) => {
      // A drag of 110 gives 55; one of 200 gives 100 and is held at 80. Towards a side without an
      // icon the limit is 0.
      const moved = translationX / FRICTION;
      offset.value = Math.max(hasRight ? -80 : 0, Math.min(hasLeft ? 80 : 0, moved));
    },
    // Gesture callbacks run on the UI thread, so onSwipe has to be scheduled on the JS side. An
    // offset of 55 reports 'left'; exactly 50 reports nothing.
    onDeactivate: () => {
      if (Math.abs(offset.value) > RELEASE_PAST) scheduleOnRN(onSwipe, offset.value > 0 ? 'left' : 'right');
      offset.value = withTiming(0, { duration: 160 });
    },
  });
  const moved = useAnimatedStyle(() => ({ transform: [{ translateX: offset.value }] }));
  return (
    <GestureDetector gesture={pan}>
      <Animated.View style={moved}>
        {children}
        {left && <Hint icon={left} place={styles.left} />}
        {right && <Hint icon={right} place={styles.right} />}
      </Animated.View>
    </GestureDetector>
  );
}

/** Stands beside the row, where only a swipe brings it into view. */
function Hint({ icon, place }: { icon: IconName; place: object }) {
  // Sits inside the moving view but 34 points beyond its edge, so it comes in as the row goes out.
  const { textMuted } = useTheme();
  return <Ionicons name={icon} size={20} color={textMuted} style={[styles.hint, place]} aria-hidden />;
}

const styles = StyleSheet.create({
  hint: { position: 'absolute', top: '50%', marginTop: -10 },
  left: { left: -34 },
  right: { right: -34 },
});
