/*
 * Lets the user choose when a message is sent, from ready-made times or as a delay in days, hours
 * and minutes. Either way ends in `pick`, which hands a `Date` to the parent and clears the custom
 * form. The parent owns `visible`, while the form's state lives here and outlasts a hidden sheet
 * as long as the component stays mounted. That is why both picking and closing reset it
 * explicitly.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { type ComponentRef, useMemo, useRef, useState } from 'react';
import { Pressable, ScrollView, StyleSheet, Text, TextInput, View } from 'react-native';
import { Arrow } from '@/components/ui/Arrow';
import { Button } from '@/components/ui/Button';
import { Sheet } from '@/components/ui/Sheet';
import { showAlert } from '@/lib/feedback/alerts';
import { radius, space, type, useSurfaceColors } from '@/lib/look/theme';
import { getSchedulePresets } from '@/lib/time/schedule';
import { formatClock } from '@/lib/time/time';

const MINUTE_MS = 60_000;
/**
 * The order matters: a box is tied to its unit by index, both in `values` and in `delayOf`. A day
 * is 1440 minutes and an hour 60.
 */
const UNITS = [
  { label: 'Days', ms: 1440 * MINUTE_MS },
  { label: 'Hours', ms: 60 * MINUTE_MS },
  { label: 'Minutes', ms: MINUTE_MS },
] as const;
/**
 * One empty string for each unit. It can be shared as the start value because edits go through
 * `values.with`, which copies the array and leaves this one unchanged.
 */
const EMPTY = UNITS.map(() => '');

/** How long from now, by the three boxes. */
const delayOf = (values: readonly string[]): number =>
  UNITS.reduce((sum, { ms }, index) => sum + (Number.parseInt(values[index] ?? '', 10) || 0) * ms, 0);

/** When a message should be sent. It only picks the time. */
export function SchedulePickerModal({
  visible,
  onClose,
  onPick,
}: {
  visible: boolean;
  onClose: () => void;
  onPick: (at: Date) => void;
}) {
  const colors = useSurfaceColors();
  // Needed to scroll down to the custom boxes when they appear.
  const list = useRef<ComponentRef<typeof ScrollView>>(null);
  const [isCustom, setIsCustom] = useState(false);
  const [values, setValues] = useState(EMPTY);
  // The times of the moment when the sheet opened.
  const presets = useMemo(() => (visible ? getSchedulePresets() : []), [visible]);

  const reset = () => {
    setIsCustom(false);
    setValues(EMPTY);
  };
  // This does not call `onClose`, so the parent has to hide the sheet itself in `onPick`.
  const pick = (at: Date) => {
    onPick(at);
    reset();
  };
  // Serves both the sheet's own closing and the Cancel button, so a half-filled form does not come
  // back at the next opening.
  const close = () => {
    reset();
    onClose();
  };
  const pickCustom = () => {
    // The boxes are added up in milliseconds: "1", "2" and "30" give 86,400,000 + 7,200,000 +
    // 1,800,000 = 95,400,000. An empty or unreadable box counts as 0.
    const delay = delayOf(values);
    // Catches a form left empty, whose delay is 0. The alert leaves the sheet and the typed values
    // as they are.
    if (delay < MINUTE_MS) return showAlert('Pick a time', 'Schedule at least 1 minute from now.');
    // Counted from the moment of the press, unlike the presets, which keep the times of the
    // opening.
    pick(new Date(Date.now() + delay));
  };

  // Opening the custom part makes the content taller, and `onContentSizeChange` then scrolls to
  // the end so that the boxes and their button come into view. Waiting for that event matters,
  // since right after the press the new height is not laid out yet. With "handled", a tap on a
  // button works at once while the number pad is up.
  return (
    <Sheet visible={visible} onClose={close}>
      <View style={styles.heading}>
        <Ionicons name="time-outline" size={21} color={colors.accent} />
        <Text accessibilityRole="header" style={[styles.title, { color: colors.text }]}>
          Schedule message
        </Text>
      </View>
      <ScrollView
        ref={list}
        style={styles.list}
        keyboardShouldPersistTaps="handled"
        onContentSizeChange={() => isCustom && list.current?.scrollToEnd()}
      >
        {presets.map(({ label, date }) => (
          <Pressable key={label} accessibilityRole="button" onPress={() => pick(date)} style={styles.row}>
            <Ionicons name="alarm-outline" size={20} color={colors.accent} />
            <Text style={[styles.label, { color: colors.text }]}>{label}</Text>
            <Text style={[type.small, { color: colors.muted }]}>{formatClock(date)}</Text>
          </Pressable>
        ))}
        <Pressable
          accessibilityRole="button"
          aria-expanded={isCustom}
          onPress={() => setIsCustom(!isCustom)}
          style={[styles.row, isCustom && { backgroundColor: colors.field }]}
        >
          <Ionicons name="options-outline" size={20} color={colors.accent} />
          <Text style={[styles.label, { color: colors.text }]}>Custom…</Text>
          <Arrow name={isCustom ? 'chevron-down' : 'chevron-forward'} size={18} color={colors.muted} />
        </Pressable>
        {isCustom && (
          <View style={styles.custom}>
            <Text style={[type.small, { color: colors.muted }]}>Send in:</Text>
            <View style={styles.fields}>
              {UNITS.map(({ label }, index) => (
                <Field
                  key={label}
                  label={label}
                  value={values[index] ?? ''}
                  onChange={(text) => setValues(values.with(index, text))}
                />
              ))}
            </View>
            <Button label="Schedule" onPress={pickCustom} />
          </View>
        )}
      </ScrollView>
      <Button label="Cancel" kind="cancel" onPress={close} style={styles.cancel} />
    </Sheet>
  );
}

/**
 * One number box with its unit below. It keeps the raw text, so a box can be empty while it is
 * being edited; three characters allow at most 999.
 */
function Field(props: { label: string; value: string; onChange: (text: string) => void }) {
  const colors = useSurfaceColors();
  return (
    <View style={styles.field}>
      <TextInput
        value={props.value}
        onChangeText={props.onChange}
        keyboardType="number-pad"
        placeholder="0"
        placeholderTextColor={colors.muted}
        maxLength={3}
        accessibilityLabel={props.label}
        style={[
          styles.box,
          { color: colors.text, backgroundColor: colors.field, borderColor: colors.border },
        ]}
      />
      <Text style={[type.caption, { color: colors.muted }]}>{props.label}</Text>
    </View>
  );
}

/**
 * The list is capped at 380, so longer content scrolls inside it while the heading and Cancel,
 * which stand outside, stay in view.
 */
const styles = StyleSheet.create({
  heading: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: space.xl - 4,
    paddingBottom: space.s,
  },
  title: { ...type.title, fontWeight: '700' },
  list: { maxHeight: 380 },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.l,
    minHeight: 50,
    paddingHorizontal: space.xl - 4,
  },
  label: { ...type.row, flex: 1 },
  custom: { paddingHorizontal: space.xl - 4, paddingVertical: space.m, gap: space.m },
  fields: { flexDirection: 'row', gap: space.m },
  field: { flex: 1, alignItems: 'center', gap: space.xs },
  box: {
    ...type.title,
    alignSelf: 'stretch',
    textAlign: 'center',
    paddingVertical: 10,
    borderWidth: 1,
    borderRadius: radius.m,
  },
  cancel: { marginHorizontal: space.xl - 4, marginTop: space.s },
});
