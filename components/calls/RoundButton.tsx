/*
 * Draws a round icon button, with its label as a word below unless it is small. `look` picks a
 * pair of colours, one for the circle and one for the icon, and the sizes follow from `small`. The
 * button holds no state of its own: whoever uses it changes icon, label and look together.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Pressable, StyleSheet, View } from 'react-native';
import { Words } from '@/components/ui/display/Words';
import { touch } from '@/lib/look/a11y';
import type { IconName } from '@/lib/look/icons';
import { radius, space, theme } from '@/lib/look/theme';

/** They lie on a dark ground or on a picture, whatever the scheme. */
const LOOKS = {
  plain: { ground: `${theme.textMuted}80`, mark: theme.white },
  on: { ground: theme.white, mark: theme.dark },
  end: { ground: theme.danger, mark: theme.white },
  answer: { ground: theme.online, mark: theme.white },
};

interface RoundButtonProps {
  icon: IconName;
  /**
   * Screen readers get it in both sizes, so a small button needs a meaningful one too.
   */
  label: string;
  /**
   * The result is ignored, so an async function fits, but it has to handle its own failures.
   */
  onPress: () => unknown;
  look?: keyof typeof LOOKS;
  /** Without its word below. */
  small?: boolean;
  disabled?: boolean;
}

/** A control of a call, a room or a stream. */
export function RoundButton({ icon, label, onPress, look = 'plain', small, disabled }: RoundButtonProps) {
  const { ground, mark } = LOOKS[look];
  const size = small ? 36 : 54;
  // The same handset stands for a call and for its end; only together with the "end" look is it
  // turned, by 135 degrees.
  const isHungUp = icon === 'call' && look === 'end';
  // `onPress` is wrapped so that the handler gets no press event as its first argument.
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      disabled={disabled}
      hitSlop={touch(3)}
      onPress={() => onPress()}
      style={({ pressed }) => [!small && styles.large, (pressed || disabled) && styles.faded]}
    >
      <View style={[styles.circle, { width: size, height: size, backgroundColor: ground }]}>
        <Ionicons name={icon} size={small ? 18 : 25} color={mark} style={isHungUp && styles.hungUp} />
      </View>
      {!small && (
        <Words kind="caption" numberOfLines={1} maxFontSizeMultiplier={1.2} style={styles.word}>
          {label}
        </Words>
      )}
    </Pressable>
  );
}

/**
 * `large` is at least 58 wide, a little more than its circle of 54, and grows with a longer word.
 * `faded` marks both a pressed and a disabled button.
 */
const styles = StyleSheet.create({
  large: { minWidth: 58, alignItems: 'center', gap: space.xs },
  circle: { borderRadius: radius.full, alignItems: 'center', justifyContent: 'center' },
  hungUp: { transform: [{ rotate: '135deg' }] },
  word: { color: theme.white },
  faded: { opacity: 0.6 },
});
