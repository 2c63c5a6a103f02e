/*
 * Shows one month in a sheet and reports the day that is pressed. `DatePickerSheet` wraps the page
 * in the sheet, `MonthPage` keeps the month being looked at, and `Day` draws a single date. The
 * chosen day isn't kept here: it comes in as `value` and goes out through `onPick`. Days are
 * compared as day keys, while the month and the grid work with `Date` objects.
 */
import { useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { Button } from '@/components/ui/Button';
import { Line } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { SheetBody } from '@/components/ui/FormSheet';
import { IconButton } from '@/components/ui/IconButton';
import { Sheet } from '@/components/ui/Sheet';
import { space, useSurfaceColors } from '@/lib/look/theme';
import { addDays, type DayKey, dayKey, monthGrid, parseDayKey, weekdayShort } from '@/lib/time/days';
import { localized } from '@/lib/time/time';

interface DatePickerProps {
  title: string;
  value: DayKey | null;
  /** Days before it can't be picked. */
  minDate?: DayKey | null;
  /**
   * Counts as true when left out. The button still needs a `value` to clear.
   */
  allowClear?: boolean;
  /** `null` clears the date. `onClose` follows. */
  onPick: (day: DayKey | null) => unknown;
  onClose: () => void;
}

/**
 * Only its weekday matters: the seven days counted from it give the column headings, Monday first.
 */
const A_MONDAY = '2024-01-01';
const WEEK = [0, 1, 2, 3, 4, 5, 6].map((days) => addDays(A_MONDAY, days));

/** One day, from a month's page. */
export function DatePickerSheet({ visible, ...picker }: DatePickerProps & { visible: boolean }) {
  // The key mounts a new page when `value` or `minDate` changes, because the page reads them for
  // its month only once, on mounting. Without it the sheet could stay on the month of an earlier
  // value.
  return (
    <Sheet visible={visible} onClose={picker.onClose}>
      <MonthPage key={`${picker.value} ${picker.minDate}`} {...picker} />
    </Sheet>
  );
}

function MonthPage({ title, value, minDate, allowClear = true, onPick, onClose }: DatePickerProps) {
  // Opens on the month of the chosen day, else on that of the earliest day allowed, else on the
  // current one.
  const [month, setMonth] = useState(() => parseDayKey(value) ?? parseDayKey(minDate) ?? new Date());
  // Goes to the first of the month, since a late day could overflow: one month on from January 31
  // would land in March. Month -1 rolls back to December of the year before.
  const turn = (months: number) => setMonth(new Date(month.getFullYear(), month.getMonth() + months, 1));
  // Day keys run from year to day with leading zeros, so comparing them as text follows the
  // calendar. `minDate` itself can still be picked.
  const isTooEarly = (day: DayKey) => !!minDate && day < minDate;
  // Days, Today and Clear all end here: the caller gets the new value first, then the request to
  // close.
  const pick = (day: DayKey | null) => {
    onPick(day);
    onClose();
  };
  const footer = (
    <Line>
      <Button
        label="Today"
        kind="secondary"
        disabled={isTooEarly(dayKey())}
        onPress={() => pick(dayKey())}
        style={styles.share}
      />
      {allowClear && !!value && (
        <Button label="Clear" kind="cancel" onPress={() => pick(null)} style={styles.share} />
      )}
    </Line>
  );
  // An empty place in the grid still gets its cell, so the dates stay under their weekdays.
  return (
    <SheetBody title={title} onClose={onClose} footer={footer}>
      <Line>
        <IconButton
          icon="chevron-back"
          label="Previous month"
          onPress={() => turn(-1)}
          style={styles.arrow}
        />
        <Words kind="title" center accessibilityLiveRegion="polite" style={styles.share}>
          {localized(month, 'month')}
        </Words>
        <IconButton icon="chevron-forward" label="Next month" onPress={() => turn(1)} style={styles.arrow} />
      </Line>
      <View aria-hidden style={styles.week}>
        {WEEK.map((day) => (
          <Words key={day} kind="caption" center style={styles.share}>
            {weekdayShort(day)}
          </Words>
        ))}
      </View>
      <View style={styles.weeks}>
        {monthGrid(month).map((week, row) => (
          <View key={row} style={styles.week}>
            {week.map((day, column) => (
              <View key={column} style={styles.cell}>
                {day && (
                  <Day
                    day={day}
                    chosen={dayKey(day) === value}
                    disabled={isTooEarly(dayKey(day))}
                    onPress={() => pick(dayKey(day))}
                  />
                )}
              </View>
            ))}
          </View>
        ))}
      </View>
    </SheetBody>
  );
}

/**
 * Today has an outline and the chosen day a filled ground, so a day can show both. The border is
 * there on other days too, only transparent, which keeps the number from shifting.
 */
function Day(props: { day: Date; chosen: boolean; disabled: boolean; onPress: () => void }) {
  const { day, chosen, disabled, onPress } = props;
  const colors = useSurfaceColors();
  return (
    <Pressable
      accessibilityRole="radio"
      accessibilityLabel={localized(day, 'longDate')}
      aria-checked={chosen}
      disabled={disabled}
      onPress={onPress}
      style={[
        styles.day,
        dayKey(day) === dayKey() && { borderColor: colors.accent },
        chosen && { backgroundColor: colors.button },
        disabled && styles.disabled,
      ]}
    >
      <Words style={chosen && { color: colors.onButton, fontWeight: '700' }}>{day.getDate()}</Words>
    </Pressable>
  );
}

/**
 * Six rows of 42 reserve a height of 252. A month of 31 days that starts on a Sunday needs them: 1
 * day, four full weeks, then 2 days.
 */
const DAY_SIZE = 42;

const styles = StyleSheet.create({
  share: { flex: 1 },
  arrow: { padding: space.s },
  // Room for the longest month, so that the arrows stay under the finger from page to page.
  weeks: { minHeight: 6 * DAY_SIZE },
  week: { flexDirection: 'row' },
  cell: { flex: 1, alignItems: 'center' },
  day: {
    width: DAY_SIZE,
    height: DAY_SIZE,
    borderRadius: DAY_SIZE / 2,
    borderWidth: 1,
    borderColor: 'transparent',
    alignItems: 'center',
    justifyContent: 'center',
  },
  disabled: { opacity: 0.3 },
});
