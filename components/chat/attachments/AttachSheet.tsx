/*
 * Shows a sheet with a grid of coloured tiles and runs the action of the tile that is pressed. The
 * caller owns the visibility and the list of options; the sheet only reports that it wants to
 * close. A press closes it first and starts the action after a short delay.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { IconButton } from '@/components/ui/IconButton';
import { Sheet } from '@/components/ui/Sheet';
import type { IconName } from '@/lib/look/icons';
import { space, theme, type, useSurfaceColors } from '@/lib/look/theme';

/** What the tile opens should come after the sheet has gone. */
const AFTER_MS = 180;

export interface AttachOption {
  /**
   * Serves as the React key of the tile, so it must be unique within the list.
   */
  key: string;
  label: string;
  icon: IconName;
  color: string;
  /**
   * Whatever it returns is ignored, so an async action has to deal with its own errors.
   */
  onPress: () => unknown;
}

/** A grid of the things that can be shared. */
export function AttachSheet({
  visible,
  onClose,
  options,
}: {
  visible: boolean;
  onClose: () => void;
  options: AttachOption[];
}) {
  const colors = useSurfaceColors();
  // onClose runs at once and the action 180 ms later; calling both together would open the next
  // picker or form while this sheet is still on its way out.
  const choose = ({ onPress }: AttachOption) => {
    onClose();
    setTimeout(onPress, AFTER_MS);
  };
  return (
    <Sheet visible={visible} onClose={onClose}>
      <View style={styles.header}>
        <IconButton size={24} icon="chevron-back" label="Back" onPress={onClose} />
        <Text accessibilityRole="header" style={[styles.title, { color: colors.text }]}>
          Share
        </Text>
        <IconButton size={24} icon="close" label="Close" onPress={onClose} />
      </View>
      <View style={styles.grid}>
        {options.map((option) => (
          <Pressable
            key={option.key}
            accessibilityRole="button"
            accessibilityLabel={option.label}
            onPress={() => choose(option)}
            style={({ pressed }) => [styles.tile, pressed && { opacity: 0.6 }]}
          >
            <View style={[styles.badge, { backgroundColor: option.color }]}>
              <Ionicons name={option.icon} size={25} color={theme.white} />
            </View>
            <Text numberOfLines={1} style={[styles.label, { color: colors.subtle }]}>
              {option.label}
            </Text>
          </Pressable>
        ))}
      </View>
    </Sheet>
  );
}

/**
 * A width of 25% puts four tiles in a row, and further ones wrap. The badge is a circle because
 * its radius of 27 is half of its 54.
 */
const styles = StyleSheet.create({
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingHorizontal: space.l,
    paddingBottom: space.m,
  },
  title: { ...type.title, fontWeight: '700' },
  grid: { flexDirection: 'row', flexWrap: 'wrap', paddingHorizontal: space.s },
  tile: { width: '25%', alignItems: 'center', gap: 6, paddingVertical: space.m },
  badge: { width: 54, height: 54, borderRadius: 27, alignItems: 'center', justifyContent: 'center' },
  label: { ...type.small, fontWeight: '500' },
});
