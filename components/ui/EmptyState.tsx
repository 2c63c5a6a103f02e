/*
 * Draws a centred column of an icon in a tinted circle, a title, and, where given, a body and a
 * button. It holds no state: what shows follows from the props and the surface colours alone. A
 * caller's colour reaches the circle, the icon and the button, while the texts keep the colours of
 * the surface.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native';
import { Button } from '@/components/ui/Button';
import type { IconName } from '@/lib/look/icons';
import { radius, space, type, useSurfaceColors } from '@/lib/look/theme';

/** What a list or screen shows when there is nothing yet, with the way out of it. */
export function EmptyState({
  icon,
  title,
  body,
  action,
  onAction,
  color,
  style,
}: {
  icon: IconName;
  title: string;
  body?: string;
  action?: string;
  /**
   * The button needs both this and a non-empty `action`; with only one of them none is drawn.
   */
  onAction?: () => unknown;
  /** Takes the place of the accent: the colour of what is empty. */
  color?: string;
  style?: StyleProp<ViewStyle>;
}) {
  const colors = useSurfaceColors();
  // The circle's ground is the given colour with the alpha `22` added, about 13%: `#2563EB`
  // becomes `#2563EB22`. So `color` has to be a six-digit hex value, as a name or `rgb()` would
  // not survive the suffix.
  return (
    <View style={[styles.empty, style]}>
      <View style={[styles.circle, { backgroundColor: color ? `${color}22` : colors.tint }]}>
        <Ionicons name={icon} size={32} color={color ?? colors.accent} />
      </View>
      <Text style={[styles.title, { color: colors.text }]}>{title}</Text>
      {!!body && <Text style={[styles.body, { color: colors.muted }]}>{body}</Text>}
      {!!action && onAction && (
        <Button label={action} kind="secondary" color={color} onPress={onAction} style={styles.action} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  empty: {
    alignItems: 'center',
    paddingHorizontal: space.xl,
    paddingVertical: space.xxl * 1.5,
    gap: space.s,
  },
  circle: {
    width: 72,
    height: 72,
    borderRadius: radius.full,
    alignItems: 'center',
    justifyContent: 'center',
    marginBottom: space.s,
  },
  title: { ...type.title, fontWeight: '700', textAlign: 'center' },
  body: { ...type.body, textAlign: 'center', maxWidth: 360 },
  action: { marginTop: space.m, minWidth: 160 },
});
