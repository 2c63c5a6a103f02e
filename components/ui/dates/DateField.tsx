import { useState } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { FieldButton, TextField, type TextFieldProps } from '@/components/ui/TextField';
import { type DayKey, formatDay, parseClock } from '@/lib/time/days';
import { DatePickerSheet } from './DatePickerSheet';

/** A day in a form, with the sheet that picks it. */
export function DateField(props: {
  label: string;
  /** Of the sheet, where the label is too short for it. */
  title?: string;
  placeholder?: string;
  value: DayKey | null;
  minDate?: DayKey | null;
  allowClear?: boolean;
  onChange: (day: DayKey | null) => unknown;
  style?: StyleProp<ViewStyle>;
}) {
  const { label, title = label, placeholder = 'Pick a date', onChange, style, ...picker } = props;
  const [open, setOpen] = useState(false);
  return (
    <View style={style}>
      <FieldButton
        label={label}
        value={formatDay(picker.value)}
        placeholder={placeholder}
        icon="calendar-outline"
        onPress={() => setOpen(true)}
      />
      <DatePickerSheet
        {...picker}
        visible={open}
        title={title}
        onPick={onChange}
        onClose={() => setOpen(false)}
      />
    </View>
  );
}

/** A time of day as it is typed, for `parseClock`. It says so when it is left with something else. */
export function TimeField(props: TextFieldProps & { value: string }) {
  const [typing, setTyping] = useState(false);
  const isWrong = !typing && props.value.trim() !== '' && !parseClock(props.value);
  return (
    <TextField
      icon="time-outline"
      placeholder="HH:MM"
      keyboardType="numeric"
      maxLength={5}
      error={isWrong ? 'Use a time like 14:30.' : null}
      {...props}
      onFocus={() => setTyping(true)}
      onBlur={() => setTyping(false)}
    />
  );
}
