/*
 * Stacks children in a column or in a row, with a gap named by a key of the theme's spacing, and
 * draws hairlines. The caller's style comes last in both containers, so it wins over the gap and
 * the growth.
 */
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { space, useSurfaceColors } from '@/lib/look/theme';

interface GroupProps {
  children: ReactNode;
  gap?: keyof typeof space;
  /** Takes the room that is left. */
  grow?: boolean;
  style?: StyleProp<ViewStyle>;
}

/** Things below each other, evenly apart. */
export function Column({ children, gap = 'm', grow, style }: GroupProps) {
  return <View style={[{ gap: space[gap] }, grow && styles.grow, style]}>{children}</View>;
}

/** Things side by side, centred on one line. */
export function Line({ children, gap = 's', grow, wrap, style }: GroupProps & { wrap?: boolean }) {
  return (
    <View style={[styles.line, { gap: space[gap] }, grow && styles.grow, wrap && styles.wrap, style]}>
      {children}
    </View>
  );
}

/**
 * The colour is read at render, because the sheet below is made once at import and could not
 * follow a change of scheme.
 */
export function Divider() {
  return <View style={[styles.divider, { backgroundColor: useSurfaceColors().border }]} />;
}

/**
 * In a browser a flex item doesn't shrink below its content's width unless `minWidth` is 0.
 */
const styles = StyleSheet.create({
  grow: { flex: 1, minWidth: 0 },
  line: { flexDirection: 'row', alignItems: 'center' },
  wrap: { flexWrap: 'wrap' },
  divider: { height: StyleSheet.hairlineWidth, marginVertical: space.s },
});
