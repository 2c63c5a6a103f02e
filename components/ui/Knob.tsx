/*
 * Draws a track with a round knob that slides sideways when `on` changes, while the colours switch
 * at once. One animated value lives as long as the component, and an effect drives it to the new
 * end.
 */
import { useEffect, useState } from 'react';
import { Animated, StyleSheet, View } from 'react-native';
import { theme, useSurfaceColors, useTheme } from '@/lib/look/theme';

const WAY = 18;
const SLIDE_MS = 140;

/** The picture of a switch. What stands around it takes the presses and speaks for it. */
export function Knob({ on }: { on: boolean }) {
  const colors = useSurfaceColors();
  const { reduceMotion } = useTheme();
  // It starts at the end that fits `on`, so a switch that is on doesn't slide when it first
  // appears.
  const [left] = useState(() => new Animated.Value(on ? WAY : 0));
  useEffect(() => {
    const duration = reduceMotion ? 0 : SLIDE_MS;
    // `left` is a layout property, which the native driver can't animate.
    const slide = Animated.timing(left, { toValue: on ? WAY : 0, duration, useNativeDriver: false });
    slide.start();
    return () => slide.stop();
  }, [on, left, reduceMotion]);
  return (
    <View aria-hidden style={[styles.track, { backgroundColor: on ? colors.button : colors.faint }]}>
      <Animated.View style={[styles.knob, { left, backgroundColor: on ? colors.onButton : theme.white }]} />
    </View>
  );
}

/**
 * The track is 24 + 18 = 42 wide; less 3 of padding on each side that leaves 36, the knob's 18 and
 * its way of 18.
 */
const styles = StyleSheet.create({
  track: { width: 24 + WAY, padding: 3, borderRadius: 12 },
  knob: { width: 18, height: 18, borderRadius: 9 },
});
