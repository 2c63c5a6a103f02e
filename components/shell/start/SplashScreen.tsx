/*
 * Fades in the mark, name and tagline one after another above three pulsing dots. Where
 * removePageSplash exists it draws nothing and only calls that function when it unmounts.
 */
import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { BrandMark, BrandName, BrandTagline } from '@/components/account/auth/Brand';
import { space, theme } from '@/lib/look/theme';
import { MovingView } from '@/platform/motion';
import { removePageSplash } from '@/platform/splash';

const hidden = { opacity: 0 };
const shown = { opacity: 1 };

/**
 * "both" applies the first frame during the delay too; without it the name would be visible for
 * 120 ms, vanish and then fade in.
 */
const fadeIn = (delay: number, duration = 400) =>
  ({
    animationName: { from: hidden, to: shown },
    animationDuration: duration,
    animationDelay: delay,
    animationFillMode: 'both',
  }) as const;

const grow = {
  animationName: { from: { transform: [{ scale: 0.7 }] }, to: { transform: [{ scale: 1 }] } },
  animationDuration: 450,
  animationTimingFunction: 'ease-out',
  animationFillMode: 'both',
} as const;

const dim = { opacity: 0, transform: [{ scale: 0.6 }] };
const bright = { opacity: 1, transform: [{ scale: 1 }] };
const RISE_MS = 280;

/** A dot's endless round. Its first wait belongs to every round, so the three drift out of step. */
function round(wait: number) {
  const duration = wait + 2 * RISE_MS + 560;
  const at = (ms: number) => `${((ms / duration) * 100).toFixed(2)}%`;
  return {
    animationName: {
      from: dim,
      [at(wait)]: dim,
      [at(wait + RISE_MS)]: bright,
      [at(wait + 2 * RISE_MS)]: { ...dim, opacity: 0.2 },
      to: { ...dim, opacity: 0.2 },
    },
    animationDuration: duration,
    animationIterationCount: 'infinite',
  } as const;
}

/**
 * Rounds of 1920, 2120 and 2320 ms, built once so that renders share the same objects.
 */
const rounds = [800, 1000, 1200].map(round);

/** The brand, while the app finds out who is there. */
export default function SplashScreen() {
  // The function is returned, not called, which makes it the effect's cleanup.
  useEffect(() => removePageSplash ?? undefined, []);
  if (removePageSplash) return null;
  return (
    <View style={styles.page}>
      <MovingView style={fadeIn(0, 450)}>
        <MovingView style={grow}>
          <BrandMark size={168} />
        </MovingView>
      </MovingView>
      <MovingView style={fadeIn(120)}>
        <BrandName size={40} />
      </MovingView>
      <MovingView style={fadeIn(260)}>
        <BrandTagline />
      </MovingView>
      <View style={styles.dots}>
        {rounds.map((animation, index) => (
          <MovingView key={index} style={[styles.dot, animation]} />
        ))}
      </View>
    </View>
  );
}

/**
 * Dots start at opacity 0, so they show only through their animation.
 */
const styles = StyleSheet.create({
  page: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.m,
    backgroundColor: theme.dark,
  },
  dots: { position: 'absolute', bottom: 60, flexDirection: 'row', gap: space.s },
  dot: { width: 8, height: 8, borderRadius: 4, backgroundColor: theme.brandTeal, opacity: 0 },
});
