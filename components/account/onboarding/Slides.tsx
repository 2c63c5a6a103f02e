/*
 * Draws pages side by side with dots, a Skip button and a main button that steps forward or
 * finishes. The scroll position decides which slide is current: swipes and presses both end in
 * `onScroll`, which moves the dots and the button's label. A separate goal remembers where presses
 * are heading while the animation is still on its way. The page width comes from layout, and a
 * change of it puts the current slide back in place.
 */
import { type ReactNode, useEffect, useRef, useState } from 'react';
import {
  Pressable,
  ScrollView,
  type ScrollViewInstance,
  StyleSheet,
  Text,
  useWindowDimensions,
  View,
} from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { Button } from '@/components/ui/Button';
import { touch } from '@/lib/look/a11y';
import { radius, space, theme, type } from '@/lib/look/theme';

/**
 * The type parameter carries the caller's own slide type through to `children`, which can then
 * read fields this component knows nothing of.
 */
type Props<Slide> = {
  slides: readonly Slide[];
  children: (slide: Slide) => ReactNode;
  /** What the button says on the last slide. */
  lastLabel: string;
  /**
   * Locks Skip and the main button; the pages can still be swiped.
   */
  busy?: boolean;
  busyLabel?: string;
  /** After the last slide, or "Skip" on any. */
  onFinish: () => unknown;
};

/** Pages side by side that introduce something, on the dark ground of the first steps. */
export function Slides<Slide extends { key: string }>(props: Props<Slide>) {
  const { slides, children, lastLabel, busy = false, busyLabel, onFinish } = props;
  // On a wide window the page may be a column of it.
  const window = useWindowDimensions();
  // The window's width serves for the first render, until layout reports the real one.
  const [width, setWidth] = useState(window.width);
  const insets = useSafeAreaInsets();
  const [index, setIndex] = useState(0);
  const list = useRef<ScrollViewInstance>(null);
  // Index that presses are heading for, where 0 means none; Next can't lead to the first slide, so
  // that value is free. It is a ref because handlers need the newest value at once and a change
  // needs no redraw.
  const goal = useRef(0);
  const last = index === slides.length - 1;

  // A turned phone or a resized window keeps its slide.
  useEffect(() => list.current?.scrollTo({ x: index * width, animated: false }), [width]);

  const handleNext = () => {
    // `last` follows the slide in view, not the goal, so hurried presses can't finish before the
    // last slide has come into view.
    if (last) return onFinish();
    // A second tap may come while the list still scrolls.
    goal.current = Math.min(Math.max(goal.current, index) + 1, slides.length - 1);
    // Two quick presses on slide 0 aim at 1 and then 2, where counting from `index` alone would
    // aim at 1 twice.
    list.current?.scrollTo({ x: goal.current * width, animated: true });
  };

  return (
    <View style={styles.page} onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}>
      <ScrollView
        ref={list}
        horizontal
        style={styles.slides}
        contentContainerStyle={styles.row}
        pagingEnabled
        showsHorizontalScrollIndicator={false}
        scrollEventThrottle={16}
        onScrollBeginDrag={() => {
          // A drag overrides earlier presses, so the next press counts from the slide then in
          // view.
          goal.current = 0;
        }}
        onScroll={({ nativeEvent }) => {
          // Rounding changes slides at the halfway mark: with a width of 400, an offset of 190
          // gives 0 and 210 gives 1.
          const seen = Math.round(nativeEvent.contentOffset.x / width);
          // Reached. A wheel that turns back later begins no drag.
          if (seen === goal.current) goal.current = 0;
          // Pulling past either end could round to an index without a slide, so it is held in
          // range.
          setIndex(Math.max(0, Math.min(slides.length - 1, seen)));
        }}
      >
        {slides.map((slide) => (
          <View key={slide.key} style={[styles.slide, { width }]}>
            {children(slide)}
          </View>
        ))}
      </ScrollView>
      <Pressable
        accessibilityRole="button"
        hitSlop={touch(10)}
        disabled={busy}
        onPress={() => onFinish()}
        style={[styles.skip, { top: insets.top + space.l }]}
      >
        <Text style={styles.skipText}>Skip</Text>
      </Pressable>
      <View style={[styles.footer, { paddingBottom: insets.bottom + space.xl }]}>
        <View style={styles.dots}>
          {slides.map((slide, dot) => (
            <View key={slide.key} style={[styles.dot, dot === index && styles.dotInView]} />
          ))}
        </View>
        <Button
          label={busy && busyLabel ? busyLabel : last ? lastLabel : 'Next'}
          icon="arrow-forward"
          iconAtEnd
          disabled={busy}
          onPress={handleNext}
        />
      </View>
    </View>
  );
}

/**
 * The row is at least as tall as the scroll area and the slides stretch with it, which lets short
 * content sit in the vertical middle.
 */
const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: theme.dark },
  slides: { flex: 1 },
  row: { minHeight: '100%' },
  slide: {
    flexGrow: 1,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: space.xl,
    gap: space.l,
  },
  skip: { position: 'absolute', right: space.xl },
  skipText: { ...type.row, fontWeight: '600', color: '#9CA3AF' },
  footer: { width: '100%', maxWidth: 440, alignSelf: 'center', paddingHorizontal: space.xl, gap: space.xl },
  dots: { flexDirection: 'row', justifyContent: 'center', gap: space.s },
  dot: { width: 8, height: 8, borderRadius: radius.full, backgroundColor: theme.darkBorder },
  dotInView: { width: 24, backgroundColor: theme.teal },
});
