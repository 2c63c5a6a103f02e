import Ionicons from '@expo/vector-icons/Ionicons';
import { StyleSheet, Text, View } from 'react-native';
import { theme } from '@/lib/look/theme';
import { MovingView } from '@/platform/motion';

const BARS = [0.4, 1, 0.6].map((start, index) => ({
  transform: [{ scaleY: start }],
  animationName: { from: { transform: [{ scaleY: 0.3 }] }, to: { transform: [{ scaleY: 1 }] } },
  animationDuration: 320 + 90 * index,
  // Each bar begins its first round somewhere else, so that they never move as one.
  animationDelay: -320 * start,
  animationIterationCount: 'infinite' as const,
  animationDirection: 'alternate' as const,
}));

/** Three bars that dance while somebody speaks or streams. */
function LiveBars({ color = theme.white, height = 10 }: { color?: string; height?: number }) {
  return (
    <View style={styles.bars}>
      {BARS.map((animation, index) => (
        <MovingView key={index} style={[styles.bar, { height, backgroundColor: color }, animation]} />
      ))}
    </View>
  );
}

/** On a chat's avatar: a voice room or a live stream of that chat is running. */
export function LiveBadge({ kind, border }: { kind?: string; border?: string }) {
  if (kind === 'stream') {
    return (
      <View style={styles.streamPlace}>
        <View style={[styles.stream, { borderColor: border }]}>
          <Text allowFontScaling={false} style={styles.streamLabel}>
            LIVE
          </Text>
        </View>
      </View>
    );
  }
  return (
    <View accessibilityLabel="Voice room running" style={[styles.voice, { borderColor: border }]}>
      <LiveBars height={9} />
    </View>
  );
}

/** The check mark beside a verified name. */
export function VerifiedBadge({ size = 15 }: { size?: number }) {
  return <Ionicons name="checkmark-circle" size={size} color={theme.blue} accessibilityLabel="Verified" />;
}

const styles = StyleSheet.create({
  bars: { flexDirection: 'row', alignItems: 'center', gap: 1.5 },
  bar: { width: 2.5, borderRadius: 1.25 },
  streamPlace: { position: 'absolute', left: 0, right: 0, bottom: -4, alignItems: 'center' },
  stream: { backgroundColor: theme.danger, borderRadius: 6, borderWidth: 2, paddingHorizontal: 4 },
  streamLabel: { color: theme.white, fontSize: 9, lineHeight: 12, fontWeight: '900', letterSpacing: 0.5 },
  voice: {
    position: 'absolute',
    right: -3,
    bottom: -3,
    width: 22,
    height: 22,
    borderRadius: 11,
    borderWidth: 2,
    backgroundColor: theme.online,
    alignItems: 'center',
    justifyContent: 'center',
  },
});
