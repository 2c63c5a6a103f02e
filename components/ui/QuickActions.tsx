/*
 * Lays out a row of equal buttons, each with an icon above a one-line label, from a list that the
 * caller supplies. It keeps no state: a press goes straight to the action's own `onPress`.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import type { IconName } from '@/lib/look/icons';
import { radius, space, type, useSurfaceColors } from '@/lib/look/theme';

export interface QuickAction {
  /**
   * Has to be unique within one row, because React tells the buttons apart by it.
   */
  key: string;
  label: string;
  icon: IconName;
  /**
   * Read aloud in place of `label`, for when the short visible word says too little.
   */
  accessibilityLabel?: string;
  /** In place of the accent. */
  color?: string;
  onPress: () => unknown;
}

/** What one does most with a chat or person, in a row below its name. */
export function QuickActions({ actions }: { actions: QuickAction[] }) {
  const colors = useSurfaceColors();
  // With no actions the row itself is left out, so that a parent's gap doesn't count it. The hook
  // stands above this return because hooks must run in the same order at each render.
  if (!actions.length) return null;
  return (
    <View style={styles.row}>
      {actions.map(({ key, label, icon, accessibilityLabel, color, onPress }) => (
        <Pressable
          key={key}
          accessibilityRole="button"
          accessibilityLabel={accessibilityLabel ?? label}
          onPress={onPress}
          style={({ pressed }) => [
            styles.action,
            { backgroundColor: colors.dark ? colors.sheet : colors.field },
            pressed && styles.pressed,
          ]}
        >
          <Ionicons name={icon} size={22} color={color ?? colors.accent} />
          <Text numberOfLines={1} style={[styles.label, { color: colors.text }]}>
            {label}
          </Text>
        </Pressable>
      ))}
    </View>
  );
}

/**
 * The buttons share the width evenly up to 120 each; in a wide row the rest stays free on both
 * sides, as the row is centred.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', justifyContent: 'center', gap: space.s, width: '100%' },
  action: {
    flex: 1,
    maxWidth: 120,
    minHeight: 60,
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.xs,
    borderRadius: radius.m,
  },
  pressed: { opacity: 0.75 },
  label: { ...type.caption, fontWeight: '600' },
});
