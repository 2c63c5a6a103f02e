/*
 * Puts an icon, an optional title, a text and an optional button on a tinted ground. The tone
 * picks the default icon, the ground and the colour of icon and button, while title and text keep
 * the colours of the surface.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Pressable, type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native';
import { touch } from '@/lib/look/a11y';
import type { IconName } from '@/lib/look/icons';
import { radius, space, type, useSurfaceColors } from '@/lib/look/theme';
import { type Tone, useTone } from './tones';

/**
 * Typed by `Tone`, so a tone added there without an icon here is a type error.
 */
const ICONS: Record<Tone, IconName> = {
  accent: 'information-circle-outline',
  muted: 'information-circle-outline',
  success: 'checkmark-circle-outline',
  warning: 'warning-outline',
  danger: 'alert-circle-outline',
};

/** Something to know about what is on the screen, with what can be done about it. */
export function Notice(props: {
  text: string;
  title?: string;
  tone?: Tone;
  icon?: IconName;
  /**
   * Cuts the text alone; the title and the button aren't limited.
   */
  numberOfLines?: number;
  /**
   * The button appears only when both this and `onAction` are given.
   */
  action?: string;
  onAction?: () => unknown;
  style?: StyleProp<ViewStyle>;
}) {
  // `tone` has to stand before `icon`, whose default reads it. A `warning` gets the warning icon
  // unless the caller passes another.
  const { text, title, tone = 'accent', icon = ICONS[tone], numberOfLines, action, onAction, style } = props;
  const colors = useSurfaceColors();
  const { color, ground } = useTone(tone);
  // Only `danger` takes the alert role; other tones are left without one.
  return (
    <View
      accessibilityRole={tone === 'danger' ? 'alert' : undefined}
      style={[styles.notice, { backgroundColor: ground }, style]}
    >
      <Ionicons name={icon} size={18} color={color} />
      <View style={styles.texts}>
        {!!title && <Text style={[styles.strong, { color: colors.text }]}>{title}</Text>}
        <Text numberOfLines={numberOfLines} style={[type.small, { color: colors.subtle }]}>
          {text}
        </Text>
      </View>
      {!!action && onAction && (
        <Pressable accessibilityRole="button" hitSlop={touch(12)} onPress={() => onAction()}>
          <Text style={[styles.strong, { color }]}>{action}</Text>
        </Pressable>
      )}
    </View>
  );
}

/**
 * `texts` takes the width between icon and button, so a long text wraps there instead of pushing
 * the button out.
 */
const styles = StyleSheet.create({
  notice: {
    flexDirection: 'row',
    alignItems: 'flex-start',
    gap: 10,
    padding: space.m,
    borderRadius: radius.m,
  },
  texts: { flex: 1, gap: 2 },
  strong: { ...type.small, fontWeight: '700' },
});
