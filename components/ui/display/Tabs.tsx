/*
 * Draws a row of tabs and marks the one whose key equals `value`. A press only reports the key, so
 * the mark moves when the parent passes it back. The same bar is used for few and many tabs; the
 * count decides whether it is put in a horizontal scroller.
 */
import { Pressable, ScrollView, type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native';
import { space, useSurfaceColors } from '@/lib/look/theme';

interface Tab<Key> {
  key: Key;
  label: string;
  /**
   * Zero is treated as none. Above 99 the badge shows `99+`, but a screen reader hears the full
   * number.
   */
  badge?: number;
}

/** More than these would cut each other's names off on a phone. */
const MOST_SHARING = 4;

/** The parts of a screen. A few share its width; more of them scroll. */
export function Tabs<const Key extends string>(props: {
  /**
   * The keys are inferred from this list alone. `NoInfer` on the other two props makes a `value`
   * that isn't among the tabs a type error instead of one more allowed key.
   */
  tabs: readonly Tab<Key>[];
  value: NoInfer<Key>;
  onChange: (key: NoInfer<Key>) => unknown;
  style?: StyleProp<ViewStyle>;
}) {
  const { tabs, value, onChange, style } = props;
  const colors = useSurfaceColors();
  // Four tabs still share the width; the fifth makes the bar scroll.
  const scrolls = tabs.length > MOST_SHARING;
  const bar = (
    <View accessibilityRole="tablist" style={styles.bar}>
      {tabs.map(({ key, label, badge }) => (
        <Pressable
          key={key}
          accessibilityRole="tab"
          accessibilityLabel={badge ? `${label}, ${badge}` : label}
          aria-selected={key === value}
          onPress={() => onChange(key)}
          style={[styles.tab, scrolls && styles.roomy, key === value && { borderBottomColor: colors.accent }]}
        >
          <Text
            numberOfLines={1}
            style={[styles.label, { color: key === value ? colors.accent : colors.muted }]}
          >
            {label}
          </Text>
          {!!badge && (
            <Text style={[styles.badge, { backgroundColor: colors.button, color: colors.onButton }]}>
              {badge > 99 ? '99+' : badge}
            </Text>
          )}
        </Pressable>
      ))}
    </View>
  );
  // The bottom edge belongs to the outer view, so it spans the width and stays put while the tabs
  // scroll. `grow` lets short tabs fill the scroller when they need less than its width.
  return (
    <View style={[styles.edge, { borderBottomColor: colors.border }, style]}>
      {scrolls ? (
        <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerStyle={styles.grow}>
          {bar}
        </ScrollView>
      ) : (
        bar
      )}
    </View>
  );
}

/**
 * `tab` has a transparent bottom border, so choosing one changes a colour and not the height.
 * `roomy` has to come after it in the style list to replace its narrower padding.
 */
const styles = StyleSheet.create({
  edge: { borderBottomWidth: StyleSheet.hairlineWidth },
  grow: { flexGrow: 1 },
  bar: { flexDirection: 'row', flexGrow: 1 },
  tab: {
    flexGrow: 1,
    flexShrink: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    minHeight: 46,
    paddingHorizontal: space.xs,
    borderBottomWidth: 2,
    borderBottomColor: 'transparent',
  },
  roomy: { paddingHorizontal: 14 },
  label: { fontSize: 14, lineHeight: 20, fontWeight: '600', flexShrink: 1 },
  badge: {
    fontSize: 11,
    lineHeight: 18,
    fontWeight: '700',
    minWidth: 18,
    paddingHorizontal: 5,
    borderRadius: 9,
    overflow: 'hidden',
    textAlign: 'center',
  },
});
