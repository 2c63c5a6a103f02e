/*
 * Shows a tappable label over the list for a moment and fades it out again. The parent drives it
 * through the ref: one call sets the text, the other makes it visible and restarts the countdown.
 * Nothing is drawn until a text has been set.
 */
import { type Ref, useEffect, useImperativeHandle, useRef, useState } from 'react';
import { Animated, Pressable, StyleSheet, Text } from 'react-native';
import { useSurfaceColors } from '@/lib/look/theme';

const STAYS_MS = 1400;

export interface FloatingDatePillHandle {
  setLabel(text: string): void;
  show(): void;
}

/** The day of the topmost message, while the list moves. */
export function FloatingDatePill({
  ref,
  onPress,
}: {
  ref: Ref<FloatingDatePillHandle>;
  onPress: () => void;
}) {
  const { opaque } = useSurfaceColors();
  const [label, setLabel] = useState('');
  const [shown, setShown] = useState(false);
  const opacity = useRef(new Animated.Value(0)).current;
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);

  // Stops a pending fade from starting after the pill is gone.
  useEffect(() => () => clearTimeout(timer.current), []);
  useImperativeHandle(ref, () => ({
    setLabel,
    show() {
      setShown(true);
      Animated.timing(opacity, { toValue: 1, duration: 150, useNativeDriver: false }).start();
      // Each call puts the fade off again, so repeated calls during scrolling keep the pill up
      // until 1400 ms after the last one.
      clearTimeout(timer.current);
      timer.current = setTimeout(() => {
        const fade = Animated.timing(opacity, { toValue: 0, duration: 250, useNativeDriver: false });
        // A new `show` during the fade interrupts it and `finished` is false. Without that check
        // the pill would turn visible again but ignore touches.
        fade.start(({ finished }) => finished && setShown(false));
      }, STAYS_MS);
    },
  }));

  if (!label) return null;
  return (
    <Animated.View style={[styles.place, shown ? styles.touchable : styles.untouchable, { opacity }]}>
      <Pressable
        style={[styles.pill, opaque]}
        onPress={onPress}
        accessibilityRole="button"
        accessibilityLabel={label}
      >
        <Text style={styles.text}>{label}</Text>
      </Pressable>
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  place: { position: 'absolute', top: 8, left: 0, right: 0, alignItems: 'center' },
  // From a style sheet: as a plain value browsers don't know "box-none", and "none" would stay.
  touchable: { pointerEvents: 'box-none' },
  untouchable: { pointerEvents: 'none' },
  pill: {
    backgroundColor: 'rgba(17,24,39,0.62)',
    borderRadius: 12,
    paddingHorizontal: 12,
    paddingVertical: 4,
  },
  text: { color: '#FFFFFF', fontSize: 12.5, fontWeight: '600' },
});
