/*
 * Draws a scrolling strip of tabs with one underline that slides to the active tab. The tabs
 * report their places as they are laid out, and these are kept in refs, so measuring causes no
 * render. The line is moved from two sides: an effect animates it when the active key changes, and
 * a layout report sets it directly when the active tab is first measured or shifts. In a mirrored
 * layout none of this applies, and the selected tab draws its own line.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { memo, useEffect, useRef, useState } from 'react';
import {
  Animated,
  Pressable,
  ScrollView,
  type ScrollViewInstance,
  StyleSheet,
  Text,
  View,
} from 'react-native';
import type { FolderTab } from '@/components/inbox/open/inboxModel';
import { IconButton } from '@/components/ui/IconButton';
import { theme as palette, radius, textOn, useTheme } from '@/lib/look/theme';
import { useRightToLeft } from '@/lib/look/useRightToLeft';

const TAB_HEIGHT = 44;
const LONG_PRESS_MS = 400;

/**
 * A tab's left edge and width within the strip, as its layout event reports them. A tab at 100
 * that is 80 wide gets a line from 110 with a width of 60; one 24 wide would leave 4, so its line
 * is 12.
 */
interface Place {
  x: number;
  width: number;
}

/** Where the line under a tab lies: inside the tab's margins, but never too short to be seen. */
const underlineOf = ({ x, width }: Place) => ({ left: x + 10, width: Math.max(12, width - 20) });

/** How far the strip scrolls so that a tab stands about a third of the way in. */
const scrollFor = ({ x }: Place, barWidth: number) => Math.max(0, barWidth ? x - barWidth / 3 : x - 40);

/**
 * Takes the strip as not scrolled, which fits its use for the first placing. In a bar of 360, a
 * tab at 300 that is 80 wide ends at 380, past the limit of 336, so the strip scrolls to 300 - 120
 * = 180. While the bar has no measured width, a fixed limit of 240 stands in.
 */
const isOutOfView = ({ x, width }: Place, barWidth: number) =>
  barWidth ? x + width > barWidth - 24 : x > 240;

/** The tabs over the list of chats. */
export const FolderTabs = memo(function FolderTabs(props: {
  tabs: FolderTab[];
  activeKey: string;
  onSelect: (key: string) => void;
  /** Leads to the screens where tabs are made; without it there is no such button. */
  onAdd?: () => void;
  /**
   * Fills the count pill of the selected tab, while `accentText` colours its label and the
   * underline.
   */
  accent: string;
  accentText: string;
}) {
  const { tabs, activeKey, onSelect, onAdd, accent, accentText } = props;
  const theme = useTheme();
  const dark = theme.scheme === 'dark';
  // Places are measured from the left; in a mirrored strip the line simply stands in its tab.
  const isMirrored = useRightToLeft();
  const strip = useRef<ScrollViewInstance>(null);
  // Filled by the layout events of the tabs and read by `moveIndicator`, under the same keys as
  // `tabs`.
  const places = useRef(new Map<string, Place>());
  // 0 until the bar has been laid out; the scroll helpers treat that as unknown and use fixed
  // distances.
  const barWidth = useRef(0);
  // Becomes true with the first placing. Until then the line jumps to its tab instead of sliding
  // in from 0, and a layout report may scroll the strip.
  const isPlaced = useRef(false);
  // The initialiser function creates the animated values once, so they survive renders and a
  // running animation keeps its target object.
  const [line] = useState(() => ({ left: new Animated.Value(0), width: new Animated.Value(0) }));

  function moveIndicator(animate: boolean, scroll: boolean) {
    const place = places.current.get(activeKey);
    // The active tab may not be measured yet, as on mount. Nothing is lost then, because
    // `onTabLayout` places the line once the measurement comes in.
    if (!place || isMirrored) return;
    const target = underlineOf(place);
    if (animate && isPlaced.current && !theme.reduceMotion) {
      // The native driver cannot animate `left` and `width`, which are layout properties, so it
      // has to be off.
      const spring = (value: Animated.Value, toValue: number) =>
        Animated.spring(value, { toValue, speed: 22, bounciness: 0, useNativeDriver: false });
      Animated.parallel([spring(line.left, target.left), spring(line.width, target.width)]).start();
    } else {
      line.left.setValue(target.left);
      line.width.setValue(target.width);
    }
    isPlaced.current = true;
    // A change of tab scrolls to the new one wherever it lies. A placing without animation scrolls
    // just when the tab would be out of view, so a strip that already shows it stays at its start.
    if (scroll && (animate || isOutOfView(place, barWidth.current)))
      strip.current?.scrollTo({ x: scrollFor(place, barWidth.current), animated: animate });
  }

  // Depends on the key alone: a render that merely brings new counts must not scroll the strip
  // away from where the user left it.
  useEffect(() => moveIndicator(true, true), [activeKey]);

  const onTabLayout = (key: string, { x, width }: Place) => {
    const before = places.current.get(key);
    // Stored before the line is moved, since `moveIndicator` reads the place from this map.
    places.current.set(key, { x, width });
    // A count that appears can widen the active tab or push it along, and the line must follow. On
    // the first report `before` is undefined, so the first comparison is already true and
    // `before.width` is not reached. Once the line has been placed, such corrections leave the
    // scroll position alone.
    if (key === activeKey && (before?.x !== x || before.width !== width))
      moveIndicator(false, !isPlaced.current);
  };

  const highlight = { backgroundColor: dark ? 'rgba(255,255,255,0.05)' : 'rgba(0,0,0,0.04)' };
  return (
    <View
      onLayout={({ nativeEvent }) => {
        barWidth.current = nativeEvent.layout.width;
      }}
      style={[styles.bar, { backgroundColor: theme.surface, borderBottomColor: theme.divider }]}
    >
      <ScrollView
        ref={strip}
        horizontal
        showsHorizontalScrollIndicator={false}
        keyboardShouldPersistTaps="handled"
      >
        <View accessibilityRole="tablist" style={styles.strip}>
          {tabs.map(({ key, label, count, dot, tag, onLongPress }) => {
            const selected = key === activeKey;
            // The selected tab's pill takes the accent, and its number a colour derived from it
            // through `textOn`; the others are grey with white numbers.
            const pill = selected ? accent : dark ? '#454B5E' : '#A3A9B3';
            return (
              <Pressable
                key={key}
                accessibilityRole="tab"
                accessibilityState={{ selected }}
                aria-selected={selected}
                accessibilityLabel={count ? `${label}, ${count} unread` : label}
                delayLongPress={LONG_PRESS_MS}
                onPress={() => onSelect(key)}
                onLongPress={onLongPress}
                onLayout={({ nativeEvent }) => onTabLayout(key, nativeEvent.layout)}
                style={({ pressed }) => [styles.tab, pressed && highlight]}
              >
                {tag && <Ionicons name="pricetag" size={11} color={tag} />}
                {dot && <View style={[styles.dot, { backgroundColor: dot }]} />}
                <Text
                  numberOfLines={1}
                  style={[
                    styles.label,
                    selected ? { color: accentText, fontWeight: '700' } : { color: theme.textMuted },
                  ]}
                >
                  {label}
                </Text>
                {count > 0 && (
                  <View style={[styles.pill, { backgroundColor: pill }]}>
                    <Text
                      allowFontScaling={false}
                      style={[styles.count, { color: selected ? textOn(accent) : palette.white }]}
                    >
                      {count > 99 ? '99+' : count}
                    </Text>
                  </View>
                )}
                {isMirrored && selected && (
                  <View style={[styles.underline, styles.inTab, { backgroundColor: accentText }]} />
                )}
              </Pressable>
            );
          })}
        </View>
        {onAdd && (
          <IconButton icon="add" label="Folders and labels" size={20} onPress={onAdd} style={styles.tab} />
        )}
        {!isMirrored && <Animated.View style={[styles.underline, line, { backgroundColor: accentText }]} />}
      </ScrollView>
    </View>
  );
});

/**
 * `inTab` repeats the margin of 10 that `underlineOf` uses, so the line sits alike in both
 * directions; change them together. The underline lies over the tabs and takes no pointer events,
 * so presses reach the tab beneath.
 */
const styles = StyleSheet.create({
  bar: { width: '100%', borderBottomWidth: StyleSheet.hairlineWidth },
  strip: { flexDirection: 'row', paddingHorizontal: 4 },
  tab: {
    height: TAB_HEIGHT,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: 12,
    borderTopLeftRadius: radius.s,
    borderTopRightRadius: radius.s,
    userSelect: 'none',
  },
  dot: { width: 7, height: 7, borderRadius: radius.full },
  label: { fontSize: 15, fontWeight: '600', maxWidth: 200 },
  pill: {
    height: 18,
    minWidth: 18,
    paddingHorizontal: 5,
    borderRadius: 9,
    alignItems: 'center',
    justifyContent: 'center',
  },
  count: { fontSize: 11, fontWeight: '700' },
  inTab: { left: 10, right: 10 },
  underline: {
    position: 'absolute',
    bottom: 0,
    height: 3,
    borderTopLeftRadius: 3,
    borderTopRightRadius: 3,
    pointerEvents: 'none',
  },
});
