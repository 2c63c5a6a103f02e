import type { ReactNode } from 'react';
import {
  type LayoutChangeEvent,
  type StyleProp,
  StyleSheet,
  Text,
  type TextStyle,
  type ViewStyle,
} from 'react-native';
import Animated, { type AnimatedStyle } from 'react-native-reanimated';
import { emojiNodes } from '@/components/message/emoji/emojiNodes';
import type { LookContext } from './look';
import type { Loop } from './useLoop';

/** Holds one copy of a text. Overlays lie exactly over the copy that carries the layout. */
export function Cell(props: {
  overlay?: boolean;
  /** What it moves with. */
  loop?: Loop;
  style?: StyleProp<AnimatedStyle<ViewStyle>>;
  onLayout?: (event: LayoutChangeEvent) => void;
  children: ReactNode;
}) {
  const { overlay, loop, style, onLayout, children } = props;
  return (
    <Animated.View
      collapsable={false}
      onLayout={onLayout}
      aria-hidden={overlay}
      importantForAccessibility={overlay ? 'no-hide-descendants' : 'auto'}
      style={[overlay && styles.overlay, loop?.layer, style]}
    >
      {children}
    </Animated.View>
  );
}

/** The whole text in one style. Copies leave out the emoji, which are drawn once. */
export function Copy({ c, style, copy }: { c: LookContext; style?: StyleProp<TextStyle>; copy?: boolean }) {
  return (
    <Text style={[c.base, style]}>
      {emojiNodes(c.text, { style: c.emojiStyle, fontSize: c.fontSize, hidden: copy })}
    </Text>
  );
}

const styles = StyleSheet.create({ overlay: { ...StyleSheet.absoluteFill, pointerEvents: 'none' } });
