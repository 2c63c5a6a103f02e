/*
 * Draws the bar, with a group of tabs on each side of the Explore button, and moves between the
 * main destinations. The path decides whether the bar shows, which tab is selected and whether the
 * Explore label is tinted; the only state of its own is whether the Explore sheet is open. A tab
 * press and a choice in the sheet both end in go, so they leave the same history behind.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { LinearGradient } from 'expo-linear-gradient';
import { usePathname, useRouter } from 'expo-router';
import { useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { ExploreSheet } from '@/components/shell/frame/ExploreSheet';
import { isExplorePath, isTabPath, leftTabs, rightTabs, type Tab } from '@/components/shell/frame/tabs';
import { selection } from '@/lib/feedback/haptics';
import { touch } from '@/lib/look/a11y';
import { radius, theme, useSurfaceColors, useTheme } from '@/lib/look/theme';

/** The main destinations. It shows on their own pages only and leaves the height to every other screen. */
export default function BottomTabBar() {
  const router = useRouter();
  const path = usePathname();
  const current = useTheme();
  const { accent, muted: idle } = useSurfaceColors();
  const insets = useSafeAreaInsets();
  const [exploring, setExploring] = useState(false);

  // Stays below the hooks, as React needs the same hooks on each render.
  if (!isTabPath(path)) return null;

  // Switching tabs leaves no trail: beneath each of them lies the inbox, and nothing else.
  const go = (to: string) => {
    // From one tab to another this goes back to the inbox and then pushes; from the inbox only the
    // push runs, and to the inbox only the dismissal.
    if (path !== '/') router.dismissTo('/');
    if (to !== '/') router.push(to);
  };

  const renderTab = (tab: Tab) => {
    // An exact match. A selected tab ignores presses, so go does not push the page already shown.
    const selected = path === tab.path;
    const color = selected ? accent : idle;
    return (
      <Pressable
        key={tab.path}
        accessibilityRole="tab"
        accessibilityState={{ selected }}
        accessibilityLabel={tab.label}
        aria-selected={selected}
        hitSlop={touch(6)}
        onPress={() => !selected && go(tab.path)}
        style={styles.slot}
      >
        <Ionicons name={selected ? tab.selectedIcon : tab.icon} size={24} color={color} />
        <Text style={[styles.label, { color }]}>{tab.label}</Text>
      </Pressable>
    );
  };

  // Explore stands between them and is no tab.
  const renderTabs = (tabs: Tab[]) => (
    <View accessibilityRole="tablist" style={{ flex: tabs.length, flexDirection: 'row' }}>
      {tabs.map(renderTab)}
    </View>
  );

  // The bottom padding is the safe-area inset but at least 6: an inset of 34 stays 34, and 0
  // becomes 6.
  return (
    <View
      role="navigation"
      style={[
        styles.bar,
        {
          backgroundColor: current.surface,
          borderTopColor: current.divider,
          paddingBottom: Math.max(insets.bottom, 6),
        },
      ]}
    >
      {renderTabs(leftTabs)}
      <Pressable
        accessibilityRole="button"
        accessibilityLabel="Explore"
        accessibilityHint="Live streams, rooms, discover and apps"
        hitSlop={touch(6)}
        onPress={() => {
          selection();
          setExploring(true);
        }}
        style={styles.slot}
      >
        <LinearGradient
          colors={theme.gradientColors}
          start={theme.gradientStart}
          end={theme.gradientEnd}
          style={[styles.explore, { borderColor: current.surface }]}
        >
          <Ionicons name="compass" size={28} color={theme.white} />
        </LinearGradient>
        <Text style={[styles.label, { color: isExplorePath(path) ? accent : idle }]}>Explore</Text>
      </Pressable>
      {renderTabs(rightTabs)}
      <ExploreSheet
        visible={exploring}
        path={path}
        onClose={() => setExploring(false)}
        onChoose={(to) => {
          // This state outlives a change of page, so a sheet left open would be there again on
          // returning to a tab.
          setExploring(false);
          if (to !== path) go(to);
        }}
      />
    </View>
  );
}

/**
 * A slot has flex 1 and each tab group a flex equal to its number of tabs, so Explore and the tabs
 * share the bar in equal widths.
 */
const styles = StyleSheet.create({
  bar: { flexDirection: 'row', paddingTop: 6, borderTopWidth: StyleSheet.hairlineWidth },
  slot: { flex: 1, alignItems: 'center', justifyContent: 'flex-end', gap: 2 },
  label: { fontSize: 11, fontWeight: '600' },
  explore: {
    width: 54,
    height: 54,
    borderRadius: radius.full,
    borderWidth: 4,
    marginTop: -32, // above the edge of the bar by 26, past its own inset of 6
    alignItems: 'center',
    justifyContent: 'center',
  },
});
