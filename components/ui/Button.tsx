/*
 * Draws a pressable button from a kind, which is looked up as a pair of ground and label colours.
 * A fill from the caller replaces the ground and has its label colour worked out from it. Disabled
 * and busy both block presses but look different: the first fades the button, the second changes
 * its content.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { LinearGradient } from 'expo-linear-gradient';
import {
  ActivityIndicator,
  Pressable,
  type StyleProp,
  StyleSheet,
  Text,
  View,
  type ViewStyle,
} from 'react-native';
import type { DialogButtonKind } from '@/lib/feedback/alerts';
import { touch } from '@/lib/look/a11y';
import type { IconName } from '@/lib/look/icons';
import { radius, type SurfaceColors, space, textOn, theme, type, useSurfaceColors } from '@/lib/look/theme';

/** `danger` offers what `destructive` then confirms; `link` is only its words. */
type ButtonKind = DialogButtonKind | 'danger' | 'link';

export interface ButtonProps {
  label: string;
  kind?: ButtonKind;
  /** For rows and cards. */
  small?: boolean;
  /** Fills it in place of what its kind has. */
  color?: string;
  /**
   * Left out while the button is busy, even when busyLabel is shown.
   */
  icon?: IconName;
  /** Behind the label, for arrows that lead on. */
  iconAtEnd?: boolean;
  /**
   * Called without the press event, and its result is ignored.
   */
  onPress?: () => unknown;
  disabled?: boolean;
  /** Shows a spinner in place of the label and takes no presses. */
  busy?: boolean;
  /** Words in place of the spinner. */
  busyLabel?: string;
  /**
   * Applied last, so it overrides the button's own styles, background and opacity included.
   */
  style?: StyleProp<ViewStyle>;
  /**
   * Falls back to label, also while busy, so a screen reader still hears the button's name when
   * only the spinner is drawn.
   */
  accessibilityLabel?: string;
  accessibilityHint?: string;
  testID?: string;
}

/**
 * Primary and destructive take fixed theme colours; the other kinds take theirs from the surface
 * colours passed in.
 */
function colorsOf(kind: ButtonKind, colors: SurfaceColors) {
  switch (kind) {
    case 'primary':
      // The first gradient colour lies beneath the gradient that Button draws over it.
      return { background: theme.gradientColors[0], label: theme.white };
    case 'destructive':
      return { background: theme.danger, label: theme.white };
    case 'danger':
      return { background: colors.dangerTint, label: colors.danger };
    case 'link':
      return { background: 'transparent', label: colors.accent };
    case 'cancel':
      return { background: colors.fill, label: colors.subtle };
    // Catches the dialog kinds that have no case above.
    default:
      return { background: colors.tint, label: colors.onTint };
  }
}

/** The one button of the app, in dialogs and on screens. */
export function Button({
  label,
  kind = 'primary',
  color: fill,
  icon,
  iconAtEnd = false,
  onPress,
  disabled = false,
  busy = false,
  busyLabel,
  small = false,
  style,
  accessibilityLabel,
  ...rest
}: ButtonProps) {
  const look = colorsOf(kind, useSurfaceColors());
  // With a fill, the kind no longer decides these colours, but it still sets the label's weight
  // and whether a small button is flush.
  const color = fill ? textOn(fill) : look.label;
  // Opacity falls to 0.45 for disabled alone, so a button that is merely busy does not look
  // switched off.
  const blocked = disabled || busy;
  // The spread comes first so that the props after it win. The gradient is the first child and
  // therefore lies behind icon and label; a caller's fill leaves it out, as it would cover that
  // colour.
  return (
    <Pressable
      {...rest}
      accessibilityRole="button"
      accessibilityLabel={accessibilityLabel ?? label}
      aria-disabled={blocked}
      aria-busy={busy}
      disabled={blocked}
      hitSlop={touch()}
      onPress={() => onPress?.()}
      style={({ pressed }) => [
        styles.button,
        small && styles.small,
        small && kind === 'link' && styles.flush,
        { backgroundColor: fill ?? look.background, opacity: disabled ? 0.45 : pressed ? 0.8 : 1 },
        style,
      ]}
    >
      {kind === 'primary' && !fill && (
        <LinearGradient
          colors={theme.gradientColors}
          start={theme.gradientStart}
          end={theme.gradientEnd}
          style={StyleSheet.absoluteFill}
        />
      )}
      {busy && !busyLabel ? (
        <ActivityIndicator color={color} />
      ) : (
        <View style={[styles.content, iconAtEnd && styles.iconAtEnd]}>
          {icon && !busy && <Ionicons name={icon} size={small ? 15 : 18} color={color} />}
          <Text
            numberOfLines={2}
            style={[
              styles.label,
              small && type.small,
              { color, fontWeight: kind === 'cancel' ? '600' : '700' },
            ]}
          >
            {busy ? busyLabel : label}
          </Text>
        </View>
      )}
    </Pressable>
  );
}

/**
 * The hidden overflow cuts the gradient, which fills the whole box, to the rounded corners.
 * Reversing the row puts the icon behind the label without changing the order of the children.
 */
const styles = StyleSheet.create({
  button: {
    minHeight: 46,
    borderRadius: radius.m,
    paddingHorizontal: space.l,
    paddingVertical: space.s,
    alignItems: 'center',
    justifyContent: 'center',
    overflow: 'hidden',
  },
  small: { minHeight: 36, borderRadius: radius.full, paddingHorizontal: 14, paddingVertical: space.xs },
  // Without a ground, its words line up with the edge of what is below.
  flush: { paddingHorizontal: 0, borderRadius: 0 },
  content: { flexDirection: 'row', alignItems: 'center', gap: space.s },
  iconAtEnd: { flexDirection: 'row-reverse' },
  label: { ...type.body, textAlign: 'center', flexShrink: 1 },
});
