import { Pressable, StyleSheet, Text } from 'react-native';
import { radius, space, type, useSurfaceColors } from '@/lib/look/theme';

/** A short value beside others: one of them is chosen, or any number with `many`. */
export function Chip(props: {
  label: string;
  /** What a screen reader says when the label is only a picture. */
  name?: string;
  chosen: boolean;
  many?: boolean;
  onPress: () => void;
}) {
  const { label, name, chosen, many, onPress } = props;
  const colors = useSurfaceColors();
  return (
    <Pressable
      accessibilityRole={many ? 'checkbox' : 'radio'}
      accessibilityLabel={name ?? label}
      aria-checked={chosen}
      onPress={onPress}
      style={[
        styles.chip,
        chosen
          ? { backgroundColor: colors.tint, borderColor: colors.accent }
          : { backgroundColor: colors.field, borderColor: colors.border },
      ]}
    >
      <Text style={[styles.label, { color: chosen ? colors.accent : colors.text }]}>{label}</Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  chip: {
    minWidth: 44,
    minHeight: 40,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: space.m,
    borderRadius: radius.full,
    borderWidth: 1,
  },
  label: { ...type.small, fontWeight: '600' },
});
