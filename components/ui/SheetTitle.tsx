/*
 * Draws the header row of a sheet: the title centred over an optional smaller subtitle, with a
 * close button at the left when `onClose` is given. It keeps no state, so closing is left to the
 * caller.
 */
import { StyleSheet, Text, View } from 'react-native';
import { IconButton } from '@/components/ui/IconButton';
import { radius, space, type, useSurfaceColors } from '@/lib/look/theme';

/** The name of a sheet, with a cross where there is no other way out in sight. */
export function SheetTitle(props: {
  title: string;
  subtitle?: string;
  onClose?: () => void;
  /**
   * Reaches the cross alone; without `onClose` it changes nothing.
   */
  disabled?: boolean;
}) {
  const { title, subtitle, onClose, disabled } = props;
  const colors = useSurfaceColors();
  // The empty view at the end is as wide as the cross, 34, so the title stays centred in the row.
  // Both depend on `onClose`: without it the texts take the full width.
  return (
    <View style={styles.header}>
      {onClose && (
        <IconButton
          icon="close"
          label="Close"
          size={20}
          color={colors.text}
          disabled={disabled}
          onPress={onClose}
          style={[styles.close, { backgroundColor: colors.field }]}
        />
      )}
      <View style={styles.texts}>
        <Text accessibilityRole="header" numberOfLines={2} style={[styles.title, { color: colors.text }]}>
          {title}
        </Text>
        {subtitle && <Text style={[styles.subtitle, { color: colors.muted }]}>{subtitle}</Text>}
      </View>
      {onClose && <View style={styles.close} />}
    </View>
  );
}

const styles = StyleSheet.create({
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s,
    paddingHorizontal: space.l,
    marginBottom: space.s,
  },
  close: {
    width: 34,
    height: 34,
    borderRadius: radius.full,
    alignItems: 'center',
    justifyContent: 'center',
  },
  texts: { flex: 1 },
  title: { ...type.title, fontWeight: '700', textAlign: 'center' },
  subtitle: { ...type.small, textAlign: 'center' },
});
