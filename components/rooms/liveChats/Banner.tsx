/*
 * Lays out an icon, two single-line texts and whatever controls the caller passes in one row, with
 * colours taken from the current surface.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Line } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import type { IconName } from '@/lib/look/icons';
import { space, useSurfaceColors } from '@/lib/look/theme';

/** A line about a live chat below the chat's header, with what can be done about it at the right. */
export function Banner({
  icon,
  title,
  text,
  children,
}: {
  icon: IconName;
  title: string;
  text: string;
  /**
   * Rendered after the texts, so it ends up at the right edge. It may hold several controls or
   * none.
   */
  children: ReactNode;
}) {
  const colors = useSurfaceColors();
  return (
    <Line gap="m" style={[styles.banner, { backgroundColor: colors.bg, borderBottomColor: colors.border }]}>
      <Ionicons name={icon} size={22} color={colors.accent} />
      <View style={styles.texts}>
        <Words kind="title" numberOfLines={1}>
          {title}
        </Words>
        <Words kind="muted" numberOfLines={1}>
          {text}
        </Words>
      </View>
      {children}
    </Line>
  );
}

/**
 * The texts take all the width left over by `flex: 1`. That pushes the children to the right and
 * makes a long title get cut off instead of pushing them out.
 */
const styles = StyleSheet.create({
  banner: {
    paddingHorizontal: space.l,
    paddingVertical: space.s,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  texts: { flex: 1 },
});
