/*
 * Lays out one pressable row for a list: an icon tile, a title cut to one line with the caller's
 * children below it, and an arrow at the end.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Arrow } from '@/components/ui/Arrow';
import { Card } from '@/components/ui/display/Card';
import { Words } from '@/components/ui/display/Words';
import type { IconName } from '@/lib/look/icons';
import { theme, useSurfaceColors } from '@/lib/look/theme';

interface ListCardProps {
  icon: IconName;
  /** Fills the icon's tile in place of the tint. */
  color?: string;
  title: string;
  children: ReactNode;
  onPress: () => unknown;
}

/** A document, form, project or workflow in its list. */
export function ListCard({ icon, color, title, children, onPress }: ListCardProps) {
  const colors = useSurfaceColors();
  // A given color fills the tile and turns the icon white; without one, the tile takes the
  // surface's tint and the icon its accent.
  return (
    <Card row onPress={onPress}>
      <View style={[styles.tile, { backgroundColor: color ?? colors.tint }]}>
        <Ionicons name={icon} size={22} color={color ? theme.white : colors.accent} />
      </View>
      <View style={styles.texts}>
        <Words kind="title" numberOfLines={1}>
          {title}
        </Words>
        {children}
      </View>
      <Arrow name="chevron-forward" size={18} color={colors.muted} />
    </Card>
  );
}

/**
 * With flex 1 the texts take the width left between tile and arrow.
 */
const styles = StyleSheet.create({
  tile: { width: 44, height: 44, borderRadius: 12, alignItems: 'center', justifyContent: 'center' },
  texts: { flex: 1, gap: 2 },
});
