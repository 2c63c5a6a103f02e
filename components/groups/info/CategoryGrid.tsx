/*
 * Lays out tiles in rows, three to six side by side depending on the room there is. The first
 * render works with a width reckoned from the window; `onLayout` then reports what the grid really
 * got, and the number of columns and the width of the tiles follow from that. The grid keeps
 * nothing but this width: texts, colours and actions come with the tiles, and `lowStrength` turns
 * a tile's colour into the ground and the icon for light or dark.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useState } from 'react';
import { Pressable, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { a11yHint } from '@/lib/look/a11y';
import type { IconName } from '@/lib/look/icons';
import { READABLE_WIDTH, radius, space, type, useSurfaceColors } from '@/lib/look/theme';
import { lowStrength } from '../lowStrength';

/**
 * The `id` serves as the React key, so it has to be unique within one grid. A `status` that is
 * empty, null or left out is neither shown nor read out.
 */
export interface GridTile {
  id: string;
  label: string;
  icon: IconName;
  color: string;
  /** What it says at present: a count, "On". */
  status?: string | null;
  hint?: string;
  onPress: () => unknown;
}

/**
 * A divisor for finding the columns, not the width a tile ends up with: the columns share the
 * whole row.
 */
const TILE = 92;

/** How many tiles stand side by side. */
export const columnsFor = (width: number): number => Math.min(6, Math.max(3, Math.floor(width / TILE)));

/** Ways to what belongs together, each with what it says at present. */
export function CategoryGrid({ tiles }: { tiles: GridTile[] }) {
  const colors = useSurfaceColors();
  const window = useWindowDimensions().width;
  // Stands in until the grid has been measured, so that the first render is already close: the
  // window, at most `READABLE_WIDTH`, less a margin of `space.l` on either side.
  const [width, setWidth] = useState(Math.min(window, READABLE_WIDTH) - 2 * space.l);
  // At a width of 350, 350 / 92 gives 3 columns of 116 each. At 600 it gives 6 columns of 100.
  // Below 276 there are still 3, narrower than `TILE`.
  const columns = columnsFor(width);
  return (
    <View
      style={styles.grid}
      onLayout={({ nativeEvent }) => {
        const next = Math.floor(nativeEvent.layout.width);
        // A width of 0 would leave the tiles without any room, so it is passed over. A difference
        // of one point is too, since the width was rounded down and needs no further render.
        if (next > 0 && Math.abs(next - width) > 1) setWidth(next);
      }}
    >
      {tiles.map(({ id, label, icon, color, status, hint, onPress }) => (
        <Pressable
          key={id}
          accessibilityRole="button"
          accessibilityLabel={status ? `${label}, ${status}` : label}
          accessibilityHint={a11yHint(hint)}
          onPress={onPress}
          style={({ pressed }) => [
            styles.tile,
            { width: Math.floor(width / columns) },
            pressed && styles.pressed,
          ]}
        >
          <View style={[styles.icon, { backgroundColor: lowStrength(color, colors.dark).ground }]}>
            <Ionicons name={icon} size={24} color={lowStrength(color, colors.dark).icon} />
          </View>
          <Text numberOfLines={2} style={[styles.label, { color: colors.text }]}>
            {label}
          </Text>
          {!!status && (
            <Text numberOfLines={1} style={[styles.status, { color: colors.muted }]}>
              {status}
            </Text>
          )}
        </Pressable>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', rowGap: space.l },
  tile: { alignItems: 'center', paddingHorizontal: space.xs, gap: 2 },
  pressed: { opacity: 0.6 },
  icon: {
    width: 54,
    height: 54,
    borderRadius: radius.m,
    alignItems: 'center',
    justifyContent: 'center',
    marginBottom: space.xs,
  },
  label: { ...type.small, fontWeight: '600', textAlign: 'center' },
  status: { ...type.caption, textAlign: 'center' },
});
