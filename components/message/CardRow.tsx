/*
 * Lays out a tappable row and, beneath it, the caller's children, within one rounded card. Without
 * `onPress` the row is disabled and loses its button role. Colours depend first on whose message
 * it is and only then on the theme.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import type { ReactNode } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import type { IconName } from '@/lib/icons';
import { useTheme } from '@/lib/theme';

/** A contact or a place inside a bubble: picture, two lines, and an icon for what a tap does. */
export function CardRow(props: {
  picture: ReactNode;
  title: string;
  subtitle?: string;
  icon: IconName;
  isMine: boolean;
  /**
   * Screen readers say this in place of the row's own texts.
   */
  label?: string;
  onPress?: () => void;
  children?: ReactNode;
}) {
  const { picture, title, subtitle, icon, isMine, label, onPress, children } = props;
  const theme = useTheme();
  const dark = theme.scheme === 'dark';
  const muted = isMine ? 'rgba(255,255,255,0.78)' : theme.textMuted;
  // On my own messages the card is translucent white over the bubble, so the scheme matters only
  // for other people's cards.
  const background = isMine ? 'rgba(255,255,255,0.15)' : dark ? 'rgba(255,255,255,0.08)' : '#F3F4F6';
  // The children stay outside the Pressable, so a button among them gets its own presses and
  // doesn't fade with the row.
  return (
    <View style={[styles.card, { backgroundColor: background }]}>
      <Pressable
        style={({ pressed }) => [styles.row, pressed && { opacity: 0.7 }]}
        disabled={!onPress}
        onPress={onPress}
        accessibilityRole={onPress ? 'button' : undefined}
        accessibilityLabel={label}
      >
        {picture}
        <View style={styles.texts}>
          <Text style={[styles.title, { color: isMine ? '#FFFFFF' : theme.text }]} numberOfLines={1}>
            {title}
          </Text>
          {!!subtitle && (
            <Text style={[styles.subtitle, { color: muted }]} numberOfLines={1}>
              {subtitle}
            </Text>
          )}
        </View>
        <Ionicons name={icon} size={18} color={muted} />
      </Pressable>
      {children}
    </View>
  );
}

/**
 * `overflow` clips the children to the rounded corners too.
 */
const styles = StyleSheet.create({
  card: { minWidth: 220, maxWidth: 300, borderRadius: 12, overflow: 'hidden' },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10, padding: 10 },
  texts: { flex: 1 },
  title: { fontSize: 15, fontWeight: '700' },
  subtitle: { fontSize: 13, marginTop: 1 },
});
