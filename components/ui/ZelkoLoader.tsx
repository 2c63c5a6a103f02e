/*
 * Turns a few timings into keyframe animations and plays them on a row of dots. `pulse` runs once
 * per dot when the module loads, so renders share the finished animations and work out only the
 * look from the props. A label is both shown under the dots and spoken as the name of the progress
 * bar.
 */
import { type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native';
import { theme } from '@/lib/look/theme';
import { MovingView } from '@/platform/motion';

const RISE = 280;
const REST = 360;

const low = { opacity: 0.2, transform: [{ scale: 0.6 }] };
const high = { opacity: 1, transform: [{ scale: 1 }] };

/** One dot's pulse. The wait at its start belongs to every round, so the dots slowly drift apart. */
function pulse(index: number) {
  const wait = 200 * index;
  // Milliseconds: the wait, the way up, the way down, then the rest. The second dot takes 200 + 2
  // * 280 + 360 = 1120.
  const duration = wait + 2 * RISE + REST;
  // Keyframes are placed by their share of the round: for the second dot the peak at 480 of 1120
  // becomes `42.86%`.
  const at = (time: number) => `${((time / duration) * 100).toFixed(2)}%`;
  const frames: Record<string, typeof low> = {
    from: low,
    to: low,
    [at(wait + RISE)]: high,
    [at(wait + 2 * RISE)]: low,
  };
  // Holds the dot low until its wait is over; without this frame it would start growing at once.
  // The first dot has no wait, and `from` already covers its start.
  if (wait) frames[at(wait)] = low;
  return {
    animationName: frames,
    animationDuration: duration,
    animationIterationCount: 'infinite',
    animationTimingFunction: 'ease-in-out',
  } as const;
}

const PULSES = [0, 1, 2].map(pulse);

/** The loading indicator of the whole app: three dots that pulse in turn. */
export function ZelkoLoader({
  label,
  color = theme.purple,
  dotSize = 9,
  fullscreen = false,
  style,
}: {
  label?: string;
  color?: string;
  dotSize?: number;
  fullscreen?: boolean;
  style?: StyleProp<ViewStyle>;
}) {
  const dot = { width: dotSize, height: dotSize, borderRadius: dotSize / 2, backgroundColor: color };
  const loader = (
    <View
      accessibilityRole="progressbar"
      accessibilityLabel={label ?? 'Loading'}
      style={[styles.loader, style]}
    >
      <View style={styles.dots}>
        {PULSES.map((animation, index) => (
          <MovingView key={index} style={[dot, low, animation]} />
        ))}
      </View>
      {label && <Text style={styles.label}>{label}</Text>}
    </View>
  );
  // `style` stays on the inner loader in both cases. The fullscreen ground fills its parent by
  // `flex`, so the parent needs a height of its own.
  return fullscreen ? <View style={styles.fullscreen}>{loader}</View> : loader;
}

const styles = StyleSheet.create({
  loader: { alignItems: 'center', justifyContent: 'center', gap: 12 },
  dots: { flexDirection: 'row', gap: 8 },
  label: { fontSize: 14, fontWeight: '500', color: '#8888BB', textAlign: 'center' },
  fullscreen: { flex: 1, alignItems: 'center', justifyContent: 'center', backgroundColor: theme.dark },
});
