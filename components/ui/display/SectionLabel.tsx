/*
 * Sets a heading in the accent colour on one line with whatever the caller puts beside it.
 */
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native';
import { space, type, useSurfaceColors } from '@/lib/look/theme';

/** The heading above a group of cards or controls; `right` is its count or its button. */
export function SectionLabel(props: {
  children: ReactNode;
  /**
   * Placed as it is, so a plain count has to come in its own `Text`.
   */
  right?: ReactNode;
  style?: StyleProp<ViewStyle>;
}) {
  const colors = useSurfaceColors();
  return (
    <View style={[styles.line, props.style]}>
      <Text accessibilityRole="header" style={[styles.label, { color: colors.accent }]}>
        {props.children}
      </Text>
      {props.right}
    </View>
  );
}

/**
 * The label takes the free width, which moves `right` to the far edge, and `minWidth: 0` lets a
 * long heading shrink.
 */
const styles = StyleSheet.create({
  line: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s,
    marginTop: space.l,
    marginBottom: space.s,
  },
  label: { ...type.label, flex: 1, minWidth: 0 },
});
