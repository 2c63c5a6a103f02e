import { LinearGradient } from 'expo-linear-gradient';
import { StatusBar } from 'expo-status-bar';
import type { ReactNode } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { RoundButton } from '@/components/calls/RoundButton';
import { Words } from '@/components/ui/display/Words';
import { READABLE_WIDTH, space, theme } from '@/lib/look/theme';
import { KeyboardAvoidingView } from '@/platform/keyboard';

interface SessionFrameProps {
  title?: string;
  subtitle?: string;
  onMinimize?: () => void;
  /** Small buttons at the right of the title. */
  actions?: ReactNode;
  /** Fills the window behind everything. */
  picture?: ReactNode;
  /** Round buttons along the lower edge. */
  controls?: ReactNode;
  children?: ReactNode;
}

/** Keeps words readable on any picture. */
const SHADE = [`${theme.dark}CC`, `${theme.dark}00`, `${theme.dark}00`, `${theme.dark}E6`] as const;

/** How a camera's picture fills the window. A wide one would keep only a strip of a phone's upright picture. */
export function usePictureFit(): 'cover' | 'contain' {
  const { width, height } = useWindowDimensions();
  return width > height ? 'contain' : 'cover';
}

/** The whole window of a call, a room or a stream. */
export function SessionFrame({
  title,
  subtitle,
  onMinimize,
  actions,
  picture,
  controls,
  children,
}: SessionFrameProps) {
  const insets = useSafeAreaInsets();
  return (
    // It takes the focus itself: on a button, the next key of somebody who is typing would decline a call.
    <View tabIndex={-1} style={[styles.ground, { paddingTop: insets.top, paddingBottom: insets.bottom }]}>
      <StatusBar style="light" />
      {picture}
      {!!picture && (
        <LinearGradient colors={SHADE} locations={[0, 0.2, 0.6, 1]} style={StyleSheet.absoluteFill} />
      )}
      <KeyboardAvoidingView behavior="padding" style={styles.column}>
        <View style={styles.header}>
          {onMinimize && <RoundButton small icon="chevron-down" label="Minimise" onPress={onMinimize} />}
          <View style={styles.fill}>
            {!!title && (
              <Words kind="heading" accessibilityRole="header" numberOfLines={1}>
                {title}
              </Words>
            )}
            {!!subtitle && (
              <Words kind="muted" numberOfLines={1} style={styles.subtitle}>
                {subtitle}
              </Words>
            )}
          </View>
          {actions}
        </View>
        <View style={styles.fill}>{children}</View>
        {!!controls && <View style={styles.controls}>{controls}</View>}
      </KeyboardAvoidingView>
    </View>
  );
}

const styles = StyleSheet.create({
  ground: { flex: 1, backgroundColor: theme.dark, outlineWidth: 0 },
  column: { flex: 1, width: '100%', maxWidth: READABLE_WIDTH, alignSelf: 'center' },
  fill: { flex: 1 },
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    minHeight: 68,
    paddingHorizontal: space.l,
  },
  subtitle: { color: theme.border },
  controls: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'space-evenly',
    rowGap: space.m,
    paddingHorizontal: space.s,
    paddingTop: space.m,
    paddingBottom: space.xl,
  },
});
