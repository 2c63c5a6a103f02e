import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import { Animated, PanResponder, StyleSheet, useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useTheme } from '@/lib/look/theme';

const EDGE = 12;
/** Clear of the tab bar and of a chat's field. */
const BELOW = 84;
/** It begins below a screen's header, whose buttons it would hide. */
const FIRST_TOP = 72;
const DRAG_FROM = 6;

/** A small window that can be dragged, and then settles at the nearer side. */
export function Floating({
  width,
  height,
  children,
}: {
  width: number;
  height: number;
  children: ReactNode;
}) {
  const window = useWindowDimensions();
  const insets = useSafeAreaInsets();
  const { reduceMotion } = useTheme();
  const [wish, setWish] = useState({ atLeft: false, y: insets.top + FIRST_TOP });
  const [dragging, setDragging] = useState(false);
  const x = wish.atLeft ? EDGE : window.width - width - EDGE;
  const y = Math.max(insets.top + EDGE, Math.min(wish.y, window.height - insets.bottom - BELOW - height));
  const position = useRef(new Animated.ValueXY({ x, y })).current;

  useEffect(() => {
    if (reduceMotion) position.setValue({ x, y });
    else Animated.spring(position, { toValue: { x, y }, bounciness: 4, useNativeDriver: false }).start();
  }, [x, y, wish]);

  const drag = useMemo(() => {
    const settle = (_: unknown, { dx, dy }: { dx: number; dy: number }) => {
      setDragging(false);
      setWish({ atLeft: x + dx + width / 2 < window.width / 2, y: y + dy });
    };
    return PanResponder.create({
      onMoveShouldSetPanResponderCapture: (_, { dx, dy }) => Math.hypot(dx, dy) > DRAG_FROM,
      onPanResponderGrant: () => setDragging(true),
      onPanResponderMove: (_, { dx, dy }) => position.setValue({ x: x + dx, y: y + dy }),
      onPanResponderTerminationRequest: () => false,
      onPanResponderRelease: settle,
      onPanResponderTerminate: settle,
    });
  }, [x, y, width, window.width]);

  return (
    <Animated.View
      {...drag.panHandlers}
      style={[styles.window, { width, height, transform: position.getTranslateTransform() }]}
    >
      {/* A browser would take the end of a drag for a click. */}
      <View style={[styles.fill, dragging && styles.deaf]}>{children}</View>
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  window: { position: 'absolute', left: 0, top: 0, userSelect: 'none' },
  fill: { flex: 1 },
  deaf: { pointerEvents: 'none' },
});
