/*
 * Shows the wallpapers as a grid of gradient swatches in a sheet, with the current one framed and
 * ticked. It holds no choice of its own: the current id comes in through the props, a tap goes out
 * through `onSelect`, and the mark moves once the parent passes the new id back.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { LinearGradient } from 'expo-linear-gradient';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { Sheet } from '@/components/ui/Sheet';
import { SheetTitle } from '@/components/ui/SheetTitle';
import { radius, space, theme, type, useSurfaceColors } from '@/lib/look/theme';
import { WALLPAPERS } from '@/lib/settings/wallpapers';

/** The backgrounds for one chat. */
export function WallpaperPicker(props: {
  visible: boolean;
  currentId: string | null;
  onClose: () => void;
  /**
   * Called on each tap, also on the swatch that is already current. It does not close the sheet,
   * so a parent that wants that must do it here.
   */
  onSelect: (id: string) => void;
}) {
  const { visible, currentId, onClose, onSelect } = props;
  const colors = useSurfaceColors();
  return (
    <Sheet visible={visible} onClose={onClose}>
      <SheetTitle title="Wallpaper" subtitle="Only visible to you" />
      <View style={styles.grid} accessibilityRole="radiogroup">
        {WALLPAPERS.map(({ id, name, colors: stops }) => {
          // A chat without a choice has `null`, which counts as 'default', so the default swatch
          // is ticked then and not none at all.
          const isCurrent = id === (currentId ?? 'default');
          return (
            <Pressable
              key={id}
              accessibilityRole="radio"
              accessibilityLabel={name}
              aria-checked={isCurrent}
              onPress={() => onSelect(id)}
              style={styles.cell}
            >
              <LinearGradient
                colors={stops}
                start={theme.gradientStart}
                end={DIAGONAL}
                style={[styles.swatch, isCurrent && styles.current]}
              >
                {isCurrent && (
                  <View style={styles.check}>
                    <Ionicons name="checkmark" size={14} color={theme.white} />
                  </View>
                )}
              </LinearGradient>
              <Text style={[type.small, { color: colors.text }]}>{name}</Text>
            </Pressable>
          );
        })}
      </View>
    </Sheet>
  );
}

/**
 * Standing below the component is fine, since it is read during a render, after the module has
 * loaded.
 */
const DIAGONAL = { x: 1, y: 1 };

/**
 * Each swatch has the 2-point border whether chosen or not, so a choice changes its colour and
 * moves nothing in the grid. The two `flex-end` values put the tick in the bottom right corner.
 */
const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: space.m, padding: space.s },
  cell: { alignItems: 'center', gap: space.xs },
  swatch: {
    width: 72,
    height: 100,
    borderRadius: radius.m,
    borderWidth: 2,
    borderColor: '#D1D5DB',
    alignItems: 'flex-end',
    justifyContent: 'flex-end',
    padding: 6,
  },
  current: { borderColor: '#2563EB' },
  check: {
    width: 22,
    height: 22,
    borderRadius: 11,
    backgroundColor: '#2563EB',
    alignItems: 'center',
    justifyContent: 'center',
  },
});
