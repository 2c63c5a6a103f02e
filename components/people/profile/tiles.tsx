import Ionicons from '@expo/vector-icons/Ionicons';
import type { ReactNode } from 'react';
import { Pressable, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { IconButton } from '@/components/ui/IconButton';
import type { IconName } from '@/lib/look/icons';
import { radius, theme, useSurfaceColors } from '@/lib/look/theme';

/** Behind white words and icons that lie on a picture. */
export const SCRIM = 'rgba(0,0,0,0.55)';
export const CLOSE_FRIENDS_GREEN = '#16A34A';

/** Something with a small cross in its corner. Without `onRemove` it has none. */
export function Removable(props: { label: string; onRemove?: () => unknown; children: ReactNode }) {
  const { label, onRemove, children } = props;
  return (
    <View>
      {children}
      {onRemove && (
        <IconButton
          icon="close"
          label={label}
          size={14}
          color={theme.white}
          onPress={onRemove}
          style={styles.cross}
        />
      )}
    </View>
  );
}

/** The empty place at the end of a row of pictures. */
export function AddTile(props: {
  label: string;
  busy?: boolean;
  onPress: () => unknown;
  style: StyleProp<ViewStyle>;
}) {
  const { label, busy, onPress, style } = props;
  const colors = useSurfaceColors();
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      disabled={busy}
      onPress={() => onPress()}
      style={[style, styles.add, { borderColor: colors.muted }]}
    >
      <Ionicons name={busy ? 'hourglass-outline' : 'add'} size={26} color={colors.accent} />
    </Pressable>
  );
}

/** A small round sign on a picture; `style` says in which corner. */
export function CornerBadge(props: { icon: IconName; color?: string; style: StyleProp<ViewStyle> }) {
  return (
    <View aria-hidden style={[styles.badge, { backgroundColor: props.color ?? SCRIM }, props.style]}>
      <Ionicons name={props.icon} size={11} color={theme.white} />
    </View>
  );
}

const styles = StyleSheet.create({
  cross: {
    position: 'absolute',
    top: 4,
    right: 4,
    padding: 4,
    borderRadius: radius.full,
    backgroundColor: SCRIM,
  },
  add: { alignItems: 'center', justifyContent: 'center', borderWidth: 1, borderStyle: 'dashed' },
  badge: { position: 'absolute', padding: 4, borderRadius: radius.full },
});
