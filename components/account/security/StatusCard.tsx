/*
 * Draws a centred card with an icon, a heading and a sentence, followed by whatever children the
 * screen passes in. It holds no state; its colours follow the current theme.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import type { IconName } from '@/lib/look/icons';
import { radius, space, type, useSurfaceColors, useTheme } from '@/lib/look/theme';

/**
 * Children go below the text, for details such as a count. Without them the card ends after the
 * sentence.
 */
type Props = { icon: IconName; title: string; text: string; children?: ReactNode };

/** How things stand, at the top of a security screen. */
export function StatusCard({ icon, title, text, children }: Props) {
  const colors = useSurfaceColors();
  // Dark mode takes its background from the theme's muted surface, other schemes from the sheet
  // colour.
  const { scheme, surfaceMuted } = useTheme();
  return (
    <View
      style={[
        styles.card,
        { backgroundColor: scheme === 'dark' ? surfaceMuted : colors.sheet, borderColor: colors.border },
      ]}
    >
      <View style={[styles.emblem, { backgroundColor: colors.tint }]}>
        <Ionicons name={icon} size={32} color={colors.accent} />
      </View>
      <Text accessibilityRole="header" style={[styles.title, { color: colors.text }]}>
        {title}
      </Text>
      <Text style={[styles.text, { color: colors.muted }]}>{text}</Text>
      {children}
    </View>
  );
}

/**
 * The emblem is a 64 by 64 square with full rounding, which makes a circle, and its 32-point icon
 * fills half the width.
 */
const styles = StyleSheet.create({
  card: {
    alignItems: 'center',
    gap: space.s,
    padding: space.xl,
    borderRadius: radius.m,
    borderWidth: StyleSheet.hairlineWidth,
  },
  emblem: {
    width: 64,
    height: 64,
    borderRadius: radius.full,
    alignItems: 'center',
    justifyContent: 'center',
  },
  title: { ...type.title, fontWeight: '700', textAlign: 'center' },
  text: { ...type.body, textAlign: 'center' },
});
