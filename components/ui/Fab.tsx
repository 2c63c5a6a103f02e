/*
 * Draws a round button, 56 across, that floats over its nearest positioned ancestor, out of the
 * flow of its siblings. The outer pressable holds the place, the shadow and the fading on press;
 * the disc inside holds the gradient and the icon.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Pressable, StyleSheet, View } from 'react-native';
import { GradientHeader } from '@/components/ui/display/Hero';
import type { IconName } from '@/lib/look/icons';
import { radius, space, theme } from '@/lib/look/theme';

/** Makes something new, from the lower corner of a screen. The list beneath needs room at its end. */
export function Fab({
  label,
  icon = 'add',
  onPress,
}: {
  /**
   * Only a screen reader gets this, since the button shows no text.
   */
  label: string;
  icon?: IconName;
  onPress: () => unknown;
}) {
  // The wrapper around `onPress` keeps the press event from reaching the caller's function as an
  // argument.
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      onPress={() => onPress()}
      style={({ pressed }) => [styles.place, pressed && styles.pressed]}
    >
      <View style={styles.disc}>
        <GradientHeader />
        <Ionicons name={icon} size={28} color={theme.white} />
      </View>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  place: {
    position: 'absolute',
    right: space.l,
    bottom: space.xl,
    borderRadius: radius.full,
    boxShadow: '0 4px 12px rgba(0, 0, 0, 0.25)',
  },
  disc: {
    width: 56,
    height: 56,
    borderRadius: radius.full,
    overflow: 'hidden',
    alignItems: 'center',
    justifyContent: 'center',
  },
  pressed: { opacity: 0.85 },
});
