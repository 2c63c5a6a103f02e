/*
 * Draws a wrapping line of round colours that acts as one radio group. The choice lives with the
 * owner: a press only reports the colour through `onChange`, and the ring moves once `value` comes
 * back changed.
 */
import { Pressable, StyleSheet, View } from 'react-native';
import { FieldLabel } from '@/components/ui/TextField';
import { touch } from '@/lib/look/a11y';
import { useSurfaceColors } from '@/lib/look/theme';

/** One colour of a few; the chosen one has a ring. */
export function Swatches(props: {
  colors: readonly string[];
  /**
   * Compared as an exact string, so '#FFF' does not match '#fff'. With null no colour has the
   * ring.
   */
  value: string | null;
  onChange: (color: string) => unknown;
  label?: string;
  /** What a screen reader calls each colour. */
  names?: Record<string, string>;
}) {
  const { colors, value, onChange, label, names } = props;
  const { text, border } = useSurfaceColors();
  return (
    <View>
      {!!label && <FieldLabel text={label} />}
      <View accessibilityRole="radiogroup" accessibilityLabel={label ?? 'Colour'} style={styles.line}>
        {colors.map((color) => (
          <Pressable
            key={color}
            accessibilityRole="radio"
            accessibilityLabel={`Colour ${names?.[color] ?? color}`}
            aria-checked={color === value}
            hitSlop={touch(4)}
            onPress={() => onChange(color)}
            style={[styles.ring, { borderColor: color === value ? text : 'transparent' }]}
          >
            <View style={[styles.swatch, { backgroundColor: color, borderColor: border }]} />
          </Pressable>
        ))}
      </View>
    </View>
  );
}

/**
 * The ring keeps its border when transparent, so choosing a colour shifts nothing. Its outer size
 * is 26 + 2 × 2 + 2 × 2 = 34.
 */
const styles = StyleSheet.create({
  line: { flexDirection: 'row', flexWrap: 'wrap', gap: 2 },
  ring: { padding: 2, borderWidth: 2, borderRadius: 18 },
  swatch: { width: 26, height: 26, borderRadius: 13, borderWidth: 1 },
});
