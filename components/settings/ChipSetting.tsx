/*
 * Draws a titled section of chips and reports which one is pressed. It keeps no choice of its own:
 * isChosen is asked for each chip on every render, and the caller has to change its state in
 * onPress for the look to follow.
 */
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { Section } from '@/components/ui/Row';
import { radius, space, type, useSurfaceColors } from '@/lib/theme';

interface Chip<Value> {
  /**
   * Also serves as the React key, so no two chips of one setting may share a value.
   */
  value: Value;
  label: string;
  /** What a screen reader says when the label is only a picture. */
  name?: string;
}

/** Short values side by side: one of them, or any number with `many`. */
export function ChipSetting<Value extends string | number>(props: {
  title: string;
  footer?: string;
  chips: readonly Chip<Value>[];
  isChosen: (value: Value) => boolean;
  /**
   * Called for a chip that is already chosen as well, so with many the caller does the switching
   * off.
   */
  onPress: (value: Value) => unknown;
  /**
   * Changes only the roles, from radio buttons in a group to checkboxes. It does not hold the
   * choice to one; that is up to isChosen.
   */
  many?: boolean;
}) {
  const { title, footer, chips, isChosen, onPress, many = false } = props;
  const colors = useSurfaceColors();
  return (
    <Section title={title} footer={footer}>
      <View accessibilityRole={many ? undefined : 'radiogroup'} style={styles.chips}>
        {chips.map(({ value, label, name }) => {
          const chosen = isChosen(value);
          return (
            <Pressable
              key={value}
              accessibilityRole={many ? 'checkbox' : 'radio'}
              accessibilityLabel={name ?? label}
              aria-checked={chosen}
              onPress={() => onPress(value)}
              style={[
                styles.chip,
                {
                  backgroundColor: chosen ? colors.tint : colors.field,
                  borderColor: chosen ? colors.accent : colors.border,
                },
              ]}
            >
              <Text style={[styles.label, { color: chosen ? colors.accent : colors.text }]}>{label}</Text>
            </Pressable>
          );
        })}
      </View>
    </Section>
  );
}

/**
 * The minimum size keeps a chip with a single character easy to hit, and chips that do not fit
 * wrap onto the next row.
 */
const styles = StyleSheet.create({
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s, padding: space.m },
  chip: {
    minWidth: 44,
    minHeight: 40,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: space.m,
    borderRadius: radius.full,
    borderWidth: 1,
  },
  label: { ...type.body, fontWeight: '600' },
});
