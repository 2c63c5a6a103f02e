/*
 * Takes a date of birth in three number fields and reports each edit to the parent, which holds
 * the values. A field that fills up hands the focus to the next. Whether the day exists, or is
 * long enough ago, is not checked here.
 */
import { useRef } from 'react';
import { StyleSheet, Text, type TextInputInstance, View } from 'react-native';
import { AuthField } from '@/components/account/auth/AuthField';
import { space, type } from '@/lib/look/theme';

type Birthday = { day: string; month: string; year: string };
type Props = Birthday & { onChange: (change: Partial<Birthday>) => void };

/**
 * The order counts twice: it is the order on the screen, and the focus moves along it by index.
 */
const parts = [
  { key: 'day', placeholder: 'DD', label: 'Day', length: 2, autoComplete: 'birthdate-day' },
  { key: 'month', placeholder: 'MM', label: 'Month', length: 2, autoComplete: 'birthdate-month' },
  { key: 'year', placeholder: 'YYYY', label: 'Year', length: 4, autoComplete: 'birthdate-year' },
] as const;

export function BirthdayFields({ onChange, ...value }: Props) {
  const fields = useRef<(TextInputInstance | null)[]>([]);
  return (
    <View style={styles.group}>
      <Text style={styles.label}>Date of birth (you must be 18+)</Text>
      <View style={styles.row}>
        {parts.map((part, index) => (
          <AuthField
            key={part.key}
            ref={(field) => {
              fields.current[index] = field;
            }}
            style={{ flex: part.key === 'year' ? 1.4 : 1 }}
            placeholder={part.placeholder}
            accessibilityLabel={part.label}
            keyboardType="number-pad"
            autoComplete={part.autoComplete}
            value={value[part.key]}
            onChangeText={(text) => {
              // Digits are picked out before the cut, so "1/2" in the day field becomes "12".
              const digits = text.replace(/[^0-9]/g, '').slice(0, part.length);
              onChange({ [part.key]: digits });
              // Compared with the value before this edit. Going from "1" to "12" moves on, while
              // deleting, or changing "12" to "13", leaves the focus where it is.
              const grew = digits.length > value[part.key].length;
              // The year has no field after it, and the optional call then does nothing.
              if (grew && digits.length === part.length) fields.current[index + 1]?.focus();
            }}
          />
        ))}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  group: { gap: space.s },
  label: { ...type.small, fontWeight: '600', color: '#D1D5DB' },
  row: { flexDirection: 'row', gap: space.m },
});
