/*
 * Lets a due date be stepped by days, set from a preset or removed. It keeps no state: each press
 * hands a new date or `null` to `onChange`, and what is shown follows from the `value` the parent
 * passes back.
 */
import { StyleSheet, View } from 'react-native';
import { Chip, ChipRow } from '@/components/ui/Chip';
import { Line } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { IconButton } from '@/components/ui/IconButton';
import { FieldLabel } from '@/components/ui/TextField';
import { radius, space, useSurfaceColors } from '@/lib/look/theme';
import { dueIn, dueLabel, shiftDays } from '@/lib/time/days';

/**
 * `days` is counted from today by `dueIn`, not from the date that is set. Pressing Tomorrow twice
 * therefore gives the same day.
 */
const PRESETS = [
  { label: 'Today', days: 0 },
  { label: 'Tomorrow', days: 1 },
  { label: 'Next week', days: 7 },
];

/** When something is due: a day at a time, or one of the usual ones. */
export function DuePicker({
  value,
  onChange,
}: {
  value: Date | null;
  /**
   * Gets `null` when the date is removed; that chip is there only while a date is set.
   */
  onChange: (due: Date | null) => unknown;
}) {
  const colors = useSurfaceColors();
  // Without a date the count starts from today, so the first press on the plus gives tomorrow and
  // on the minus yesterday. No limit is set here on how far back it goes.
  const step = (days: number) => onChange(shiftDays(value ?? dueIn(0), days));
  // Shared by the two arrow buttons, so that they can't come to look different.
  const look = { color: colors.accent, style: [styles.step, { backgroundColor: colors.tint }] };
  return (
    <View>
      <FieldLabel text="Due date" />
      <Line>
        <IconButton icon="remove" label="One day earlier" onPress={() => step(-1)} {...look} />
        <Words
          kind="title"
          center
          tone={value ? undefined : 'muted'}
          accessibilityLiveRegion="polite"
          style={styles.day}
        >
          {value ? dueLabel(value) : 'No due date'}
        </Words>
        <IconButton icon="add" label="One day later" onPress={() => step(1)} {...look} />
      </Line>
      <ChipRow style={styles.presets}>
        {PRESETS.map(({ label, days }) => (
          <Chip key={label} label={label} onPress={() => onChange(dueIn(days))} />
        ))}
        {value && <Chip label="No date" onPress={() => onChange(null)} />}
      </ChipRow>
    </View>
  );
}

const styles = StyleSheet.create({
  step: { width: 40, height: 40, borderRadius: radius.full, alignItems: 'center', justifyContent: 'center' },
  day: { flex: 1 },
  presets: { marginTop: space.s },
});
