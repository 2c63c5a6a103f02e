/*
 * Plays one reaction as a short burst, started through the ref's play method. play puts the emoji
 * into state, which mounts the layer, and drives three Animated values that the rendered styles
 * read. When the sequence runs to its end, the state goes back to null and the layer unmounts. A
 * new play stops the old sequence first, because both use the same values.
 */
import { type Ref, useImperativeHandle, useRef, useState } from 'react';
import { Animated, Easing, StyleSheet, View } from 'react-native';
import { NATIVE_DRIVER } from '@/lib/look/motion';
import { getPrefs } from '@/lib/settings/prefs';
import { ReactionGlyph } from './ReactionGlyph';

export interface SuperReactionBurstHandle {
  play: (emoji: string) => void;
}

/**
 * Ten end points, 36 degrees apart, with the distance cycling through 120, 150 and 180. For i = 5
 * the angle is a half turn and the reach 180, so the spark ends at about (-180, 0).
 */
const SPARKS = Array.from({ length: 10 }, (_, i) => {
  const angle = (i * Math.PI) / 5;
  const reach = 120 + 30 * (i % 3);
  return { x: Math.cos(angle) * reach, y: Math.sin(angle) * reach };
});

/** A super reaction over the whole screen. It takes no touches and leaves by itself. */
export function SuperReactionBurst({ ref }: { ref?: Ref<SuperReactionBurstHandle> }) {
  const [burst, setBurst] = useState<{ emoji: string; isCalm: boolean } | null>(null);
  const [{ scale, opacity, sparks }] = useState(() => ({
    scale: new Animated.Value(0.3),
    opacity: new Animated.Value(0),
    sparks: new Animated.Value(0),
  }));
  const running = useRef<Animated.CompositeAnimation>(undefined);

  useImperativeHandle(ref, () => ({
    play(emoji) {
      // Stopping ends the old run with finished false, so its callback leaves the new burst's
      // state alone.
      running.current?.stop();
      // Read at play time and kept in the burst, so the sparks and the sequence follow the same
      // choice even if the setting changes midway.
      const isCalm = getPrefs().a11y_reduce_motion;
      setBurst({ emoji, isCalm });
      scale.setValue(0.3);
      opacity.setValue(0);
      sparks.setValue(0);
      const to = (value: Animated.Value, toValue: number, duration: number, easing?: (t: number) => number) =>
        Animated.timing(value, { toValue, duration, easing, useNativeDriver: NATIVE_DRIVER });
      // The parallel step waits for this spring as well as for the 900 ms of sparks, so the fade
      // starts after the slower of them.
      const grow = Animated.spring(scale, {
        toValue: 1.25,
        friction: 4,
        tension: 90,
        useNativeDriver: NATIVE_DRIVER,
      });
      running.current = Animated.sequence(
        isCalm
          ? [
              Animated.parallel([to(opacity, 1, 180), to(scale, 1, 180)]),
              Animated.delay(700),
              to(opacity, 0, 250),
            ]
          : [
              Animated.parallel([to(opacity, 1, 120), grow, to(sparks, 1, 900, Easing.out(Easing.cubic))]),
              Animated.parallel([to(opacity, 0, 380), to(scale, 1.6, 380)]),
            ],
      );
      running.current.start(({ finished }) => finished && setBurst(null));
    },
  }));

  if (!burst) return null;
  const sparkScale = sparks.interpolate({ inputRange: [0, 0.4, 1], outputRange: [0.2, 1, 0.6] });
  const along = (distance: number) => sparks.interpolate({ inputRange: [0, 1], outputRange: [0, distance] });
  return (
    <View style={styles.layer} aria-hidden importantForAccessibility="no-hide-descendants">
      {!burst.isCalm &&
        SPARKS.map(({ x, y }, i) => (
          <Animated.View
            key={i}
            style={[
              styles.spark,
              {
                opacity,
                transform: [{ translateX: along(x) }, { translateY: along(y) }, { scale: sparkScale }],
              },
            ]}
          >
            <ReactionGlyph emoji={burst.emoji} size={26} />
          </Animated.View>
        ))}
      <Animated.View style={{ opacity, transform: [{ scale }] }}>
        <ReactionGlyph emoji={burst.emoji} size={96} />
      </Animated.View>
    </View>
  );
}

const styles = StyleSheet.create({
  layer: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    pointerEvents: 'none',
  },
  spark: { position: 'absolute' },
});
