import { StyleSheet, View } from 'react-native';
import { Chip } from '@/components/ui/Chip';
import { Section } from '@/components/ui/Row';
import { space } from '@/lib/look/theme';

interface Choice<Value> {
  value: Value;
  label: string;
  /** What a screen reader says when the label is only a picture. */
  name?: string;
}

/** Short values side by side: one of them, or any number with `many`. */
export function ChipSetting<Value extends string | number>(props: {
  title: string;
  footer?: string;
  chips: readonly Choice<Value>[];
  isChosen: (value: Value) => boolean;
  onPress: (value: Value) => unknown;
  many?: boolean;
  /** Another setting overrules this one for now; it can still be chosen. */
  dimmed?: boolean;
}) {
  const { title, footer, chips, isChosen, onPress, many = false, dimmed } = props;
  return (
    <Section title={title} footer={footer}>
      <View
        accessibilityRole={many ? undefined : 'radiogroup'}
        style={[styles.chips, dimmed && styles.dimmed]}
      >
        {chips.map(({ value, ...chip }) => (
          <Chip key={value} {...chip} many={many} chosen={isChosen(value)} onPress={() => onPress(value)} />
        ))}
      </View>
    </Section>
  );
}

const styles = StyleSheet.create({
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s, padding: space.m },
  dimmed: { opacity: 0.5 },
});
