/*
 * Shows three dots that rise and fall one after another. The animated values live in state, the
 * effect runs a loop on each, and the render ties them to `translateY`; under reduced motion no
 * loop is started.
 */
import { useEffect, useState } from 'react';
import { Animated, StyleSheet, View } from 'react-native';
import { NATIVE_DRIVER } from '@/lib/look/motion';
import { theme, useTheme } from '@/lib/look/theme';

const STEP_MS = 140;
const MOVE_MS = 280;
const RISE = 3;

/** Somebody is writing. */
export function TypingDots({ color = theme.purple, size = 6 }: { color?: string; size?: number }) {
  const { reduceMotion } = useTheme();
  // Created once by the initializer, so a new render keeps the same values and does not restart
  // the effect.
  const [dots] = useState(() => [0, 1, 2].map(() => new Animated.Value(0)));
  useEffect(() => {
    if (reduceMotion) return;
    const loops = dots.map((dot, place) => {
      const to = (toValue: number) =>
        Animated.timing(dot, { toValue, duration: MOVE_MS, useNativeDriver: NATIVE_DRIVER });
      // The two delays add up to 4 * 140 ms for each dot, so each loop lasts 560 + 560 = 1120 ms
      // and the dots stay in step.
      return Animated.loop(
        Animated.sequence([
          Animated.delay(place * STEP_MS),
          to(-RISE),
          to(0),
          Animated.delay((4 - place) * STEP_MS),
        ]),
      );
    });
    for (const loop of loops) loop.start();
    return () => {
      for (const loop of loops) loop.stop();
    };
  }, [dots, reduceMotion]);
  return (
    <View style={styles.row} aria-hidden importantForAccessibility="no-hide-descendants">
      {dots.map((translateY, place) => (
        <Animated.View
          key={place}
          style={{
            width: size,
            height: size,
            borderRadius: size / 2,
            backgroundColor: color,
            transform: [{ translateY }],
          }}
        />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({ row: { flexDirection: 'row', alignItems: 'center', gap: 3 } });
