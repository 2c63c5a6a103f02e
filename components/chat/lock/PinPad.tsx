/*
 * Draws a keypad that collects digits in its own state and hands them over when the button is
 * pressed. The parent gives the wording, the error and `busy`, judges the PIN, and empties the
 * entry by changing `resetKey`. Here only the form of the entry is tested, with `PIN_RE`, which
 * enables the button. The badge at the end is separate, and the screens place it above the keypad
 * themselves.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { LinearGradient } from 'expo-linear-gradient';
import { type ReactNode, useEffect, useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { Button } from '@/components/ui/Button';
import { selection } from '@/lib/feedback/haptics';
import { theme as palette, radius, space, type, useTheme } from '@/lib/look/theme';
import { PIN_RE } from '@/queries/chat/chatPins';

/**
 * Has to fit `PIN_RE`: a PIN that it allows but that is longer than this could not be typed.
 */
const LONGEST = 8;
/**
 * Laid out in rows of three. The empty string becomes a gap to the left of 0, which keeps 0 under
 * 8, and 'delete' stands to its right.
 */
const KEYS = ['1', '2', '3', '4', '5', '6', '7', '8', '9', '', '0', 'delete'];

interface PinPadProps {
  title: string;
  subtitle?: string;
  error?: string;
  busy: boolean;
  submitLabel: string;
  /**
   * Called only with an entry that matches `PIN_RE`. It is a string, so zeros at the front
   * survive.
   */
  onSubmit: (pin: string) => void;
  /** Below the button. */
  extra?: ReactNode;
  /** Another value empties the entry. */
  resetKey: string | number;
}

/** The keypad for the PIN of a chat. What is typed stays here until it is submitted. */
export function PinPad(props: PinPadProps) {
  const { title, subtitle, error, busy, submitLabel, onSubmit, extra, resetKey } = props;
  const theme = useTheme();
  const [pin, setPin] = useState('');
  // Also runs on the first render, when the entry is empty anyway. A parent that wants the entry
  // emptied must give a value that differs from the last one, such as a counter going from 1 to 2.
  useEffect(() => {
    if (resetKey !== undefined) setPin('');
  }, [resetKey]);

  const press = (key: string) => {
    // While the parent is working the keys do nothing, so the dots keep showing the PIN that was
    // submitted.
    if (busy) return;
    // Slicing an empty entry gives an empty one, so no check is needed. This returns before the
    // haptic tick, which only digits give.
    if (key === 'delete') return setPin((now) => now.slice(0, -1));
    selection();
    // Works on the newest entry and not on the one of this render, so two quick taps both count.
    // With eight digits in place a ninth changes nothing.
    setPin((now) => (now.length < LONGEST ? now + key : now));
  };
  // There are at least four dots, and more as the entry grows: two digits show two filled and two
  // empty dots, six digits show six filled ones. Screen readers get the number of digits, not the
  // digits.
  return (
    <View style={styles.pad}>
      <Text accessibilityRole="header" style={[styles.title, { color: theme.text }]}>
        {title}
      </Text>
      {!!subtitle && <Text style={[styles.subtitle, { color: theme.textMuted }]}>{subtitle}</Text>}
      <View accessible accessibilityLabel={`${pin.length} digits entered`} style={styles.dots}>
        {Array.from({ length: Math.max(4, pin.length) }, (_, index) => (
          <View
            key={index}
            style={[
              styles.dot,
              { borderColor: theme.purple },
              index < pin.length && { backgroundColor: theme.purple },
            ]}
          />
        ))}
      </View>
      <Text accessibilityLiveRegion="polite" style={styles.error}>
        {error}
      </Text>
      <View style={styles.keys}>
        {KEYS.map((key) =>
          key ? (
            <Pressable
              key={key}
              accessibilityRole="button"
              accessibilityLabel={key === 'delete' ? 'Delete digit' : key}
              onPress={() => press(key)}
              onLongPress={key === 'delete' ? () => !busy && setPin('') : undefined}
              style={({ pressed }) => [
                styles.key,
                key !== 'delete' && { backgroundColor: theme.surfaceMuted },
                pressed && styles.pressed,
              ]}
            >
              {key === 'delete' ? (
                <Ionicons name="backspace-outline" size={26} color={theme.text} />
              ) : (
                <Text style={[styles.digit, { color: theme.text }]}>{key}</Text>
              )}
            </Pressable>
          ) : (
            <View key="gap" style={styles.key} />
          ),
        )}
      </View>
      <Button
        label={submitLabel}
        busy={busy}
        disabled={!PIN_RE.test(pin)}
        onPress={() => onSubmit(pin)}
        style={styles.submit}
      />
      {extra}
    </View>
  );
}

/** The badge above everything that has to do with a locked chat. */
export function LockRing() {
  // The disc of 68 inside the gradient of 76 leaves a rim of 4 all around. The disc's border has
  // the colour of the surface, which parts it from that rim.
  const theme = useTheme();
  return (
    <LinearGradient
      colors={palette.gradientColors}
      start={palette.gradientStart}
      end={palette.gradientEnd}
      style={styles.ring}
    >
      <View style={[styles.lock, { backgroundColor: theme.purple, borderColor: theme.surface }]}>
        <Ionicons name="lock-closed" size={28} color={palette.white} />
      </View>
    </LinearGradient>
  );
}

/**
 * The rows of the keypad come from wrapping alone: three keys of 72 take 216 plus two gaps, within
 * a width of at most 320. Changing the key width, the gap or `maxWidth` can break the rows of
 * three.
 */
const styles = StyleSheet.create({
  pad: { width: '100%', maxWidth: 320, alignItems: 'center' },
  title: { ...type.title, fontWeight: '700', textAlign: 'center' },
  subtitle: { ...type.body, textAlign: 'center', marginTop: space.xs },
  dots: { flexDirection: 'row', gap: space.m, marginTop: space.l },
  dot: { width: 14, height: 14, borderRadius: 7, borderWidth: 2 },
  error: {
    ...type.small,
    color: palette.danger,
    textAlign: 'center',
    minHeight: type.small.lineHeight,
    marginVertical: space.s,
  },
  keys: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: space.m },
  key: {
    width: 72,
    height: 58,
    borderRadius: radius.l,
    alignItems: 'center',
    justifyContent: 'center',
  },
  pressed: { opacity: 0.5 },
  digit: { fontSize: 25, lineHeight: 32, fontWeight: '600' },
  submit: { alignSelf: 'stretch', marginTop: space.l },
  ring: {
    width: 76,
    height: 76,
    borderRadius: 38,
    alignItems: 'center',
    justifyContent: 'center',
    marginBottom: space.l,
  },
  lock: {
    width: 68,
    height: 68,
    borderRadius: 34,
    borderWidth: 3,
    alignItems: 'center',
    justifyContent: 'center',
  },
});
