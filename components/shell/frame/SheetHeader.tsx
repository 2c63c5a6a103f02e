/*
 * Lays out one row: a gradient tile with an icon, the title above its subtitle, then what the
 * caller passes as children. It keeps no state. The text colours follow the surface, while the
 * icon is white throughout because it stands on the gradient.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { LinearGradient } from 'expo-linear-gradient';
import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import type { IconName } from '@/lib/look/icons';
import { radius, space, theme, type, useSurfaceColors } from '@/lib/look/theme';

/** The head of the sheets that come up by themselves: a coloured tile, a title and a line under it. */
export function SheetHeader({
  icon,
  title,
  subtitle,
  children,
}: {
  icon: IconName;
  title: string;
  subtitle: string;
  /**
   * Drawn after the text, at the end of the row; without it the text reaches the edge.
   */
  children?: ReactNode;
}) {
  const colors = useSurfaceColors();
  return (
    <View style={styles.header}>
      <LinearGradient
        colors={theme.gradientColors}
        start={theme.gradientStart}
        end={theme.gradientEnd}
        style={styles.tile}
      >
        <Ionicons name={icon} size={24} color={theme.white} />
      </LinearGradient>
      <View style={styles.text}>
        <Text accessibilityRole="header" style={[styles.title, { color: colors.text }]}>
          {title}
        </Text>
        <Text style={[type.small, { color: colors.muted }]}>{subtitle}</Text>
      </View>
      {children}
    </View>
  );
}

/**
 * The text's flex of 1 takes the width that the 48-point tile and the children leave, so a long
 * title wraps instead of pushing the children out.
 */
const styles = StyleSheet.create({
  header: { flexDirection: 'row', alignItems: 'center', gap: space.m, marginBottom: space.l },
  tile: { width: 48, height: 48, borderRadius: radius.m, alignItems: 'center', justifyContent: 'center' },
  text: { flex: 1 },
  title: { ...type.title, fontWeight: '700' },
});
